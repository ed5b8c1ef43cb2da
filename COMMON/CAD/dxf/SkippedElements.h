#pragma once
#include <QString>
#include <vector>

namespace cad {

// Something that is seen in a file or in the host's drawing, and is missing, wholly or in part, from what was read.
struct SkippedElement {
    QString Kind;  // as the user knows it: "ELLIPSE", "element typu 27"
    QString Handle, Layer;
    QString Attributes = {};  // empty also where the reading sees none
};
using SkippedElements = std::vector<SkippedElement>;

// For the user: how many of each kind. Empty when there are none.
QString SkippedMessage(const SkippedElements& skipped);

}  // namespace cad
