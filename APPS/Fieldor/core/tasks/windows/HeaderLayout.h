#pragma once
#include <QGridLayout>
#include <QLabel>

#include "APPS/Fieldor/core/tasks/windows/TaskDescription.h"

// Where the controls of a task's header stand in their grid.
namespace fieldor::header {

// Its columns: a number stands before its coordinates, and every other value takes two, for its caption and itself.
// What a wide window has to spare stays empty, so that they keep together.
enum : int { kCaption, kEdit, kX, kY, kH, kRest = 12 };

// Which coordinates stand beside a number.
bool HasXY(TaskColumnKind kind);
bool HasH(TaskColumnKind kind);

using Line = std::vector<const TaskColumn*>;
// `given`: see TaskDescription::lines.
std::vector<Line> LinesOf(const std::vector<TaskColumn>& inputs, const std::vector<const char*>& given);

QLabel* Heading(const QString& text, Qt::Alignment alignment = Qt::AlignLeft);
// The title of a group, and X, Y and H above its coordinates. Tells the heading of heights, if the group has any.
QLabel* AddHeadings(QGridLayout& to, const TaskGroup& group);

// These tell the next free column.
int AddCaption(QGridLayout& to, int row, int column, const QString& caption, QWidget* of);
int AddField(QGridLayout& to, int row, int column, const TaskColumn& input, QWidget* control, bool endsLine);
int AddCoordinates(QGridLayout& to, int row, platform::Table& header, const TaskColumn& point, QLabel* heights);
// Over all the columns that are left, none of which grows for it.
void AddToEnd(QGridLayout& to, int row, int column, QWidget* control);

}  // namespace fieldor::header
