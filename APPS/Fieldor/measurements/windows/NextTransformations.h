#pragma once
#include <QMap>
#include <QSet>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/data/Table.h"

namespace fieldor {

class Session;

// The transformations that have led points on, in their place, from where a first one had put them. Once that is
// corrected, they find them elsewhere. So they are due, and can move them anew from there.
class NextTransformations {
public:
    NextTransformations(Session& session, platform::Table& first) : fSession(session), fFirst(first) {}

    struct Corrected {  // the first one had `made` the point so, and would make it `again` so
        Punkt before, made, again;
        double within;  // by which both may differ and still be the same
    };
    void Find(const std::vector<Corrected>& points);

    using Tasks = QMap<std::int64_t, QSet<QString>>;  // with the points that they have led on
    Tasks Found() const;
    QStringList Name(const Tasks& tasks) const;
    // In their notes and rows, and in the notes of the first one: they move the points from where that puts them now.
    void CorrectSources();

private:
    struct LedOn {
        std::int64_t next;
        size_t part;
        Punkt made, again;  // by the first one: the source of the next
    };

    Session& fSession;
    platform::Table& fFirst;
    std::vector<LedOn> fPoints;
};

}  // namespace fieldor
