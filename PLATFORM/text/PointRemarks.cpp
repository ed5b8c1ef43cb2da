#include "PLATFORM/text/PointRemarks.h"

#include <QRegularExpression>
#include <algorithm>

#include "PLATFORM/text/Measure.h"
#include "PLATFORM/text/PointFields.h"

using namespace Qt::StringLiterals;
using std::string_view;

namespace platform {
namespace {

constexpr string_view kMarks = " \t;|\"", kMarksAndCommas = " \t;|\",";

// Takes the next word off `line`; empty at its end.
string_view TakeWord(string_view& line, string_view between) {
    line.remove_prefix(std::min(line.find_first_not_of(between), line.size()));
    const string_view word = line.substr(0, line.find_first_of(between));
    line.remove_prefix(word.size());
    return word;
}

bool HoldsDigit(string_view text) { return text.find_first_of("0123456789") != text.npos; }

// "118.9O", but neither "12.05.2024" nor "141204_5.0004"
bool BeginsAsCoordinate(string_view word) {
    constexpr std::size_t kNationalDigits = 7;
    constexpr string_view kDigits = "0123456789";
    word.remove_prefix(word.starts_with('-'));
    const std::size_t mark = std::min(word.find_first_not_of(kDigits), word.size());
    const string_view decimals = word.substr(std::min(mark + 1, word.size()));
    return mark == kNationalDigits ||
           (mark > 0 && string_view(".,").contains(word.substr(mark, 1)) && !decimals.empty() &&
            kDigits.contains(decimals[0]) && decimals.find_first_of(".,") == word.npos);
}

}  // namespace

bool IsRule(string_view line) { return line.find_first_not_of("-=_+;,|\t \x1A") == line.npos; }

bool IsNumbering(string_view line) {
    int column = 0;
    for (string_view word; !(word = TakeWord(line, kMarksAndCommas)).empty();)
        if (word != std::to_string(++column)) return false;
    return column >= 3;
}

bool IsProse(string_view line) {
    constexpr std::size_t kLongestName = 3;
    const string_view first = TakeWord(line, kMarksAndCommas), second = TakeWord(line, kMarksAndCommas);
    return !first.empty() && !HoldsDigit(first) &&
           (first.size() > kLongestName || first.ends_with(':') || (!second.empty() && !HoldsDigit(second)));
}

bool HoldsCoordinates(string_view line) {
    static const QRegularExpression remarks(
        uR"(\d+([.,]\d+)?\s*(ha|m2|m²)(?!\w))"                                                // "0.1234 ha"
        uR"(|\bv\.?\s*\d[\d.]*|(?i:\b(program.*|(ver|wer|wersja|version)\b\.?\s*\d[\d.]*)))"  // "wersja 5.12"
        uR"(|^([^\d:]|m2){3,}:\K\s*\d+([.,]\d+)?\s*(g|[mck]?m)?\s*$)"_s,                      // "Skala: 0.99992"
        QRegularExpression::UseUnicodePropertiesOption);
    constexpr std::size_t kLongestRemark = 1000;
    if (line.size() > kLongestRemark || line.contains("###")) return true;
    const std::string text = QString::fromUtf8(QByteArrayView(line)).remove(remarks).toStdString();
    for (const string_view between : {kMarks, kMarksAndCommas}) {
        int numbers = 0;
        string_view rest = text;
        for (string_view word; !(word = TakeWord(rest, between)).empty();) {
            numbers += ReadMeasure(word).has_value();
            if (numbers == 3 || BeginsAsCoordinate(word)) return true;
        }
    }
    return false;
}

}  // namespace platform
