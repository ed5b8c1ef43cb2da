// Point files that are lines of text. The bytes are taken apart as they are: every separator and digit is ASCII.
#include <QStringConverter>
#include <algorithm>
#include <array>
#include <charconv>

#include "COMMON/Misc/settings/PointFiles.h"
#include "PLATFORM/system/Progress.h"
#include "PLATFORM/text/CodePage.h"

using namespace Qt::StringLiterals;
using std::string_view;

namespace misc {
namespace {

bool IsBlank(char c) { return c == ' ' || c == '\t'; }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsDecimalMark(char c) { return c == '.' || c == ','; }
bool HasDecimals(string_view text) { return std::ranges::any_of(text, IsDecimalMark); }
bool BeginsAsNumber(string_view text) { return !text.empty() && IsDigit(text[text.size() > 1 && text[0] == '-']); }

string_view Trimmed(string_view text) {
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}

std::optional<double> Number(string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    double value = 0;
    const auto [end, error] = std::from_chars(text.begin(), text.end(), value);
    if (end == text.end()) return error == std::errc() && std::isfinite(value) ? std::optional(value) : std::nullopt;
    std::array<char, 64> withPoint;
    if (*end != ',' || text.size() > withPoint.size()) return {};
    std::ranges::replace_copy(text, withPoint.begin(), ',', '.');
    return Number({withPoint.data(), text.size()});
}

struct Separator {
    string_view text;  // empty: any run of blanks and tabs
    bool joined = false;
    bool IsBlanks() const { return text.empty() || text == " "; }
};

// In the order in which they are tried. A comma may be a decimal one, so it comes late.
constexpr Separator kUsualSeparators[] = {{";"}, {"\t"}, {"|"}, {""}, {","}, {" "}};

class LineReader {
public:
    explicit LineReader(const TextImportSetup& setup)
        : fAutomatic(setup.automatic), fColumns(setup.columns.toStdString()), fJoined(setup.joinSeparators) {}
    std::string separator;  // of the manual mode, in the bytes of the file

    std::optional<PointRecord> Read(string_view line) {
        if (!fAutomatic) {
            Split(line, {separator == " " && fJoined ? string_view() : separator, fJoined});
            return PointOf(fColumns);
        }
        for (const Separator& usual : kUsualSeparators) {
            if (!usual.text.empty() && line.find(usual.text[0]) == line.npos) continue;
            if (const auto point = Recognise(line, usual)) return point;
        }
        return {};
    }

    // A point with a slip of the pen must not pass for the heading of its file.
    bool LooksLikePoint(string_view line) {
        return std::ranges::any_of(kUsualSeparators, [&](const Separator& usual) {
            Split(line, usual);
            const auto measured = [](string_view field) { return HasDecimals(field) && Number(field); };
            return fFields.size() >= 3 && BeginsAsNumber(fFields[1]) && BeginsAsNumber(fFields[2]) &&
                   (measured(fFields[1]) || measured(fFields[2]));
        });
    }

private:
    void Split(string_view line, const Separator& by) {
        fFields.clear();
        by.text.empty() ? SplitAtBlanks(line) : SplitAtText(line, by);
    }

    void SplitAtBlanks(string_view line) {
        for (auto at = line.begin(); (at = std::find_if_not(at, line.end(), IsBlank)) != line.end();) {
            const auto end = std::find_if(at, line.end(), IsBlank);
            fFields.emplace_back(std::exchange(at, end), end);
        }
    }

    void SplitAtText(string_view line, const Separator& by) {
        for (std::size_t at = 0; at <= line.size();) {
            const std::size_t end = std::min(line.find(by.text, AfterQuotes(line, at)), line.size());
            const string_view field = Trimmed(line.substr(at, end - at));
            const bool quoted = field.size() >= 2 && field.front() == '"' && field.back() == '"';
            if (!field.empty() || !by.joined) fFields.push_back(quoted ? field.substr(1, field.size() - 2) : field);
            at = end + by.text.size();
        }
    }

    static std::size_t AfterQuotes(string_view line, std::size_t at) {
        while (at < line.size() && line[at] == '"') {
            const std::size_t closing = line.find('"', at + 1);
            if (closing == line.npos) break;
            at = closing + 1;
        }
        return at;
    }

    std::optional<PointRecord> Recognise(string_view line, const Separator& by) {
        Split(line, by);
        if (by.text.empty() && HasGapBeforeCode(line)) Split(line, {" "});
        // A national coordinate is nobody's number.
        const bool nameless = fFields.size() >= 2 && HasDecimals(fFields[0]) && Number(fFields[0]) >= 100'000;
        const std::size_t height = nameless ? 2 : 3;
        if (fFields.size() < height) return {};
        const bool codeForHeight =
            height < fFields.size() && IsCode(fFields[height]) &&
            (fFields.size() == height + 1 || (by.IsBlanks() && !BeginsAsNumber(fFields[height])));
        const string_view columns = string_view(codeForHeight ? "NXYK" : "NXYHK").substr(nameless);
        if (by.IsBlanks() && fFields.size() > columns.size())  // the code has several words
            fFields[columns.size() - 1] = Trimmed({fFields[columns.size() - 1].begin(), line.end()});
        return PointOf(columns);
    }

