// Which column of the text each field of a line belongs to.
#include <algorithm>

#include "PLATFORM/text/PointReader.h"
#include "PLATFORM/text/PointTitles.h"

using namespace Qt::StringLiterals;
using std::string_view;

namespace platform {
namespace {

constexpr std::size_t kAllColumns = 5;  // of the programs' own files

// The narrowest and the widest gap between two fields.
std::pair<std::size_t, std::size_t> GapsOf(const std::vector<PointField>& fields) {
    std::pair<std::size_t, std::size_t> gaps(string_view::npos, 0);
    for (std::size_t i = 1; i < fields.size(); ++i) {
        const std::size_t gap = fields[i].begin - fields[i - 1].end;
        gaps = {std::min(gaps.first, gap), std::max(gaps.second, gap)};
    }
    return gaps;
}

}  // namespace

void PointReader::NameColumns() {
    fLine.columns = IsNamed() ? fFormat.columns : fColumns;
    fLine.named = IsNamed() ? fFormat.columns.size() : fTitled;
    fLine.titles = string_view(fColumns).substr(0, fTitled);
    if (!fLine.IsGuessed()) return;
    // A national coordinate is nobody's number.
    const auto first = fLine.NumberAt(0);
    const bool isNameless = first && first->decimals > 0 && first->value >= kNational;
    // "7;OSP;1.25;2.50;3.75", and "8;211;1.25;2.50;3.75" or "9;;1.25;2.50;3.75" below it.
    const auto easting = fLine.NumberAt(3);
    const bool isCode = IsNoValue(fLine.At(1).text) ? easting && (easting->value >= kLargestHeight || fLine.NumberAt(4))
                                                    : fLine.HasWordAt(1);
    const bool hasCodeBeforeX = fLine.fields.size() >= kAllColumns && (fCodeComesSecond || isCode);
    fLine.columns = isNameless ? "XYHK" : hasCodeBeforeX ? "NKXYH" : "NXYHK";
}

// Puts the fields into their columns, where blanks may have hidden an empty one; false where they don't fit.
bool PointReader::FitColumns() {
    const string_view columns = fLine.columns;
    PointFields& fields = fLine.fields;
    const bool isBlank = fLine.IsCutAtBlanks();
    if (isBlank && !PutBelowOthers() && fields.size() != fTitled) CutAtEachGap();
    // "7 1.25 2.50 dąb 0.30", but not "7 1.25 2.50 OSP 118.97"
    const std::size_t height = columns.find("HK");
    const bool isLast = height >= fLine.named && height + 1 == fields.size();
    if (fLine.HasWordAt(height) && (isLast || (isBlank && !fLine.HasHeightAt(fields.size() - 1))))
        fields.insert(fields.begin() + height, PointField());
    if (fLine.mark.kind == FieldMark::Text) return true;
    if (HoldFieldsOtherMarks() || HaveFieldsMoved()) return false;
    if (isBlank && columns.ends_with('K') && fields.size() > columns.size() && fields.size() != fTitled) {
        PointField& code = fields[columns.size() - 1];  // of several words
        code = {Trimmed(fLine.text.substr(code.begin)), false, code.begin, fLine.text.size()};
        fields.resize(columns.size());
    }
    return true;
}

// "12   100.25   200.50            30" below "11   100.25   200.50   7.10   OSP": what begins behind a column and
// reaches the next one isn't in it.
bool PointReader::PutBelowOthers() {
    PointFields& fields = fLine.fields;
    const std::size_t easting = fLine.columns.find('Y');
    if (easting >= fPlaces.size()) return false;
    std::vector<PointField> before;
    for (std::size_t i = 0; i < std::min(fields.size(), fPlaces.size() - 1); ++i) {
        if (fields[i].begin < fPlaces[i].end || fields[i].end <= fPlaces[i + 1].begin) continue;
        if (before.empty()) before.assign(fields.begin(), fields.end());
        fields.insert(fields.begin() + i, PointField{.begin = fields[i].begin});
    }
    if (before.empty()) return false;
    const PointField &here = fLine.In('Y'), &there = fPlaces[easting];
    const bool isBelow = here.begin == there.begin || here.end == there.end;
    if (isBelow && fLine.In('X').number && here.number) return true;
    fields.assign(before.begin(), before.end());
    return false;
}

// "7 100.25 200.50  OSP", as the programs write a point without a height: one blank parts the fields, and two hold an
// empty one.
void PointReader::CutAtEachGap() {
    PointFields& fields = fLine.fields;
    const std::size_t gap = GapsOf(fields).first;
    const std::size_t blanks = std::ranges::count(fLine.text, ' ');
    if (fields.size() < 2 || blanks / gap < fields.size() || (gap > 1 && (fTitled == 0 || fLine.text.starts_with(' '))))
        return;
    PointFields cut;
    cut.Cut(fLine.text, {FieldMark::Text, fLine.text.substr(fields[0].end, gap)});
    const auto isEmpty = [&](char column) {
        const std::size_t place = fLine.columns.find(column);
        return place < cut.size() && cut[place].text.empty() && !cut[place].quoted;
    };
    const bool isWhole = cut.size() == fLine.columns.size() || cut.size() == kAllColumns;
    const bool isValue = !cut.back().quoted && cut.back().text.find_first_of(".,") != string_view::npos;
    if (isWhole && !isEmpty('N') && isEmpty('X') == isEmpty('Y') && !((isEmpty('X') || isEmpty('H')) && isValue))
        fields = std::move(cut);
}

// "12,SL 500.25 600.25", "15 515,15 x;737,37": these fields are parted by other marks, too.
bool PointReader::HoldFieldsOtherMarks() const {
    if (fLine.columns.contains("NK") && !fLine.In('N').quoted && fLine.In('N').text.contains(',')) return true;
    if (!fLine.text.contains(';')) return false;
    const std::size_t last = std::min(fLine.columns.find_last_of("XYH"), fLine.fields.size());
    return std::any_of(fLine.fields.begin(), fLine.fields.begin() + last,
                       [](const PointField& field) { return !field.quoted && field.text.contains(';'); });
}

// Between blanks, a code that is missing or has two words moves what stands behind it.
bool PointReader::HaveFieldsMoved() const {
    const string_view columns = fLine.columns.substr(0, fLine.named);
    const std::size_t place = columns.find_first_of("XY"), last = columns.find_last_of("XYH"),
                      code = columns.find(columns.contains('K') ? 'K' : kUnknownTitle), count = fLine.fields.size();
    if (place == columns.npos || code == columns.npos) return false;
    if (count > columns.size()) return code + 1 < columns.size() || (!IsNamed() && fLine.HasHeightAt(code));
    return code < place && count <= last && (columns[code] == kUnknownTitle || fLine.HasHeightAt(place - 1));
}

void PointReader::RememberColumns() {
    const auto isThere = [](const PointField& field) { return !field.text.empty(); };
    const PointFields& fields = fLine.fields;
    if (fLine.IsCutAtBlanks() && fields.size() >= std::max(fLine.columns.size(), fPlaces.size()) &&
        std::ranges::all_of(fields, isThere))
        fPlaces.assign(fields.begin(), fields.end());
    fCodeComesSecond = fLine.columns.starts_with("NK") && !fLine.IsCutAtBlanks();
}

// --- titles

PointReader::Taken PointReader::TakeTitles(string_view line) {
    const std::vector<std::string> above = std::exchange(fTitles, {});
    const auto isMark = [](char c) { return string_view(",;|\t").contains(c); };
    const bool isMarked = std::ranges::count_if(line, isMark) >= 2;  // then the blanks stand inside the titles
    PointFields& fields = fLine.fields;
    for (const FieldMark& mark : fMarks) {
        if ((isMarked && mark.kind != FieldMark::Text) || !Cut(line, mark)) continue;
        const bool isBlank = mark.kind == FieldMark::Blanks;
        std::vector<string_view> titles;
        for (const PointField& field : fields) titles.push_back(field.text);
        if (isBlank) JoinTitles(titles);
        if (!isBlank && titles.size() > fTitles.size()) fTitles.assign(titles.begin(), titles.end());
        if (ColumnsByTitles(titles).empty()) continue;
        for (std::size_t i = 0; i < std::min(titles.size(), above.size()); ++i)
            if (titles[i].empty()) titles[i] = above[i];  // "Nr" stands over two rows, "X" below "Współrzędne"
        while (titles.back().empty()) titles.pop_back();
        const std::string columns = ColumnsByTitles(titles);
        // "H Kronsztadt" and "H EVRF2007"
        if (!IsNamed() && (std::ranges::count(columns, 'H') > 1 || columns.contains(kSomeHeight)))
            return std::unexpected(
                Wrong{u"nie wiadomo, która kolumna to wysokość punktu. Zatytułuj H tylko tę jedną"_s});
        fInHeading = true;
        fColumns = columns;
        fTitled = columns.size();
        fPlaces.clear();
        for (const string_view title : titles) {
            const std::size_t begin = title.data() - line.data();
            if (isBlank) fPlaces.push_back({title, false, begin, begin + title.size()});
        }
        // "Nr X Y H": these don't stand above their columns.
        if (const auto [narrowest, widest] = GapsOf(fPlaces); narrowest == widest) fPlaces.clear();
        if (!columns.contains('K') && !columns.contains(kUnknownTitle))  // what has no title may follow
            fColumns += columns.contains('H') || !columns.contains('N') ? "K" : "HK";
        if (!Contradicts(columns)) return {};
        return std::unexpected(Wrong{kContradictingTitles + u": "_s + QString::fromUtf8(QByteArrayView(line))});
    }
    return {};
}

// The titles say another order than the user.
bool PointReader::Contradicts(string_view columns) const {
    for (std::size_t i = 0; i < std::min(columns.size(), fFormat.columns.size()); ++i) {
        const char said = columns[i], chosen = fFormat.columns[i];
        if (string_view("XYH").contains(chosen) && said != chosen && said != kSomeHeight) return true;
    }
    return false;
}

}  // namespace platform
