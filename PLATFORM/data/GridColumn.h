#pragma once
#include <QString>

namespace platform {

class Field;

// A column as a grid shows it and a report prints it.
struct GridColumn {
    Field* field = nullptr;
    QString title;
    int width = 10;  // characters
    bool visible = true;
};

}  // namespace platform
