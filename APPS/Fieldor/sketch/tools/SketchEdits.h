#pragma once
#include <functional>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"

// Changes of a whole sketch, each one step to undo.
namespace fieldor {

struct LabelStyle {
    FontSetup font;
    int layer, color;
};

// Beside every point whose height is known. `stored`: the height that the job has; 0: none.
void AddHeights(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format,
                const std::function<double(const QString& number)>& stored);
// X above and Y below a leader from every point.
void AddCoordinates(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format);

// The crosses that the window shows, as objects. False: there would be too many.
bool InsertGrid(T_Object_List& objects, const T_Viewport& view);

void ExplodeLines(T_Object_List& objects);  // into one line for each segment

int RemovePoints(T_Object_List& objects, const QString& number);  // with their labels

// Selects what is shown and begins inside, or outside, of the selected lines in place of these. False: one of them is
// not closed.
bool SelectByLines(T_Object_List& objects, const T_Viewport& view, bool inside);

}  // namespace fieldor
