#pragma once
#include <algorithm>
#include <cmath>
#include <list>
#include <string>
#include <string_view>
#include <vector>

#include "PLATFORM/text/Measure.h"
#include "PLATFORM/text/TextReader.h"

namespace platform {

// What is known of a text with points before it is read.
struct PointTextFormat {
    // A letter for each column: N number, X, Y, H, K code, P passed over, any other letter a text of the caller's own.
    // Empty: as the titles say, or number, X, Y, the height if there is one, code.
    std::string columns;
    DecimalMark mark = DecimalMark::Either;
    std::string separator;  // with this one, the columns are taken at their word; empty: the strongest of each line
    bool joined = false;    // several separators in a row count as one
};

// What one line says. The texts are UTF-8, and good as long as the line is and no other is read.
struct PointText {
    std::string_view number, code;
    std::optional<double> X, Y, H;
    int decimals = 0;                      // of X and Y, the longer one
    std::vector<std::string_view> fields;  // all of them, as they stand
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
// How the layout of a line is found: it is cut at one mark after the other, the strongest first (";", tab, "|", ", ",
// blanks, ","), until its fields can be what the columns say. The columns are those that the caller names, or else
// those of the last titles, or else number, X, Y, height and code, where a word in the place of X or of the height is
// the code. Numbers decide only whether a line is good: a height of 7,000 km means that the fields have moved, and the
// line is refused. What no single line can tell, such as ordinals before the numbers or mean errors in place of
// heights, Finish() says of the whole text.
class PointReader {
public:
    explicit PointReader(PointTextFormat format = {});

    // Null for a line that says nothing of a point: an empty one, a comment, titles.
    std::expected<const PointText*, ReadError> Read(std::string_view line);
    // After the last line: what speaks against the text as a whole.
    std::expected<void, ReadError> Finish() const;
    int LineNumber() const { return fLineNumber; }  // of the line read last

private:
    struct Separator {
        std::string_view text;  // empty: any run of blanks and tabs
        bool joined = false;
        bool isAny = false;  // a blank, a tab or one of , : ; | with blanks around it
        bool IsBlanks() const { return text.empty() || text == " "; }
        bool IsStrong() const { return text == ";" || text == "\t" || text == "|"; }
    };
    struct Field {
        std::string_view text;
        bool quoted = false;
        const char* begin = nullptr;  // in the line
        std::size_t EndIn(std::string_view line) const { return begin + text.size() - line.data(); }
    };
    struct Wrong {
        QString what;
        int field = 0;
        bool isFinal = false;  // no other separator makes the line clearer
    };
    struct CodeAsNumbers;
    using Taken = std::expected<void, Wrong>;
    static const Separator kSeparators[];

    bool IsNamed() const { return !fFormat.columns.empty(); }
    bool IsExact() const { return !fFormat.separator.empty(); }
    bool Cut(std::string_view line, const Separator& by);
    bool MayPart(std::string_view line, std::string_view separator) const;
    bool PartsFields(const Separator& by) const;
    void CutAtBlanks(std::string_view line);
    std::string_view WithoutFrame(std::string_view line, const Separator& by) const;
    void CutAtText(std::string_view line, const Separator& by);
    void CutAtAny(std::string_view line);
    void CutAtGap(std::string_view line);
    void FindEmptyHeight(std::string_view line, std::size_t height);
    void RememberHeight(std::string_view line, std::size_t height);
    Field FieldOf(std::string_view text);

