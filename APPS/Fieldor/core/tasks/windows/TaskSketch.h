#pragma once
#include "APPS/Fieldor/core/tasks/windows/TaskDescription.h"

namespace fieldor {

// Draws the points of a task by the digit of their columns: 1 is N1, which lies at X1 and Y1. What has no place yet is
// left out. A line or an angle bears the value of the column that is named with it.
class TaskSketch {
public:
    TaskSketch(SketchCalls& szkic, platform::Table& task) : fSzkic(szkic), fTask(task) {}

    void Point(int digit, int type = 1) { fSzkic.PktXY(At(u'N', digit), X(digit), Y(digit), type); }
    void Result(QStringView number, int digit) { fSzkic.PktXY(fTask[number], X(digit), Y(digit), 0); }
    void Result(const TaskResult& result) { fSzkic.PktXY(At(result.number), At(result.x), At(result.y), 0); }
    void Line(int from, int to, QStringView value = {}) { fSzkic.LineXY(X(from), Y(from), X(to), Y(to), Shown(value)); }
    void AngleAt(int vertex, int left, int right, QStringView value) {
        fSzkic.LukXY(X(vertex), Y(vertex), X(left), Y(left), X(right), Y(right), Shown(value));
    }
    void Circle(int centre, QStringView radius) { fSzkic.OkragXY(X(centre), Y(centre), fTask[radius]); }

private:
    platform::Field& At(const char* column) { return fTask[QString::fromLatin1(column)]; }
    platform::Field& At(QChar letter, int digit) { return fTask[letter + QString::number(digit)]; }
    platform::Field& X(int digit) { return At(u'X', digit); }
    platform::Field& Y(int digit) { return At(u'Y', digit); }
    QString Shown(QStringView column) { return column.isEmpty() ? QString() : fTask[column].DisplayText(); }

    SketchCalls& fSzkic;
    platform::Table& fTask;
};

}  // namespace fieldor
