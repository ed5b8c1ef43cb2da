#pragma once
#include <expected>
#include <string>
#include <string_view>
#include <vector>

#include "PLATFORM/text/PointDoubts.h"
#include "PLATFORM/text/TextReader.h"

namespace platform {

// What is known of a text with points before it is read.
struct PointTextFormat {
    // A letter for each column: N number, X, Y, H, K code, P passed over, any other letter a text of the caller's own.
    // Empty: as the titles say, or number, X, Y, the height if there is one, code.
    std::string columns;
    DecimalMark mark = DecimalMark::Either;
    std::string separator;  // with this one, nothing at all is checked; empty: the strongest of each line
    bool joined = false;    // several separators in a row count as one
};

// What one line says. The texts are UTF-8, and good as long as the line is and no other is read.
struct PointText {
    std::string_view number, code;
    std::optional<double> X, Y, H;
    int decimals = 0;                      // of X and Y, the longer one
    std::vector<std::string_view> fields;  // all of them, where the caller names the columns
};

// Begins the error of titles that say another order than the columns asked for. Only the user knows who is right.
inline const QString kContradictingTitles = QStringLiteral("Tytuły kolumn przeczą wybranej kolejności");
// Whether an error speaks against these columns, and not against a single line.
inline bool AreColumnsInDoubt(const ReadError& error) {
    return error.line == 0 || error.what.startsWith(kContradictingTitles);
}

// Reads points from lines of text, however an office, an instrument or a spreadsheet writes them: with quotes, titles
// in any order, thousands apart, decimal points or commas.
//
// A line is cut at one mark after the other, the strongest first (";", tab, "|", ", ", blanks, ","), until its fields
// fit the columns. Columns that the caller names, or else the last titles, are taken at their word. Without them, a
// point is a number, X, Y, height and code. What speaks against a line stands in one table, PointRules.cpp, and what
// speaks against the text as a whole in PointDoubts.cpp.
class PointReader {
public:
    explicit PointReader(PointTextFormat format = {});

    // Null for a line that says nothing of a point: an empty one, a comment, titles.
    std::expected<const PointText*, ReadError> Read(std::string_view line);
    // After the last line: what speaks against the text as a whole.
    std::expected<void, ReadError> Finish() const;
    int LineNumber() const { return fLineNumber; }  // of the line read last

private:
    struct Wrong {
        QString what;
        int field = 0;
    };
    using Taken = std::expected<void, Wrong>;

    bool IsNamed() const { return !fFormat.columns.empty(); }
    bool IsExact() const { return !fFormat.separator.empty(); }
    bool Cut(std::string_view line, const FieldMark& mark);
    Taken TakeValues();
    Taken CheckIsPoint();
    const PointText* Point();
    std::expected<const PointText*, ReadError> ReadWords(std::string_view line, const Wrong& asPoint);

    // PointColumns.cpp
    void NameColumns();
    bool FitColumns();
    bool PutBelowOthers();
    void CutAtEachGap();
    bool HoldFieldsOtherMarks() const;
    bool HaveFieldsMoved() const;
    void RememberColumns();
    Taken TakeTitles(std::string_view line);
    bool Contradicts(std::string_view columns) const;

    const PointTextFormat fFormat;
    const std::vector<FieldMark> fMarks;  // in the order in which they are tried
    std::string fColumns;                 // by the titles
    std::size_t fTitled = 0;              // the first ones; what has no title may follow
    std::vector<std::string> fTitles;     // of the line of the heading read last
    std::vector<PointField> fPlaces;      // between blanks: of the last line or heading with all its columns
    int fLineNumber = 0;
    bool fInHeading = true, fCodeComesSecond = false;
    PointLine fLine;
    PointText fPoint;
    PointDoubts fDoubts;
};

// Takes the next line off `text`. Lines end with LF, CR LF or CR.
std::string_view TakeLine(std::string_view& text);

}  // namespace platform
