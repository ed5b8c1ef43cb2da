#include "PLATFORM/text/IniFile.h"

#include <QFile>
#include <QStringConverter>
#include <stdexcept>

#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

const QByteArray kUtf8Mark = "\xEF\xBB\xBF";

bool SameName(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

bool Quoted(const QString& value) {
    return value.size() > 1 && (value[0] == u'"' || value[0] == u'\'') && value.back() == value[0];
}

QString ReadableValue(const QString& raw) {
    const QString value = raw.trimmed();
    return Quoted(value) ? value.mid(1, value.size() - 2) : value;
}

// What reading would drop is kept safe by a pair of quotes.
QString WritableValue(QString value) {
    value.replace(u"\r\n"_s, u" "_s).replace(u'\n', u' ').replace(u'\r', u' ');
    return value != value.trimmed() || Quoted(value) ? u'"' + value + u'"' : value;
}

// A name that would read back as something else damages the file.
void CheckNames(const QString& section, const QString& key) {
    const auto broken = [](const QString& name) { return name.contains(u'\n') || name.contains(u'\r'); };
    if (broken(section) || broken(key) || key.contains(u'=') || key.startsWith(u'[') || key.startsWith(u';'))
        throw std::invalid_argument("no name for an ini file: [" + section.toStdString() + "] " + key.toStdString());
}

}  // namespace

IniFile::IniFile(const QString& path, CodePage page) : fPath(path), fPage(page) {
    QFile file(path);
    if (path.isEmpty() || !file.open(QIODevice::ReadOnly)) return;
    const QByteArray bytes = file.readAll();
    fUnicode = QStringConverter::encodingForData(bytes).has_value();
    Parse(DecodeFile(bytes, page));
}

IniFile IniFile::FromText(const QString& text) {
    IniFile file;
    file.Parse(text);
    return file;
}

void IniFile::Parse(const QString& text) {
    QStringList lines = text.split(u'\n');
    if (lines.back().isEmpty()) lines.removeLast();
    for (QString& raw : lines) {
        if (raw.endsWith(u'\r')) raw.chop(1);
        const QString line = raw.trimmed();
        if (line.startsWith(u'[')) {
            const qsizetype end = line.lastIndexOf(u']');
            fSections.push_back({line.mid(1, end < 0 ? -1 : end - 1).trimmed(), raw, {}});
        } else {
            fSections.back().lines.push_back(ParseLine(raw));
        }
    }
}

IniFile::Line IniFile::ParseLine(const QString& raw) {
    const qsizetype equals = raw.indexOf(u'=');
    if (equals < 0 || raw.trimmed().startsWith(u';')) return {raw, {}, {}};
    return {raw, raw.left(equals).trimmed(), ReadableValue(raw.mid(equals + 1))};
}

const IniFile::Line* IniFile::Find(const QString& section, const QString& key) const {
    for (const Section& candidate : fSections) {
        if (!SameName(candidate.name, section)) continue;
        for (const Line& line : candidate.lines)
            if (!line.key.isEmpty() && SameName(line.key, key)) return &line;
    }
    return nullptr;
}

IniFile::Section& IniFile::SectionFor(const QString& name) {
    for (Section& section : fSections)
        if (SameName(section.name, name)) return section;
    return fSections.emplace_back(Section{name, u'[' + name + u']', {}});
}

QString IniFile::ReadString(const QString& section, const QString& key, const QString& ifMissing) const {
    const Line* line = Find(section, key);
    return line ? line->value : ifMissing;
}

int IniFile::ReadInteger(const QString& section, const QString& key, int ifMissing) const {
    const QString text = ReadString(section, key);
    if (text.startsWith(u"0x"_s, Qt::CaseInsensitive)) {
        bool ok = false;
        const uint value = text.toUInt(&ok, 16);
        return ok ? int(value) : ifMissing;
    }
    return ReadInt(text).value_or(ifMissing);
}

bool IniFile::ReadBool(const QString& section, const QString& key, bool ifMissing) const {
    return ReadInteger(section, key, ifMissing) != 0;
}

double IniFile::ReadFloat(const QString& section, const QString& key, double ifMissing) const {
    return ReadNumber(ReadString(section, key), DecimalMark::Either).value_or(ifMissing);
}

void IniFile::WriteString(const QString& section, const QString& key, const QString& value) {
    CheckNames(section, key);
    const QString written = WritableValue(value);
    const Line line{key + u'=' + written, key, ReadableValue(written)};
    fChanged = true;
    if (const Line* there = Find(section, key)) {
        *const_cast<Line*>(there) = line;
        return;
    }
    // Before the blank lines that set the next section apart.
    auto& lines = SectionFor(section).lines;
    auto end = lines.end();
    while (end != lines.begin() && std::prev(end)->raw.trimmed().isEmpty()) --end;
    lines.insert(end, line);
}

void IniFile::WriteInteger(const QString& section, const QString& key, int value) {
    WriteString(section, key, QString::number(value));
}

void IniFile::WriteBool(const QString& section, const QString& key, bool value) {
    WriteString(section, key, value ? u"1"_s : u"0"_s);
}

void IniFile::WriteFloat(const QString& section, const QString& key, double value) {
    WriteString(section, key, QString::number(value, 'g', QLocale::FloatingPointShortest));
}

QStringList IniFile::Sections() const {
    QStringList names;
    for (const Section& section : fSections)
        if (!section.header.isEmpty() && !names.contains(section.name, Qt::CaseInsensitive)) names += section.name;
    return names;
}

QStringList IniFile::Keys(const QString& section) const {
    QStringList keys;
    for (const Section& candidate : fSections) {
        if (!SameName(candidate.name, section)) continue;
        for (const Line& line : candidate.lines)
            if (!line.key.isEmpty()) keys += line.key;
    }
    return keys;
}

bool IniFile::HasKey(const QString& section, const QString& key) const { return Find(section, key); }

void IniFile::DeleteKey(const QString& section, const QString& key) {
    for (Section& candidate : fSections) {
        if (!SameName(candidate.name, section)) continue;
        const auto gone = std::erase_if(candidate.lines, [&](const Line& line) { return SameName(line.key, key); });
        fChanged |= gone > 0;
    }
}

void IniFile::EraseSection(const QString& section) {
    const auto gone = std::erase_if(fSections, [&](const Section& candidate) {
        return !candidate.header.isEmpty() && SameName(candidate.name, section);
    });
    fChanged |= gone > 0;
}

QStringList IniFile::Lines(const QString& section) const {
    QStringList lines;
    for (const Section& candidate : fSections) {
        if (!SameName(candidate.name, section)) continue;
        for (const Line& line : candidate.lines)
            if (!line.raw.trimmed().isEmpty()) lines += line.raw;
    }
    return lines;
}

void IniFile::AppendLines(const QString& section, const QStringList& lines) {
    auto& there = SectionFor(section).lines;
    for (const QString& line : lines) there.push_back(ParseLine(line));
    fChanged = true;
}

QString IniFile::Text() const {
    QString text;
    for (const Section& section : fSections) {
        if (!section.header.isEmpty()) text += section.header + u"\r\n"_s;
        for (const Line& line : section.lines) text += line.raw + u"\r\n"_s;
    }
    return text;
}

std::expected<void, QString> IniFile::Save() {
    if (!fChanged) return {};
    return SaveAs(fPath);
}

std::expected<void, QString> IniFile::SaveAs(const QString& path) {
    const QString text = Text();
    const auto written = WriteFile(path, fUnicode ? kUtf8Mark + text.toUtf8() : EncodeFile(text, fPage));
    if (written) fChanged = false;
    return written;
}

}  // namespace platform
