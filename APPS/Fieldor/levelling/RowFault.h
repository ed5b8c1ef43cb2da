#pragma once
#include <QString>

namespace fieldor {

// A row of a task, from 0, that keeps it from being computed, and why.
struct RowFault {
    int row;
    QString text;
    QStringView column = {};  // the one that lacks a number
};

}  // namespace fieldor
