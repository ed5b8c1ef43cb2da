/*
 * Compares the text of a filed report with what the job gives now, and joins or splits reports
 * filed together. Tables drawn with letters first become real ones; then a body is flattened into
 * rows with their column titles and lines of text that have digits. Two such lists are walked in
 * step, with numbers compared by tolerance. Where no fresh report serves for this, points or
 * readings in the text are looked up through the caller's functions.
 */
#include "APPS/Fieldor/core/reports/FormerReports.h"

#include <QHash>
#include <QRegularExpression>
#include <QSet>
#include <cmath>

#include "APPS/Fieldor/core/reports/Report.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using platform::Paragraph;
using platform::TextBlock;

namespace fieldor {
namespace {

// With other decimals, lengths between rounded points move by up to two of the last digits. `unit`: that of areas in
// `one`, if `other` has another one.
bool IsSameNumber(QString one, QString other, double unit) {
    if (one == other) return true;
    const auto lastDigit = [](QString& number) {
        const qsizetype point = number.replace(u',', u'.').indexOf(u'.');
        return point < 0 ? 1 : std::pow(10, point + 1 - number.size());
    };
    const double a = lastDigit(one), b = lastDigit(other);
    // The coarser step sets the tolerance: 12.34 and 12.3 differ by 0.04, less than 2 * 0.1.
    const auto isNear = [&](double unit) {
        return std::abs(one.toDouble() * unit - other.toDouble()) < 2 * std::max(a * unit, b);
    };
    // With equally many decimals and the same unit, different strings are different numbers,
    // however near. The unit is a second try because the text doesn't tell which numbers are
    // areas.
    return (a != b && isNear(1)) || (unit != 1 && isNear(unit));
}

bool ReadAlike(const QString& one, const QString& other, double unit = 1) {
    static const QRegularExpression number(u"-?\\d+([.,]\\d+)?"_s);
    if (QString(one).remove(number).simplified() != QString(other).remove(number).simplified()) return false;
    auto a = number.globalMatch(one), b = number.globalMatch(other);
    while (a.hasNext() && b.hasNext())
        if (!IsSameNumber(a.next().captured(), b.next().captured(), unit)) return false;
    return !a.hasNext() && !b.hasNext();
}

// The options may want tables that are drawn with letters, with frames such as "+-----+-----+".
std::vector<TextBlock> WithTables(const std::vector<TextBlock>& report) {
    std::vector<TextBlock> blocks;
    bool isDrawn = false;  // the last block
    for (const TextBlock& block : report) {
        const auto* line = std::get_if<Paragraph>(&block);
        const QString text = line ? line->Text().trimmed() : QString();
        // Skipped before isDrawn changes, so a frame between two rows doesn't split their table.
        if (text.contains(u"-----")) continue;
        if (const bool wasDrawn = std::exchange(isDrawn, text.startsWith(u'|')); !isDrawn)
            blocks.push_back(block);
        else if (!wasDrawn)
            blocks.emplace_back(platform::TextTable());
        if (!isDrawn) continue;
        platform::TableRow& row = std::get<platform::TextTable>(blocks.back()).rows.emplace_back();
        // The piece before the first bar goes, while a closing bar leaves an empty last cell:
        // "|1|2.00|" gives "1", "2.00" and "".
        for (const QString& cell : text.split(u'|').mid(1)) row.cells.push_back({.text = {{.runs = {{cell, {}}}}}});
    }
    return blocks;
}

QStringList CellsOf(const platform::TableRow& row) {
    QStringList cells;
    for (const platform::TableCell& cell : row.cells) {
        QString text;
        for (const Paragraph& paragraph : cell.text) text += paragraph.Text() + u' ';
        cells << text.simplified();
    }
    return cells;
}

struct Line {
    QStringList titles, cells;
    bool IsRow() const { return !titles.isEmpty(); }
};

struct Lines {
    QString kind;  // the rest of the title may have been corrected
    QSet<QStringList> headings;
    std::vector<Line> all;
    double areaUnit = 1;  // in square metres

