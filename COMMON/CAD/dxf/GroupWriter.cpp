#include "COMMON/CAD/dxf/GroupWriter.h"

#include <charconv>
#include <stdexcept>

#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/DxfText.h"
#include "PLATFORM/text/Numbers.h"

namespace cad::dxf {
namespace {

constexpr std::string_view kLineEnd = "\r\n";
constexpr std::size_t kBufferSize = 1 << 18;

void AppendEscape(std::string& bytes, char16_t c) {
    bytes += "\\U+";
    for (int shift = 12; shift >= 0; shift -= 4) bytes += "0123456789ABCDEF"[c >> shift & 0xF];
}

double Finite(double value) {
    if (!std::isfinite(value)) throw std::runtime_error("A drawing holds a number that is not finite");
    return value;
}

}  // namespace

void AppendEncoded(std::string& bytes, QStringView value, Letters letters) {
    for (qsizetype i = 0; i < value.size(); ++i) {
        const char16_t c = value[i].unicode();
        if (c < u' ' || (c == u'\\' && value.mid(i + 1).startsWith(u"U+")))
            AppendEscape(bytes, c);
        else if (c == u'^')
            bytes += "^ ";
        else if (c < 0x80)
            bytes += char(c);
        else if (letters == Letters::Ascii)
            AppendEscape(bytes, c);
        else if (const auto byte = platform::Encode(value.mid(i, 1)))
            bytes += byte->front();
        else
            AppendEscape(bytes, c);
    }
}

void GroupWriter::Lines(std::string_view lines) {
    for (std::size_t end; (end = lines.find('|')) != lines.npos; lines.remove_prefix(end + 1))
        fBuffer.append(lines.substr(0, end)).append(kLineEnd);
    fBuffer.append(lines).append(kLineEnd);
}

void GroupWriter::Group(std::string_view code, std::string_view value) {
    fBuffer.append(code).append(kLineEnd).append(value).append(kLineEnd);
    if (fBuffer.size() > kBufferSize) Flush();
}

void GroupWriter::Text(std::string_view code, QStringView value) {
    fValue.clear();
    AppendEncoded(fValue, value, Letters::Windows1250);
    Group(code, fValue);
}

void GroupWriter::Escaped(std::string_view code, QStringView value) {
    fValue.clear();
    AppendEncoded(fValue, value, Letters::Ascii);
    Group(code, fValue);
}

void GroupWriter::Name(std::string_view code, const QString& name) { NameAfter(0, code, name); }
void GroupWriter::BlockName(std::string_view code, const QString& name) {
    NameAfter(name.startsWith(u'*'), code, name);
}

void GroupWriter::NameAfter(qsizetype kept, std::string_view code, const QString& name) {
    const QStringView rest = QStringView(name).mid(kept);
    if (platform::IsDxfName(rest)) return Text(code, name);
    const QString written = name.left(kept) + platform::DxfName(rest);
    ChangedNames.insert(name, written);
    Text(code, written);
}

void GroupWriter::Integer(std::string_view code, qint64 value, int blanks) {
    Group(code, fValue.assign(blanks, ' ').append(std::to_string(value)));
}

void GroupWriter::Fixed(std::string_view code, double value, int decimals) {
    char digits[400];  // the largest double has 309 before its point
    const char* end = std::to_chars(digits, std::end(digits), Finite(value), std::chars_format::fixed, decimals).ptr;
    std::string_view text(digits, end);
    if (text.front() == '-' && text.find_first_not_of("-0.") == text.npos) text.remove_prefix(1);
    Group(code, text);
}

void GroupWriter::General(std::string_view code, double value) { Text(code, platform::GeneralNumber(Finite(value))); }

void GroupWriter::Point(int number, const TCadPoint3D& p) {
    char code[] = {' ', '1', char('0' + number)};
    for (const double value : {p.X, p.Y, p.Z}) {
        Fixed({code, sizeof code}, value);
        ++code[1];
    }
}

void GroupWriter::Flush() {
    if (fDevice.write(fBuffer.data(), std::ssize(fBuffer)) != std::ssize(fBuffer))
        throw std::runtime_error(fDevice.errorString().toStdString());
    fWritten += std::ssize(fBuffer);
    fBuffer.clear();
}

}  // namespace cad::dxf
