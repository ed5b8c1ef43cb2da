#include "APPS/Fieldor/areas/terrain/VolumeFile.h"

#include "APPS/Fieldor/core/services/Formats.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/text/TextReader.h"

using namespace Qt::StringLiterals;
using platform::FixedNumber;
using platform::ReadError;

namespace fieldor::terrain {
namespace {

// Behind the end that older programs look for.
const QString kKnown = u"[Known]"_s, kKeys = u"[Keys]"_s;

// Where fewer are shown, the file has millimetres all the same.
QString Height(double h, const TSetup& setup) { return FixedNumber(h, std::max(setup.ndigh, 3)); }

void WritePointLines(QStringList& lines, const std::vector<Punkt>& points, const TSetup& setup) {
    const int decimals = std::max(setup.ndig, 3);
    lines << QString::number(points.size());
    for (const Punkt& p : points)
        lines << platform::Format(u"%12s %12s %12s %12s",
                                  {p.Nr, FixedNumber(p.X, decimals), FixedNumber(p.Y, decimals), Height(p.H, setup)});
}

// Throws ReadError.
class Reader {
public:
    explicit Reader(platform::TextReader& text) : fText(text) {}

    QString Line() {
        fLine = fText.LineNumber();
        if (fText.AtEnd()) Fail(u"plik jest urwany"_s);
        return fText.ReadLine().trimmed();
    }
    void Expect(const QString& title) {
        if (Line() != title) Fail(u"oczekiwano "_s + title);
    }
    double Number(const QString& text) const {
        const auto number = platform::ReadNumber(text, platform::DecimalMark::Either);
        if (!number || std::abs(*number) > 1e12) Fail(u"\"%1\" nie jest liczbą"_s.arg(text));
        return *number;
    }
    std::vector<Punkt> ReadPointSection() {
        std::vector<Punkt> points;
        for (const double count = Number(Line()); double(points.size()) < count;) points.push_back(ReadPointLine());
        return points;
    }

private:
    Punkt ReadPointLine() {
        const QStringList fields = Line().simplified().split(u' ');
        if (fields.size() < 3) Fail(u"oczekiwano numeru i współrzędnych punktu"_s);
        return {fields[0], Number(fields[1]), Number(fields[2]), Number(fields.value(3, u"0"_s))};
    }
    [[noreturn]] void Fail(const QString& what) const { throw ReadError{what, fLine}; }

    platform::TextReader& fText;
    int fLine = 0;
};

}  // namespace

std::vector<Punkt> VolumeFile::Points() const {
    std::vector<Punkt> points = boundary;
    points.insert(points.end(), upper.begin(), upper.end());
    points.insert(points.end(), lower.begin(), lower.end());
    return points;
}

QStringList LinesOf(const PointKeys& keys, const QString& jobFolder) {
    QStringList lines(jobFolder);
    for (const auto& [key, nr] : keys.asKeyValueRange()) lines << QString::number(key) + u' ' + nr;
    return lines;
}

PointKeys KeysIn(const QStringList& lines, const QString& jobFolder) {
    PointKeys keys;
    if (lines.value(0) != jobFolder) return keys;
    for (const QString& line : lines.mid(1)) keys[line.section(u' ', 0, 0).toLongLong()] = line.section(u' ', 1);
    return keys;
}

std::expected<void, QString> WriteVolumeFile(const QString& path, const VolumeFile& file, const TSetup& setup) {
    QStringList lines{u"[DTM]"_s, QString::number(int(file.difference)), Height(file.level, setup), u"[Border]"_s,
                      file.description};
    WritePointLines(lines, file.boundary, setup);
    WritePointLines(lines << u"[Points]"_s, file.upper, setup);
    WritePointLines(lines << u"[Points 1]"_s, file.lower, setup);
    lines << u"[End]"_s << kKnown << file.known.join(u' ') << kKeys << file.keys;
    return platform::WriteTextFile(path, lines.join(u'\n') + u'\n');
}

std::expected<VolumeFile, QString> ReadVolumeFile(const QString& path) {
    auto text = platform::TextReader::Open(path);
    if (!text) return std::unexpected(text.error().Message());
    if (text->ReadLine().trimmed() != u"[DTM]")
        return std::unexpected(u"To nie jest plik w prawidłowym formacie Tachyra DTM"_s);
    try {
        Reader in(*text);
        VolumeFile file;
        file.difference = in.Number(in.Line()) == 1;
        file.level = in.Number(in.Line());
        in.Expect(u"[Border]"_s);
        file.description = in.Line();
        file.boundary = in.ReadPointSection();
        in.Expect(u"[Points]"_s);
        file.upper = in.ReadPointSection();
        in.Expect(u"[Points 1]"_s);
        file.lower = in.ReadPointSection();
        in.Expect(u"[End]"_s);  // else the last height may lack digits
        while (!text->AtEnd() && text->ReadLine().trimmed() != kKnown) continue;
        if (!text->AtEnd()) file.known = text->ReadLine().split(u' ', Qt::SkipEmptyParts);
        if (!text->AtEnd()) text->SkipLine();
        while (!text->AtEnd()) file.keys << text->ReadLine();
        return file;
    } catch (const ReadError& error) {
        return std::unexpected(error.Message());
    }
}

}  // namespace fieldor::terrain