    bool HasColumn(const QString& title) const {
        return std::ranges::any_of(headings, [&](const QStringList& titles) { return titles.contains(title); });
    }
};

// A line above the rows of a journal has it.
std::optional<QString> StationIn(const QString& line) {
    static const QRegularExpression station(u"Stanowisko:\\s*(\\S+)"_s);
    const auto found = station.match(line);
    return found.hasMatch() ? std::optional(found.captured(1)) : std::nullopt;
}

// What a column shows of a point, if it does.
QString ReportedPoint::*PartIn(const QString& title) {
    static const QHash<QString, QString ReportedPoint::*> parts{{u"X"_s, &ReportedPoint::X},
                                                                {u"Y"_s, &ReportedPoint::Y},
                                                                {u"H"_s, &ReportedPoint::H},
                                                                {u"Kod"_s, &ReportedPoint::Code},
                                                                {u"K"_s, &ReportedPoint::Code}};
    // The last word decides, so "Nowe X" counts as X. Other titles give a null pointer, which
    // callers test for.
    return parts.value(title.section(u' ', -1));
}

void AddRows(const platform::TextTable& table, Lines& lines) {
    const auto isNumber = [](const QString& cell) {
        return platform::ReadNumber(cell, platform::DecimalMark::Either).has_value();
    };
    QStringList titles;
    for (const platform::TableRow& row : table.rows) {
        const QStringList cells = CellsOf(row);
        const bool isHeading = titles.isEmpty() && std::ranges::none_of(cells, isNumber);
        // A table without a heading gets blank titles, one for each cell, so that its lines still
        // count as rows: IsRow looks at the list, not at its strings.
        if (titles.isEmpty()) titles = isHeading ? cells : QStringList(cells.size());
        if (isHeading)
            lines.headings << titles;
        else
            lines.all.push_back({titles, cells});
    }
}

bool IsTitle(const TextBlock& block) {
    const auto* line = std::get_if<Paragraph>(&block);
    return line && line->format.alignment() & Qt::AlignHCenter && !line->Text().isEmpty();
}

Lines LinesOf(const std::vector<TextBlock>& report) {
    Lines lines;
    // What stands above the first title is passed over; without a title there are no lines and the
    // kind is empty.
    auto block = std::ranges::find_if(report, IsTitle);
    if (block != report.end()) lines.kind = std::get<Paragraph>(*block).Text().simplified().section(u' ', 0, 1);
    for (; block != report.end(); ++block) {
        if (const auto* table = std::get_if<platform::TextTable>(&*block)) AddRows(*table, lines);
        const auto* line = std::get_if<Paragraph>(&*block);
        const QString text = line ? line->Text() : QString();
        if (std::ranges::any_of(text, [](QChar c) { return c.isDigit(); })) lines.all.push_back({{}, {text}});
        for (const int unit : {0, 1, 2})
            if (text == u"Jednostka powierzchni: "_s + AreaUnitName(unit)) lines.areaUnit = std::pow(100, unit);
    }
    return lines;
}

// Rows in the columns that both have.
bool ReadAlike(const Line& one, const Line& other, double unit) {
    if (one.titles == other.titles) return ReadAlike(one.cells.join(u'|'), other.cells.join(u'|'), unit);
    // Columns are matched by title, wherever they stand, and one that the other row lacks is
    // passed over. A row shorter than its heading gives empty texts.
    for (qsizetype i = 0; i < one.titles.size(); ++i) {
        const qsizetype j = other.titles.indexOf(one.titles[i]);
        if (j >= 0 && !ReadAlike(one.cells.value(i), other.cells.value(j), unit)) return false;
    }
    return one.IsRow() && other.IsRow();
}

// Lists without frames: each row has the number of a point and its coordinates in any order. Whether it has codes shows
// only where one of them is that of the point.
bool HasFormerRows(const std::vector<TextBlock>& report, const ReportedPoints& now) {
    const auto areAmong = [](const QStringList& some, const QStringList& all) {
        return std::ranges::all_of(some, [&](const QString& one) {
            return one.isEmpty() ||
                   std::ranges::any_of(all, [&](const QString& other) { return ReadAlike(one, other); });
        });
    };
    const auto isCoordinate = [](const QString& word) {  // an error is less than a metre
        const auto number = platform::ReadNumber(word, platform::DecimalMark::Either);
        return number && std::abs(*number) >= 1 && (word.contains(u'.') || word.contains(u','));
    };
    bool isList = false, hasPoints = false, lacksPoints = false, hasCodes = false, lacksCodes = false;
    for (const TextBlock& block : report) {
        const auto* line = std::get_if<Paragraph>(&block);
        QString text = line ? line->Text() : QString();
        // So "12,5500.10,7400.20" falls into three words, while in "12 5500,10 7400,20" the commas
        // stay as decimal marks.
        if (text.contains(u'.')) text.replace(u',', u' ');  // no decimal mark
        text = text.replace(u';', u' ').simplified();
        isList |= text.startsWith(u"Wykaz współrzędnych"_s, Qt::CaseInsensitive);
        const QStringList words = text.split(u' ');
        QStringList coordinates = words.mid(1);
        coordinates.removeIf(std::not_fn(isCoordinate));
        if (!isList || coordinates.isEmpty()) continue;
        const bool isRow = coordinates.size() > 1;  // no note of the user's
        std::vector<ReportedPoint> known = now(words[0]);
        if (known.empty() && isRow) known = now(words[1]);  // behind the code
        hasPoints |= !known.empty();
        lacksPoints |= known.empty() && isRow;
        if (known.empty()) continue;
        const ReportedPoint& point = known.front();
        const QStringList present{point.X, point.Y, point.H};
        // One direction is enough: the list may show less than the point has, such as no H, or
        // further figures beside its coordinates. A changed coordinate breaks both.
        if (!areAmong(coordinates, present) && !areAmong(present, coordinates)) return true;
        const bool hasCode = (text + u' ').contains(u' ' + point.Code.simplified() + u' ');
        if (!point.Code.isEmpty()) (hasCode ? hasCodes : lacksCodes) = true;
    }
    // Unknown numbers and absent codes count only beside known and present ones: if nine of ten
    // points show their codes, the list has codes and the tenth is taken as changed.
    return (hasPoints && lacksPoints) || (hasCodes && lacksCodes);  // the format may lengthen all numbers
}

}  // namespace

QString JointOrigin(const std::vector<FiledReport>& reports) {
    QString folder;
    QStringList tasks;
    for (const FiledReport& report : reports) {
        const QString& origin = report.text.subject;
        // Cuts at the last " [", so a folder named "Lipowa [old]" keeps its own brackets. An
        // origin without one gives an empty folder and thus no joint origin.
        const QString here = origin.section(u" ["_s, 0, -2);
        if (here.isEmpty() || (!folder.isEmpty() && folder != here)) return {};
        folder = here;
        tasks << origin.section(u'[', -1).section(u']', 0, 0);
    }
    // Both texts go into one call of arg, so a "%2" in the folder's name isn't replaced.
    return folder.isEmpty() ? QString() : u"%1 [%2]"_s.arg(folder, tasks.join(u','));
}

std::vector<FiledReport> PartsOf(const FiledReport& report) {
    const QString& origin = report.text.subject;
    const QStringList tasks = origin.section(u'[', -1).section(u']', 0, 0).split(u',');
    if (tasks.size() < 2) return {report};
    std::vector<FiledReport> parts;
    for (const TextBlock& block : report.text.body) {
        // Blocks above the first title belong to no part and are dropped.
        if (IsTitle(block)) parts.emplace_back().name = std::get<Paragraph>(block).Text();
        if (!parts.empty()) parts.back().text.body.push_back(block);
    }
    // Parts get their tasks by position, so the counts must match: with two titles left for
    // "3,12,14" it is unknown which task has gone.
    if (std::ssize(parts) != tasks.size()) return {};
    for (size_t i = 0; i < parts.size(); ++i)
        parts[i].text.subject = u"%1 [%2]"_s.arg(origin.section(u" ["_s, 0, -2), tasks[i]);
    return parts;
}

std::optional<bool> SaysTheSame(const std::vector<TextBlock>& filed, const std::vector<TextBlock>& now) {
    Lines then = LinesOf(WithTables(filed)), today = LinesOf(WithTables(now));
    if (then.kind != today.kind) return {};
    if (!then.headings.contains(today.headings) && !today.headings.contains(then.headings))
        for (Lines* lines : {&then, &today})  // other columns come with lines of their own
            std::erase_if(lines->all, [](const Line& line) { return !line.IsRow(); });
    // Brings filed areas to today's unit: from units of 10000 square metres to those of 1 the
    // factor is 10000, and 0.25 reads like 2500.
    const auto readAlike = [unit = then.areaUnit / today.areaUnit](const Line& one, const Line& other) {
        return ReadAlike(one, other, unit);
    };
    // The first filed line not yet matched. It moves only forward, so the order of the lines
    // counts.
    auto line = then.all.begin();
    for (const Line& wanted : today.all) {
        // Filed text that doesn't match is skipped, as it may be a note of the user's. A filed row
        // stops the search: it has to match the wanted line, or the report no longer holds.
        line =
            std::find_if(line, then.all.end(), [&](const Line& one) { return one.IsRow() || readAlike(one, wanted); });
        if (line == then.all.end() || !readAlike(*line, wanted)) return false;
        ++line;
    }
    if (std::ranges::any_of(line, then.all.end(), &Line::IsRow)) return false;
    // Comes last, so that a difference in the shared columns gives false and not nothing.
    for (const QStringList& titles : then.headings)
        for (const QString& title : titles)
            if (PartIn(title) && !today.HasColumn(title)) return {};
    return true;
}

bool HasFormerPoints(const std::vector<TextBlock>& report, const ReportedPoints& now) {
    QHash<QString, bool> holds;  // by number and column; a comparison has the former values too
    QString nr;
    std::vector<ReportedPoint> known;
    bool isJournal = false;
    const auto find = [&](const QString& number) {
        known = now(nr = number);
        if (!isJournal && !known.empty()) known.erase(known.begin() + 1, known.end());
    };
    const auto compare = [&](const QString& column, const QString& text) {
        const auto part = PartIn(column);
        // A bare whole number may come from a row that numbers the columns. An empty cell does
        // count outside journals: if the point has got a height since, the two texts differ.
        const bool isValue = text.contains(u'.') || text.contains(u',') ||  // no column's number
                             part == &ReportedPoint::Code || (text.isEmpty() && !isJournal);
        if (!part || !isValue || nr.isEmpty()) return;
        // One match is enough: if 12 is shown with X 100.00 and 100.50, and 100.50 is present, the
        // entry ends as true. For an unknown number `known` is empty and the entry stays false, so
        // a deleted point makes the report a former one.
        holds[nr + u' ' + column] |=
            std::ranges::any_of(known, [&](const ReportedPoint& point) { return ReadAlike(text, point.*part); });
    };
    for (const TextBlock& block : WithTables(report)) {
        if (const auto* line = std::get_if<Paragraph>(&block)) {
            static const QRegularExpression value(u"\\b([XYH]) *[:=] *([\\d.,-]+)"_s);
            if (const auto station = StationIn(line->Text())) {
                // Set before find, which would otherwise keep just the first point for this
                // station.
                isJournal = true;
                find(*station);
            }
            for (const auto& found : value.globalMatch(line->Text())) compare(found.captured(1), found.captured(2));
            continue;
        }
        // A number from a line or table above mustn't be taken for that of the rows here.
        nr.clear();
        QStringList titles;
        for (const platform::TableRow& row : std::get<platform::TextTable>(block).rows) {
            const QStringList cells = CellsOf(row);
            QStringList words;
            for (const QString& cell : cells) words << cell.section(u' ', -1);
            const bool isHeading = words.contains(u"X") || words.contains(u"H");
            if (isHeading) titles = words;
            for (qsizetype i = 0; i < std::min(cells.size(), titles.size()) && !isHeading; ++i) {
                static const QStringList numbers{u"n"_s, u"nr"_s, u"numer"_s, u"punktu"_s};
                // Cells are read from left to right, so a number sets the point for the cells
                // after it, and a second number in the row switches to another point.
                if (numbers.contains(titles[i], Qt::CaseInsensitive)) find(cells[i]);
                compare(titles[i], cells[i]);
            }
        }
    }
    return std::ranges::any_of(holds, [](bool isSo) { return !isSo; }) || HasFormerRows(report, now);
}

bool HasFormerReadings(const std::vector<TextBlock>& report, const ReportedReadings& wasRead) {
    static const QStringList stations{u"Nr Stanow."_s, u"Stanowisko"_s}, targets{u"Nr Punktu"_s, u"Pikieta"_s},
        readings{u"Koło I"_s, u"Koło II"_s, u"D pom."_s,   u"Hz"_s,     u"D"_s,       u"V"_s,
                 u"H cel"_s,  u"H ins"_s,   u"Kierunek"_s, u"Odleg."_s, u"Kąt Pion"_s};
    const Lines lines = LinesOf(WithTables(report));
    if (!lines.kind.startsWith(u"Dziennik")) return false;
    QString station;  // only its first row has it, or a line above them
    for (const Line& row : lines.all) {
        // Lines of text come through here too and may change the station; without titles they give
        // no target and are then skipped.
        station = StationIn(row.cells.join(u' ')).value_or(station);
        // Empty cells are left out, so a blank station cell falls back on the station carried from
        // above, and blank readings aren't looked up.
        const auto cellsIn = [&](const QStringList& columns) {
            QStringList cells;
            for (qsizetype i = 0; i < row.titles.size(); ++i)
                if (columns.contains(row.titles[i]) && !row.cells.value(i).isEmpty()) cells << row.cells[i];
            return cells;
        };
        station = cellsIn(stations).value(0, station);
        const QString target = cellsIn(targets).value(0);
        if (station.isEmpty() || target.isEmpty()) continue;
        for (const QString& reading : cellsIn(readings))
            if (!wasRead(station, target, reading)) return true;
    }
    return false;
}

}  // namespace fieldor