    static bool IsCode(string_view field) {
        return !field.empty() && !(BeginsAsNumber(field) && HasDecimals(field)) && !Number(field);
    }

    // "7 100.25 200.50  15": the five columns with one blank between them, as the programs write a point that lacks a
    // coordinate. Its code must not be taken for that coordinate.
    bool HasGapBeforeCode(string_view line) const {
        if (fFields.size() < 3 || fFields.size() > 4 || IsBlank(line.front()) || IsBlank(line.back())) return false;
        return !HasDecimals(fFields.back()) && std::all_of(fFields.begin() + 1, fFields.end() - 1, HasDecimals) &&
               std::ranges::count(line, ' ') == 4;
    }

    std::optional<PointRecord> PointOf(string_view columns) const {
        PointRecord point;
        bool measured = false;
        for (std::size_t i = 0; i < std::min(fFields.size(), columns.size()); ++i) {
            if (columns[i] == 'N') point.number = fFields[i];
            if (columns[i] == 'K') point.code = fFields[i];
            double* const coordinate = columns[i] == 'X'   ? &point.X
                                       : columns[i] == 'Y' ? &point.Y
                                       : columns[i] == 'H' ? &point.H
                                                           : nullptr;
            if (!coordinate || fFields[i].empty()) continue;
            const auto value = Number(fFields[i]);
            if (!value) return {};
            *coordinate = *value;
            measured = true;
        }
        const bool cutShort = fFields.size() <= columns.find('Y') && columns.contains('Y');
        const bool onlyNamed = fFields.size() == columns.size() && !point.number.empty();
        return !cutShort && (measured || onlyNamed) ? std::optional(point) : std::nullopt;
    }

    const bool fAutomatic;
    const std::string fColumns;
    const bool fJoined;
    std::vector<string_view> fFields;
};

// Comments, rules, and what spreadsheets write for an empty row.
bool SaysNothing(string_view line) {
    line = Trimmed(line);
    return line.starts_with('#') || line.starts_with("//") || line.find_first_not_of("-=_;,|\t \x1A") == line.npos;
}

// `spare` holds the text when it can't stay as it is in the file.
string_view AsUtf8(string_view field, bool isUtf8, std::string& spare) {
    if (std::ranges::none_of(field, [&](char c) { return c == '"' || (!isUtf8 && (c & 0x80)); })) return field;
    QString text = isUtf8 ? QString::fromUtf8(QByteArrayView(field)) : platform::Decode(field);
    return spare = text.replace(u"\"\""_s, u"\""_s).toStdString();
}

}  // namespace

std::expected<void, QString> ReadPointText(const QByteArray& bytes, const QString& source, const TextImportSetup& setup,
                                           const AddPointRecord& add) {
    const QByteArray all = QStringConverter::encodingForData(bytes) ? platform::DecodeFile(bytes).toUtf8() : bytes;
    const bool isUtf8 = all.isValidUtf8();
    const char lineEnd = all.contains('\n') ? '\n' : '\r';
    LineReader reader(setup);
    reader.separator = (isUtf8 ? setup.separator.toUtf8() : platform::EncodeReplacing(setup.separator)).toStdString();

    constexpr int kBytesPerStep = 1 << 16;
    platform::Progress progress(u"Wczytywanie punktów"_s, all.size() / kBytesPerStep + 1);
    std::string number, code;
    bool inHeading = true, any = false;
    string_view rest(all.data(), all.size());
    for (int lineNumber = 1; !rest.empty(); ++lineNumber) {
        if ((rest.data() - all.data()) / kBytesPerStep >= progress.Done()) progress.Step();
        string_view line = rest.substr(0, rest.find(lineEnd));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (auto point = reader.Read(line)) {
            point->number = AsUtf8(point->number, isUtf8, number);
            point->code = AsUtf8(point->code, isUtf8, code);
            add(*point);
            any = true;
            inHeading = inHeading && std::min({point->X, point->Y, point->H}) == kEmptyCoordinate;
        } else if (!SaysNothing(line) && (!inHeading || reader.LooksLikePoint(line))) {
            const QString shown = QString::fromUtf8(QByteArrayView(AsUtf8(line, isUtf8, code))).left(200);
            return std::unexpected(
                u"%1: linia %2 nie jest punktem: %3"_s.arg(source, QString::number(lineNumber), shown));
        }
    }
    if (!any) return std::unexpected(source + u": plik nie zawiera punktów"_s);
    return {};
}

}  // namespace misc
