#pragma once

// The element dump: the text file in which MicroStation's elements travel to the model.
//
// Every key and every value has a line of its own; a point has three, a matrix nine. A record runs from "StartElement"
// to "EndElement", each followed by the nesting level, and begins with the keys "Type", "TypeName" and "Props". The
// records of components stand inside that of their element. "Rotation" is clockwise. Texts are those of
// ToOneByteLine().
namespace cad::ustn {

enum ElementType {
    kCellHeader = 2,
    kLine = 3,
    kLineString = 4,
    kShape = 6,
    kTextNode = 7,
    kCurve = 11,
    kComplexChain = 12,
    kComplexShape = 14,
    kEllipse = 15,
    kArc = 16,
    kText = 17,
    kPointString = 22,
    kBSplineCurve = 27,
    kSharedCellDefinition = 34,
    kSharedCell = 35,
    kMultiline = 36,
    kTag = 37,
};

}  // namespace cad::ustn
