#include "APPS/Pointra/serial/CalculatorFiles.h"

#include <numeric>

#include "COMMON/Misc/text/InvariantNumbers.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

using Points = std::vector<CalculatorPoint>;
using Value = double (*)(const CalculatorPoint&);

double NumberOf(const CalculatorPoint& p) { return p.Number; }
double PackedNumber(const CalculatorPoint& p) { return p.Number * 100 + std::fmod(p.X, 1e5) / 1e5; }
double PackedRest(const CalculatorPoint& p) { return std::trunc(p.X / 1e5) + p.Y / 1e8; }

QByteArray WithoutTrailingZeros(QByteArray fixed) {
    while (fixed.endsWith('0')) fixed.chop(1);
    return fixed.endsWith('.') ? fixed.chopped(1) : fixed;
}

QByteArray Trimmed(double value, int decimals) {
    return WithoutTrailingZeros(misc::FloatToStrFixedInv(value, decimals).toLatin1());
}

QByteArray Scientific(double value, const char* positive, const char* negative) {
    const QByteArrayList parts = QByteArray::number(value, 'e', 14).split('e');
    const int exponent = parts.value(1).toInt();
    const QByteArray mantissa = WithoutTrailingZeros(parts[0]);
    return exponent == 0 ? mantissa
                         : mantissa + (exponent > 0 ? positive : negative) + QByteArray::number(std::abs(exponent));
}

QByteArray CatValue(double value) { return Scientific(value, "\\EE+", "\\EE-"); }
QByteArray CsvValue(double value) { return Scientific(value, "E", "E-"); }

// The points fill the last places before the final one.
QByteArray CatList(int list, const Points& points, int rows, Value value, double terminator) {
    std::vector<double> values(rows - 1 - points.size(), 0.0);
    std::ranges::transform(points, std::back_inserter(values), value);
    values.push_back(terminator);
    QByteArray text =
        "%Header Record\r\nFormat:VAL\r\nCommunication SW:0\r\nData Type:LT\r\nRows:" + QByteArray::number(rows) +
        "\r\nColumns:1\r\nVariable Name:List " + QByteArray::number(list) +
        "\r\nGroup Name:\r\nVariable Type:R\r\nVariable Length:10\r\n"
        "Option1:\r\nOption2:\r\nOption3:\r\nOption4:\r\n%Data Record\r\n";
    for (int i = 0; i < rows; ++i)
        text += "Value : " + QByteArray::number(i + 1) + " 1 " + CatValue(values[i]) + "\r\n";
    return text + "%End\r\n";
}

QByteArray CsvFile(const Points& points, int rows) {
    QByteArray text = QByteArray("0,0,0\r").repeated(rows - 1 - points.size());
    for (const CalculatorPoint& p : points)
        text += CsvValue(p.Number) + ',' + CsvValue(p.X) + ',' + CsvValue(p.Y) + '\r';
    return text + "1E99,0," + CsvValue(double(points.size())) + '\r';
}

// A block begins with ":" and ends with the byte that brings the sum behind it to 0.
QByteArray Block(const QByteArray& content) {
    return ':' + content + char(-std::accumulate(content.begin(), content.end(), 0));
}

QByteArray ProgramRecord(const CalculatorPoint& p) {
    return Trimmed(p.Number, 2) + "\x0EN:" + Trimmed(p.X, 3) + "\x0EX:" + Trimmed(p.Y, 3) + "\x0EY:\xD0:\xED\"G1\"\r";
}

}  // namespace

bool HasShortNumbers(CalculatorKind kind) {
    return kind == CalculatorKind::PackedLists || kind == CalculatorKind::Program;
}

bool IsCalculatorNumber(double number, CalculatorKind kind) {
    if (number <= 0 || !HasShortNumbers(kind)) return number > 0;
    return number <= 9999.98 &&
           misc::FloatToStrInv(number * 100) == misc::FloatToStrInv(std::trunc(number * 100.000001));
}

QString ProposedCalculatorNumber(QString refused, CalculatorKind kind) {
    for (const QChar mark : {u'-', u'/', u'\\'}) refused.replace(mark, u'.');
    const double number = misc::StrToFloatLoose(refused);
    if (!HasShortNumbers(kind)) return misc::FloatToStrInv(number);
    return QString::fromLatin1(Trimmed(std::trunc(std::fmod(number, 10000) * 100 + 1e-6) / 100, 2));
}

QByteArray CalculatorListFile(Points points, CalculatorKind kind, int capacity) {
    std::ranges::stable_sort(points, {}, kind == CalculatorKind::PackedLists ? PackedNumber : NumberOf);
    const int rows = capacity + 2;
    const auto count = double(points.size());
    if (kind == CalculatorKind::Csv) return CsvFile(points, rows);
    if (kind == CalculatorKind::PackedLists)
        return CatList(5, points, rows, PackedNumber, 1e11) + CatList(6, points, rows, PackedRest, count);
    return CatList(1, points, rows, NumberOf, 1e99) +
           CatList(
               2, points, rows, [](const CalculatorPoint& p) { return p.X; }, 0) +
           CatList(
               3, points, rows, [](const CalculatorPoint& p) { return p.Y; }, count);
}

CalculatorProgram CalculatorProgramOf(Points points) {
    constexpr int kFirstRecordByte = 41, kLastRecordByte = 7000;
    std::ranges::stable_sort(points, {}, NumberOf);
    QByteArray records;
    bool fits = true;
    for (size_t i = 0; fits && i < points.size(); ++i) {
        const QByteArray record = ProgramRecord(points[i]);
        fits = kFirstRecordByte + records.size() + record.size() - 1 <= kLastRecordByte;
        if (fits) records += record;
    }
    const QByteArray body = Block(records + '\xFF');
    const char head[] = {'P', '1', 0, char(body.size() >> 8), char(body.size()), 0, 0};
    return {Block(QByteArray(head, sizeof head) + QByteArray(31, '\xFF')) + body, fits};
}

}  // namespace pointra
