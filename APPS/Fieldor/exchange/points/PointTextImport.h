#pragma once
#include <QHash>
#include <QString>
#include <deque>
#include <functional>
#include <optional>
#include <utility>
#include <vector>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "APPS/Fieldor/core/points/Storing.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextReader.h"

// Points from text files. Reading and storing are two steps, so that everything that is wrong with a file is known
// before the job changes.
namespace fieldor {

class Points;

// What one line says of a point.
struct PointLine {
    int line = 0;
    Punkt point;
    bool hasCoordinates = false;                            // at least one of X, Y and H
    std::vector<std::pair<const char*, QString>> others{};  // columns of the table POINTS
    std::optional<bool> isMeasured{};                       // or typed; nothing: the file doesn't say
    QString further{};                                      // the first text behind the columns of the layout
};

struct PointFile {
    std::vector<PointLine> points;
    std::vector<platform::ReadError> errors;  // of the lines that are not among the points
};

struct PointLayout {
    QString columns;  // a letter for each field
    platform::DecimalMark mark = platform::DecimalMark::Point;
};

// By PLATFORM/text/PointReader.h. A decimal comma between other separators is understood whichever mark is chosen.
// A line without a number is numbered as it is counted. Titles that contradict the columns are an error, the first one.
PointFile ReadPointFile(platform::TextReader& file, const PointLayout& layout);
// The same for files of any size: each point is handed over at once. Returns the errors of the lines, or why the file
// can't be read.
using TakePointLine = std::function<void(const PointLine&)>;
std::expected<std::vector<platform::ReadError>, platform::ReadError> ForEachPointLine(const QString& path,
                                                                                      const PointLayout& layout,
                                                                                      TakePointLine take);

// Lines that wait to be stored, in a quarter of the memory that a list of them takes.
class PointQueue {
public:
    void Push(const PointLine& line);
    PointLine Pop();
    void DropAfter(int line);
    qsizetype Size() const { return std::ssize(fLines); }

private:
    struct Packed {
        double X, Y, H;
        int line, typ;
        std::uint16_t nrSize, codeSize;
        bool hasCoordinates, hasOthers;
    };
    QString PopText(qsizetype size);
    std::deque<Packed> fLines;
    std::deque<QChar> fTexts;  // numbers and codes, one after the other
    std::deque<decltype(PointLine::others)> fOthers;
};

struct StoredPoints {
    int count = 0;
    // Lines of which nothing was stored, and why; lines whose point took the place of another one of the same file.
    std::vector<platform::ReadError> remarks;
    QHash<QString, QString> newNumbers;           // by those of the file, where the rule gave others
    QHash<qsizetype, QString> newNumbersByPlace;  // the same by places among the lines, for a file may repeat a number
};

// By the user's rule for existing numbers. A line without coordinates completes a point of the job.
// The user may stop it, which throws Abort, or is told in the first remark (see RunImport).
StoredPoints StorePoints(Points& points, const std::vector<PointLine>& lines);
StoredPoints StorePoints(Points& points, PointQueue lines, const Storing& how);

// The coordinate files of instruments. Letters that mean nothing here pass over their field. Lines that can't
// be read are among the remarks. Asks before it stores a file whose titles contradict the columns; throws Abort.
std::expected<StoredPoints, platform::ReadError> ImportPointsBySpec(Points& points, const QString& file,
                                                                    QString columns);

}  // namespace fieldor
