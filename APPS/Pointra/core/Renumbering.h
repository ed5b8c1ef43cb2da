#pragma once
#include <QString>
#include <optional>

namespace pointra {

// What is done to the numbers of points, in the order of its fields.
struct Renumbering {
    enum class Case { Upper, Lower, Swapped };
    std::optional<Case> letters;  // not together with `numbering`

    struct Numbering {
        std::optional<qint64> next;  // nothing: the names stay, and get only prefix and suffix
        qint64 step = 1;
        QString prefix, suffix;
    };
    std::optional<Numbering> numbering;

    struct Cut {
        std::optional<int> count;  // of characters
        QString mark;              // else: what stands before its first occurrence goes, or what stands after it
    };
    std::optional<Cut> start, end;

    QString Apply(QString name);  // to one point after another
};

}  // namespace pointra
