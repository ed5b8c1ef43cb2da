#pragma once
#include <QString>

// Text files of points, made by holding the coordinate tables against the host's drawing.
namespace morvel {

enum class PointList {
    Unmapped,        // the points of the tables on which the map has neither a vertex nor a symbol
    WithCodesOfMap,  // all of them, each with the code of the object that is drawn on it
    OfDrawing,       // the vertices and symbols of the map, numbered from 1, with the heights of their attributes
};

// Number, X, Y, H and code between tabs, whole or not at all. The user is told how many points it has; an empty list
// makes no file.
void SavePointList(PointList list, const QString& path);

}  // namespace morvel
