#pragma once
#include <QMap>
#include <QStringList>
#include <functional>

#include "PLATFORM/data/Database.h"
#include "PLATFORM/text/TextReader.h"

namespace fieldor {

struct Punkt;
struct TSetup;

// How a text file with a point in each line becomes points, by PLATFORM/text/PointReader.h.
struct PointImport {
    QStringList columns;            // the field of each column of the file; empty: passed over
    QMap<QString, QString> values;  // for the other fields, the same in each point; an empty one changes nothing

    struct Line {
        int number;  // in the file
        QString nr, code = {};
        QStringList texts = {};  // by column
    };
    struct Lines {
        std::vector<Line> points;  // new ones, and those that `replace` lets change
        QStringList refused;       // a sentence for each line that can't be read
    };
    // All is asked before anything is stored. Throws DataError when no column holds the number.
    Lines Read(platform::Database& job, platform::TextReader& file, const std::function<bool()>& replace) const;
    // Returns a sentence for each value that no field could take: its field then stays as it was. Nothing is stored of
    // a line whose X and Y are no position in the job.
    QStringList GenericImport(platform::Database& job, const TSetup& setup, const std::vector<Line>& lines) const;
};

}  // namespace fieldor
