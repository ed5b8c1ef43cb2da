#include "PLATFORM/text/PointTitles.h"

#include <QHash>
#include <QRegularExpression>
#include <algorithm>

using namespace Qt::StringLiterals;

namespace platform {
namespace {

// Besides the letters of columns, and until all titles are known:
constexpr char kOrdinal = '1', kAnyNumber = '2', kNorthOrNumber = 'n', kLatitude = 'b', kLongitude = 'l';
constexpr char kMore = '+';  // only says more of the title before it
constexpr char kPassed = 'P';

const QHash<QString, char>& Words() {
    static const QHash<QString, char> words = [] {
        const std::pair<char, const char*> kinds[] = {
            {kOrdinal, "lp|l p|fid|objectid|ogc fid|gid"},
            {kAnyNumber, "nr|numer|no|id|number"},
            {'N',
             "nr pkt|nr punktu|nr pktu|numer punktu|numer pkt|id punktu|punkt|pkt|nazwa|nazwa punktu|name|point|"
             "point name|point id|point number|pointid|pointname|point no|pt|pnt|pt id|oznaczenie|oznaczenie punktu"},
            {kNorthOrNumber, "n"},
            {'X', "x|north|northing|północ|polnoc"},
            {'Y', "y|e|east|easting|wschód|wschod"},
            {kLatitude, "lat|latitude|szerokość|szerokosc|b|fi"},
            {kLongitude, "lon|long|lng|longitude|długość|dlugosc|l"},
            {'H', "h|z|wysokość|wysokosc|wys|rzędna|rzedna|rz|elevation|elev|height|alt|altitude|hgt|ele"},
            {'K', "kod|k|code|opis|desc|description|kod punktu|point code|feature code|uwagi"},
            {kMore,
             "m|wsp|współrzędna|wspolrzedna|punktu|pktu|npm|n p m|terenu|normalna|ortometryczna|układ|uklad|pl|evrf|nh|"
             "kron|kronsztad|kronsztadt|amsterdam|"},
        };
        QHash<QString, char> all;
        for (const auto& [kind, names] : kinds)
            for (const QString& name : QString::fromUtf8(names).split(u'|')) all.insert(name, kind);
        return all;
    }();
    return words;
}

// "Wsp. X [m]", "X_2000" and "x" are the same title.
char MeaningOf(std::string_view title) {
    static const QRegularExpression units(uR"(\[.*?\]|\(.*?\))"_s), marks(uR"([\s._:/#*-]+)"_s), system(uR"(\d+$)"_s);
    QString name = QString::fromUtf8(QByteArrayView(title)).toLower();
    name = name.remove(units).replace(marks, u" "_s).trimmed();
    if (const auto known = Words().find(name); known != Words().end()) return *known;
    QStringList words = name.split(u' ');
    words.replaceInStrings(system, QString()).removeIf([](const QString& word) {
        return Words().value(word) == kMore;
    });
    return Words().value(words.join(u' '), kUnknownTitle);
}

// "Nr" and "pkt", "Point" and "ID"
bool IsOneTitle(char first, char second) {
    const auto isNumber = [](char kind) { return kind == 'N' || kind == kAnyNumber; };
    return second == kMore || (isNumber(first) && isNumber(second));
}

void JoinWords(std::string& columns) {
    for (std::size_t i = 1; i < columns.size();) {
        if (!IsOneTitle(columns[i - 1], columns[i])) {
            ++i;
            continue;
        }
        if (columns[i] != kMore) columns[i - 1] = 'N';
        columns.erase(i, 1);
    }
}

// The best of several columns that could be the same stays, the others are passed over.
void KeepOne(std::string& columns, char meaning, std::string_view worse) {
    for (const char kind : std::string(1, meaning).append(worse)) {
        const std::size_t at = columns.find(kind);
        if (at == columns.npos) continue;
        for (char& column : columns)
            if (column == meaning || worse.contains(column)) column = kPassed;
        columns[at] = meaning;
        return;
    }
}

}  // namespace

std::string ColumnsByTitles(const std::vector<std::string_view>& titles, bool partedByBlanks) {
    std::string columns;
    for (const std::string_view title : titles) columns += MeaningOf(title);
    if (partedByBlanks) JoinWords(columns);
    std::ranges::replace(columns, kMore, kPassed);
    const bool isNorth = columns.contains('Y') && !columns.contains('X');
    std::ranges::replace(columns, kNorthOrNumber, isNorth ? 'X' : kAnyNumber);
    const char number[] = {kAnyNumber, kOrdinal};
    KeepOne(columns, 'N', {number, 2});
    KeepOne(columns, 'X', {&kLatitude, 1});
    KeepOne(columns, 'Y', {&kLongitude, 1});
    for (const char one : {'H', 'K'}) KeepOne(columns, one, {});
    const bool placed = columns.contains('X') && columns.contains('Y');
    return placed || (columns.contains('N') && columns.contains('H')) ? columns : std::string();
}

}  // namespace platform
