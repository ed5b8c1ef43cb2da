/*
 * Tells whether a printed report shows other data than the same report would show now. Read splits
 * both into plain lines and tables, and ColumnsOf turns a table into columns found by title.
 * IsFormerOf compares the shared columns first and turns to the lines only if the tables have the
 * same titles. Both comparisons end in IsSameWord, where numbers may differ by their rounding.
 */
#include "APPS/Fieldor/core/reports/windows/FormerReport.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>

#include "APPS/Fieldor/core/reports/windows/RichTextView.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace fieldor {
namespace {

using Columns = QHash<QString, QStringList>;  // by their titles

struct Content {
    QString lines;
    std::vector<Columns> tables;
};

std::optional<double> NumberIn(const QString& word) {
    return platform::ReadNumber(word, platform::DecimalMark::Either);
}

// 0.01 for "5.25".
double LastPlaceOf(const QString& number) {
    const qsizetype mark = std::max(number.lastIndexOf(u'.'), number.lastIndexOf(u','));
    // Without a decimal mark the last place is the ones, so "12" gives 1.
    return mark < 0 ? 1 : std::pow(10, mark + 1 - number.size());
}

bool IsSameWord(const QString& a, const QString& b) {
    if (a == b) return true;
    const double place = LastPlaceOf(a), otherPlace = LastPlaceOf(b);
    const auto number = NumberIn(a), other = NumberIn(b);
    // Numbers with different last places are the same if they lie within half of both places
    // together: "5.3" and "5.25" differ by 0.05, which is within 0.055. With equal last places
    // only the same text will do, so "5.2" and "5.3" differ.
    return number && other && place != otherPlace && std::abs(*number - *other) <= (place + otherPlace) / 2;
}

bool IsSameText(const QString& a, const QString& b) {
    // A run of separators counts as one, so "h = 5" and "h=5" give the same two words.
    static const QRegularExpression betweenWords(u"[\\s=()]+"_s);
    return std::ranges::equal(a.split(betweenWords), b.split(betweenWords), IsSameWord);
}

// A table that begins with values has a single one, without a title.
Columns ColumnsOf(const platform::TextTable& table) {
    Columns columns;
    QStringList titles;
    for (const platform::TableRow& row : table.rows) {
        const QStringList texts = PlainText({platform::TextTable{.rows = {row}}}, u"|").split(u'|');
        if (titles.isEmpty())
            titles = std::ranges::any_of(texts, [](const QString& text) { return NumberIn(text).has_value(); })
                         ? QStringList(QString())
                         : texts;
        // The title row goes in as the first value of its columns. Cells without a title of their
        // own share the untitled column row by row: 1|2 above 3|4 becomes 1, 2, 3, 4.
        for (qsizetype i = 0; i < texts.size(); ++i) columns[titles.value(i)] << texts[i];
    }
    return columns;
}

Content Read(const std::vector<platform::TextBlock>& report) {
    Content content;
    for (const platform::TextBlock& block : report)
        if (const auto* table = std::get_if<platform::TextTable>(&block))
            content.tables.push_back(ColumnsOf(*table));
        else
            content.lines += PlainText({block}, {}) + u'\n';
    return content;
}

bool HaveSameTitles(const Columns& a, const Columns& b) {
    // Titles are unique keys, so equal counts and one-way containment prove equal sets.
    return a.size() == b.size() &&
           std::ranges::all_of(a.keys(), [&](const QString& title) { return b.contains(title); });
}

bool HaveSameValues(const Columns& a, const Columns& b) {
    return std::ranges::all_of(a.keys(), [&](const QString& title) {
        // A column that b lacks is passed over, but a shared one with more or fewer rows counts as
        // different.
        return !b.contains(title) || std::ranges::equal(a[title], b[title], IsSameText);
    });
}

}  // namespace

bool IsFormerOf(const ReportText& now, const std::vector<platform::TextBlock>& printed) {
    const Content former = Read(printed), current = Read(now.body);
    const qsizetype title = former.lines.indexOf(now.title);
    // Without the title, or with another number of tables, the two can't be matched, and the
    // answer is no.
    if (title < 0 || former.tables.size() != current.tables.size()) return false;
    if (!std::ranges::equal(former.tables, current.tables, HaveSameValues)) return true;
    return std::ranges::equal(former.tables, current.tables, HaveSameTitles) &&  // others come with lines of their own
           !IsSameText(former.lines.mid(title), current.lines.mid(current.lines.indexOf(now.title)));
}

}  // namespace fieldor
