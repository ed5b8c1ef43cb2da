#pragma once
#include <QMap>
#include <QStringList>
#include <functional>

#include "PLATFORM/data/Table.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {

// How a text file with a point in each line becomes points. Columns end with a tab, a blank or one of , : ; |
struct PointImport {
    QStringList columns;            // the field of each column of the file; empty: passed over
    QMap<QString, QString> values;  // for the other fields, the same in each point; an empty one changes nothing

    // Appends new points and, where `replace` says so, changes those that exist. The table must show all points.
    // Returns a sentence for each value that no field could take: its field then stays as it was.
    QStringList GenericImport(platform::Table& points, platform::TextReader& file,
                              const std::function<bool()>& replace) const;

private:
    bool FindOrAdd(platform::Table& points, const QString& nr, const std::function<bool()>& replace) const;
};

}  // namespace fieldor
