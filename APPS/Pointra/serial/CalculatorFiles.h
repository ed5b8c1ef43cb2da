#pragma once
#include <QByteArray>
#include <QString>
#include <vector>

// The forms in which Casio calculators take points.
namespace pointra {

enum class CalculatorKind { Lists, PackedLists, Program, Csv };  // stored as "Model"

struct CalculatorPoint {
    int Row;
    double Number, X, Y;
};

inline constexpr int kMostListedPoints = 253, kMostProgramPoints = 600;

bool HasShortNumbers(CalculatorKind kind);  // 0.01 to 9999.98; the others take any number above 0
bool IsCalculatorNumber(double number, CalculatorKind kind);
QString ProposedCalculatorNumber(QString refused, CalculatorKind kind);

// The points go in the order of their numbers. `capacity` is that of the calculator's set, and at least their count.
QByteArray CalculatorListFile(std::vector<CalculatorPoint> points, CalculatorKind kind, int capacity);

struct CalculatorProgram {
    QByteArray Image;
    bool HasAllPoints;  // false: it ends with the last that fits the calculator's memory
};
CalculatorProgram CalculatorProgramOf(std::vector<CalculatorPoint> points);

}  // namespace pointra
