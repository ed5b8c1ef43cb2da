#pragma once
#include <functional>

#include "APPS/Fieldor/core/services/Formats.h"
#include "APPS/Fieldor/sketch/model/ObjectList.h"
#include "APPS/Fieldor/sketch/model/Viewport.h"

// Changes of a sketch, each one step to undo; one that changes nothing is none.
namespace fieldor {

struct LabelStyle {
    FontSetup font;
    int layer, color;
};

// What lines and arcs look like. Nothing: it stays as each of them has it.
struct LineLook {
    std::optional<int> color;
    int code;
    std::optional<double> width;
};

void UnselectObjects(T_Object_List& objects);
void MarkObjects(T_Object_List& objects, const T_Viewport& view, const TerrainRect& cut);  // besides those selected

std::vector<T_Node*> MovableSelection(const T_Object_List& objects);  // surveyed points stay where they are
void MoveSelected(T_Object_List& objects, double dX, double dY);

void ChangeLook(T_Object_List& objects, T_Node::Kind kind, const LineLook& look);  // of the selected lines, or arcs
void ChangeText(T_Object_List& objects, T_Text& text, const T_Text& like);         // all but its place and layer
// `first` becomes `edited`, and the other selected texts get its look. Their angles stay unless that of `first`
// changes.
void ChangeTexts(T_Object_List& objects, const T_Text& first, const T_Text& edited);

// Beside every point that has a height; 0: none.
void AddHeights(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format,
                const std::function<double(const T_Free_Point&)>& heightOf);
// X above and Y below a leader from every point.
void AddCoordinates(T_Object_List& objects, const T_Viewport& view, const LabelStyle& style, const Formats& format);

// The crosses that the window shows, as objects. False: there would be too many.
bool InsertGrid(T_Object_List& objects, const T_Viewport& view);

void ExplodeLines(T_Object_List& objects);  // into one line for each segment

int RemovePoints(T_Object_List& objects, const QSet<QString>& numbers);  // with their labels

// Selects what is shown and begins inside, or outside, of the selected lines in place of these. False: one of them is
// not closed.
bool SelectByLines(T_Object_List& objects, const T_Viewport& view, bool inside);

}  // namespace fieldor