    bool IsText(const Field& field) const;
    std::optional<Measure> NumberIn(const Field& field) const;
    Taken Take(std::string_view line, const Separator& by);
    Taken CheckTitled() const;
    bool MayHaveLongCode(std::string_view columns) const;
    bool IsWord(const Field& field) const;
    bool HasCodeForHeight(std::size_t height, std::string_view line, const Separator& by) const;
    bool HasCodeBeforeX() const;
    Taken TakeUntitled(std::string_view line, const Separator& by);
    void NoteDoubts(std::string_view columns, std::string_view line);
    void NoteShift(std::string_view columns);
    void NoteOrder(std::string_view columns);
    void NoteWhatFollows(std::string_view columns, std::string_view line, const Separator& by);
    void NoteHeight(std::string_view behind, bool isConfirmed);
    Taken TakeColumns(std::string_view columns, std::string_view line, const Separator& by);
    Taken TakeWithoutHeight(std::string_view columns, std::string_view line, const Separator& by,
                            const Taken& otherwise);
    Taken Check(std::string_view columns, std::string_view line, const Separator& by);
    bool LacksHeight(std::size_t field) const;
    bool HoldsOnlyWords() const;
    bool IsHalf(std::string_view columns) const;
    bool MayBeWords(std::string_view line, const Separator& by) const;
    bool HoldsCode(int field) const;
    Taken CheckNumber(int field, const Separator& by) const;
    bool MayBeCode(std::string_view columns) const;
    Taken CheckNamed(std::string_view columns, const Separator& by) const;
    Taken CheckIsWhole(std::string_view columns) const;
    Taken CheckPlace();
    bool IsStrangeCode(std::size_t code, const CodeAsNumbers& read, bool measuredFollows) const;
    bool MayBeCoordinate(const CodeAsNumbers& code) const;
    Taken CheckWhatIsLeft(std::string_view columns, const Separator& by) const;
    bool MayBeNameless(int decimals) const;
    bool MayBeRegister(std::string_view columns) const;
    bool MayBeScaleOrTime(std::string_view line) const;
    bool MayBeDecimalCommas(std::string_view columns, std::string_view line) const;

    std::expected<const PointText*, ReadError> ReadWords(std::string_view line, const Wrong& asPoint);
    Taken TakeTitles(std::string_view line);
    bool Contradicts(std::string_view columns) const;
    std::expected<const PointText*, ReadError> Refuse(const Wrong& wrong) const;

    const PointTextFormat fFormat;
    std::string fColumns;              // by the titles
    std::vector<std::string> fTitles;  // of the line of the heading read last
    int fLineNumber = 0;
    bool fInHeading = true, fTitlesLackCode = false, fCodeComesSecond = false;
    struct {
        int points = 0, wholeX = 0;      // how many were read, and how many of them may have a number in place of X
        bool hasMeasuredBehind = false;  // Y and H in such a line, which then may be X and Y
        bool hasUnclearHeight = false;   // a whole number that ends a line: a height or a code
        bool hasClearHeight = false, hasCodeBeforeX = false;
        bool hasMeanErrors = false, hasOtherHeights = false;
    } fDoubts;
    // Of a local system, where no size tells what a column holds.
    struct Span {
        int count = 0;
        double least = INFINITY, most = -INFINITY;
        void Note(double value) { ++count, least = std::min(least, value), most = std::max(most, value); }
        double Size() const { return most - least; }
    } fNumbersLikeX, fFirsts, fSeconds, fHs;
    // Between blanks, what follows a missing height stands in its place: a code or a mean error. It shows beside the
    // other heights: as a whole number, or far below them.
    struct DoubtfulHeights {
        std::vector<int> lines;  // the first ones
        int others = 0;
        double first = 0, largest = 0;
        void Note(int line, double height);
        QString Question(bool mayGoOn) const;
    } fWholeHeights, fWholeBeforeText, fLowHeights;
    // A program that writes 3 for 3.00 writes 2.5 for 2.50, too.
    struct Decimals {
        bool few = false, many = false;  // two or more
        void Note(const std::optional<Measure>& number) {
            if (number) (number->decimals < 2 ? few : many) = true;
        }
        bool Vary() const { return few && many; }
    } fPlaceDecimals, fHeightDecimals;
    struct {
        bool follow = false;       // behind heights
        bool areMeasured = false;  // thicknesses or mean errors
        bool areCounted = false;   // "30 dąb"
    } fCodes;
    double fLowestHeight = INFINITY;              // of those that can't be such a code
    std::size_t fEastingEnd = 0, fHeightEnd = 0;  // in the last line or heading that has a height

    std::vector<Field> fFields;
    std::list<std::string> fUnquoted;
    PointText fPoint;
    std::optional<Measure> fX, fY, fH;
};

// Takes the next line off `text`. Lines end with LF, CR LF or CR.
std::string_view TakeLine(std::string_view& text);

}  // namespace platform
