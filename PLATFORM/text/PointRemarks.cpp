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
    static const QRegularExpression coordinate(uR"(^-?(\d{7}(?!\d)|\d+[.,]\d[^.,]*$))"_s);
    return coordinate.match(QString::fromUtf8(QByteArrayView(word))).hasMatch();
}

}  // namespace

bool IsRule(string_view line) { return line.find_first_not_of("-=_+;,|\t \x1A") == line.npos; }

bool IsNumbering(string_view line) {
    static const QRegularExpression numbering(uR"(^[\s;|",]*1[\s;|",]+2[\s;|",]+3([\s;|",]+\d)*[\s;|",]*$)"_s);
    return numbering.match(QString::fromUtf8(QByteArrayView(line))).hasMatch();
}

bool IsProse(string_view line) {
    constexpr std::size_t kLongestName = 3;
    const string_view first = TakeWord(line, kMarksAndCommas), second = TakeWord(line, kMarksAndCommas);
    return !first.empty() && !HoldsDigit(first) &&
           (first.size() > kLongestName || (!second.empty() && !HoldsDigit(second)));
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
