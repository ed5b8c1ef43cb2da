#include "COMMON/CAD/dxf/RecordStream.h"

#include <QRegularExpression>
#include <algorithm>
#include <charconv>

#include "COMMON/CAD/dxf/DxfReader.h"
#include "PLATFORM/text/CodePage.h"

namespace cad::dxf {
namespace {

constexpr int kComment = 999, kEmbeddedObject = 101, kFirstXData = 1000;

std::string_view Trimmed(std::string_view text) {
    const auto isBlank = [](char c) { return c == ' ' || c == '\t' || c == '\r'; };
    while (!text.empty() && isBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && isBlank(text.back())) text.remove_suffix(1);
    return text;
}

template <class T>
std::optional<T> Parse(std::string_view text, bool isWhole) {
    text = Trimmed(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    T value{};
    const char* last = text.data() + text.size();
    const auto [end, error] = std::from_chars(text.data(), last, value);
    if (error != std::errc() || (isWhole && end != last) || !std::isfinite(value)) return std::nullopt;
    return value;
}

[[noreturn]] void FailAsNumber(const Group& group) {
    throw DxfError(u"wartość grupy %1 nie jest liczbą"_qs.arg(group.Code), group.Line);
}

QString ResolveEscapes(const QString& text) {
    constexpr qsizetype kLength = 7;  // "\U+0141"
    QString plain;
    qsizetype done = 0;
    for (qsizetype at; (at = text.indexOf(u"\\U+", done)) >= 0 && at + kLength <= text.size(); done = at + kLength) {
        bool isNumber = false;
        const ushort code = QStringView(text).mid(at + 3, 4).toUShort(&isNumber, 16);
        plain.append(QStringView(text).mid(done, at - done)).append(isNumber ? QChar(code) : QChar(u'?'));
    }
    return plain.append(QStringView(text).mid(done));
}

// GDAL declares the western code page and yet writes the names of layers in UTF-8. Western words are not valid UTF-8;
// Polish ones in their own code page can be ("PÓŁ").
bool IsMislabelled(QByteArrayView bytes, const QStringDecoder& page) {
    return bytes.isValidUtf8() && qstricmp(page.name(), "windows-1252") == 0;
}

}  // namespace

double Group::Number() const {
    if (const auto number = Parse<double>(Value, true)) return *number;
    FailAsNumber(*this);
}

int Group::Integer() const {
    if (const auto number = Parse<qint64>(Value, true)) return int(*number);
    FailAsNumber(*this);
}

double Group::LeadingNumber() const { return Parse<double>(Value, false).value_or(0); }
std::string_view Group::Word() const { return Trimmed(Value); }

const Group* Record::Find(int code) const {
    const auto found = std::ranges::find(Groups, code, &Group::Code);
    return found == Groups.end() ? nullptr : &*found;
}

double Record::Number(int code, double otherwise) const {
    const Group* group = Find(code);
    return group ? group->Number() : otherwise;
}

double Record::LeadingNumber(int code) const {
    const Group* group = Find(code);
    return group ? group->LeadingNumber() : 0;
}

int Record::Flags(int code) const {
    const Group* group = Find(code);
    return group ? Parse<int>(group->Value, true).value_or(0) : 0;
}

TCadPoint3D Record::Point(int number) const { return {Number(10 + number), Number(20 + number), Number(30 + number)}; }

RecordStream::RecordStream(const QString& path) : fFile(path) {
    if (!fFile.open(QIODevice::ReadOnly)) throw DxfError(u"nie można otworzyć pliku %1"_qs.arg(path), 0);
    if (const uchar* mapped = fFile.map(0, fFile.size())) {
        fRest = {reinterpret_cast<const char*>(mapped), std::size_t(fFile.size())};
    } else {
        fCopy = fFile.readAll();
        fRest = {fCopy.constData(), std::size_t(fCopy.size())};
    }
    if (fRest.starts_with("AutoCAD Binary DXF")) throw DxfError(u"plik binarny; potrzebny jest tekstowy"_qs, 1);
    if (constexpr std::string_view kMark = "\xEF\xBB\xBF"; fRest.starts_with(kMark)) {
        fRest.remove_prefix(kMark.size());
        isUTF8 = true;
    }
    Advance();
}

void RecordStream::Fail(const QString& reason) const { throw DxfError(reason, std::max<qint64>(fLine, 1)); }

std::optional<std::string_view> RecordStream::ReadLine() {
    if (fRest.empty()) return std::nullopt;
    const std::size_t end = std::min(fRest.find('\n'), fRest.size());
    std::string_view line = fRest.substr(0, end);
    fRest.remove_prefix(std::min(end + 1, fRest.size()));
    if (line.ends_with('\r')) line.remove_suffix(1);
    ++fLine;
    return line;
}

void RecordStream::Advance() {
    do {
        fNext.reset();
        const auto codeLine = ReadLine();
        if (!codeLine || fRest.empty()) return;
        const auto code = Parse<int>(*codeLine, true);
        if (!code) Fail(u"kod grupy nie jest liczbą"_qs);
        const std::string_view value = *ReadLine();
        fNext = Group{*code, value, fLine};
    } while (fNext->Code == kComment);
}

const Record& RecordStream::Read() {
    fRecord.Kind = NextKind();
    fRecord.Groups.clear();
    bool isEmbedded = false;
    for (Advance(); fNext && fNext->Code != 0; Advance()) {
        isEmbedded |= fNext->Code == kEmbeddedObject;
        if (!isEmbedded && fNext->Code < kFirstXData) fRecord.Groups.push_back(*fNext);
    }
    if (!fNext) Fail(u"plik jest urwany"_qs);
    return fRecord;
}

void RecordStream::PassEndOfSection() { Advance(); }

void RecordStream::SetRelease(std::string_view acadVer) {
    constexpr int kLastWithCodePage = 1020;
    if (acadVer.starts_with("AC")) isUTF8 |= Parse<int>(acadVer.substr(2), true) > kLastWithCodePage;
}

void RecordStream::SetCodePage(std::string_view name) {
    const QByteArray page = QByteArray(name.data(), std::ssize(name)).toUpper();
    fIsDos = page == "DOS852";
    if (page.startsWith("ANSI_") && page != "ANSI_1250")
        fForeignPage =
            QStringDecoder(QByteArray("windows-" + page.mid(5)).constData(), QStringDecoder::Flag::Stateless);
}

QString RecordStream::DecodeBytes(QByteArrayView bytes) {
    if (isUTF8 || std::ranges::all_of(bytes, [](char c) { return uchar(c) < 0x80; })) return QString::fromUtf8(bytes);
    if (fForeignPage.isValid())
        return IsMislabelled(bytes, fForeignPage) ? QString::fromUtf8(bytes) : fForeignPage.decode(bytes);
    return platform::Decode(bytes, fIsDos ? platform::CodePage::Dos852 : platform::CodePage::Windows1250);
}

QString RecordStream::DecodeGroupText(std::string_view value) {
    QString text = DecodeBytes({value.data(), std::ssize(value)});
    // That is how a file spells breaks and tabs, and a caret.
    static const QRegularExpression kBreaks(u"(\\^[IJM])+"_qs);
    if (value.contains('^')) text.replace(kBreaks, u" "_qs).replace(u"^ "_qs, u"^"_qs);
    return value.contains("\\U+") ? ResolveEscapes(text) : text;
}

}  // namespace cad::dxf
