#include "PLATFORM/text/PointTitles.h"

#include <QHash>
#include <QRegularExpression>
#include <algorithm>

using namespace Qt::StringLiterals;
using std::string_view;

namespace platform {
namespace {

// Besides the letters of columns, and until all titles are known:
constexpr char kOrdinal = '1', kIdentifier = '3', kAnyNumber = '2', kNorthOrNumber = 'n', kLatitude = 'b',
               kLongitude = 'l';
constexpr char kMore = '+';         // only says more of the title before it
constexpr char kCoordinates = 'w';  // the same, or stands above those of X and Y
constexpr char kPassed = 'P';
constexpr char kDesignHeight = 'd';  // or the measured one beside it
// In small letters, these have other words behind them.
constexpr string_view kVague = "XYK";

// As MeaningOf() compares them: in small letters, with a blank for every other mark.
constexpr std::pair<char, const char*> kTitles[] = {
    {kOrdinal, "lp|l p|fid|objectid|ogc fid|gid"},
    {kIdentifier, "id"},
    {kAnyNumber, "nr|numer|no|number"},
    {'N', "nr pkt|nr pktu|nr punktu|numer pkt|numer punktu|id punktu|idpunktu|identyfikator"},
    {'N', "pkt|punkt|pikieta|reper|nazwa|nazwa punktu|oznaczenie|oznaczenie punktu"},
    {'N', "p|pt|pt id|pnt|point|point id|pointid|point no|point number|point name|pointname|name"},
    {kNorthOrNumber, "n"},
    {'X', "x|north|northing|północ|polnoc|północna|polnocna|hochwert"},
    {'Y', "y|e|east|easting|wschód|wschod|wschodnia|rechtswert"},
    {'X', "point y|ycoord"},  // of map programs, whose X runs east
    {'Y', "point x|xcoord"},
    {kLatitude, "b|fi|lat|latitude|szerokość|szerokosc"},
    {kLongitude, "l|lon|long|lng|longitude|długość|dlugosc"},
    {'H', "h|hn|hnorm|hort|hkr|hkron|hevrf|kota|wys|wysokość|wysokosc|rz|rzędna|rzedna"},
    {'H', "z|hgt|height|höhe|hoehe|alt|altitude|el|ele|elv|elev|elevation|point z|zcoord"},
    {kDesignHeight, "h proj|hproj|h projektowana|wys proj|rz proj|rzędna proj|rzędna projektowana|h niwelety"},
    {kDesignHeight, "h pom|hpom|h pomierzona"},
    {'K', "k|kod|kod punktu|opis|uwagi|code|point code|feature code|desc|d|descr|description|symbol|bemerkung"},
    {kPassed, "data|data pomiaru|date|time|czas|godzina"},
    // of any title
    {kCoordinates, "wsp|współrz|współrzędna|wspolrzedna|współrzędne|wspolrzedne|coord|coordinate|coordinates"},
    {kMore, "|m|grid|ground|układ|uklad|pl"},
    // of a number
    {kMore, "pktu|punktu|gr|gran|graniczny|granicznego|pikiety|reperu|repera"},
    // of a height
    {kMore, "npm|n p m|nad|poziomem|morza|teren|terenu|góra|góry|norm|normalna|ortho|orthometric|ortometryczna"},
    {kMore, "evrf|nh|kr|kron|kronsztad|kronsztadt|amsterdam"},
};

const QHash<QString, char>& Words() {
    static const QHash<QString, char> words = [] {
        QHash<QString, char> all;
        for (const auto& [kind, titles] : kTitles)
            for (const QString& title : QString::fromUtf8(titles).split(u'|')) all.insert(title, kind);
        return all;
    }();
    return words;
}

// "X (Easting)", "N (X)": whatever a program calls the axes, the quarter of the sky is meant.
std::optional<char> AxisByQuarter(const QString& title) {
    static const auto word = [](const char* words) {
        return QRegularExpression(u"\\b(%1)\\b"_s.arg(QString::fromUtf8(words)),
                                  QRegularExpression::UseUnicodePropertiesOption);
    };
    static const QRegularExpression axis = word("x|y"), north = word("n|north|northing|północ|polnoc"),
                                    east = word("e|east|easting|wschód|wschod");
    if (!title.contains(axis)) return {};
    return title.contains(north) ? std::optional('X') : title.contains(east) ? std::optional('Y') : std::nullopt;
}

// "Wsp. X [m]", "X_2000" and "x" are the same title.
char MeaningOf(string_view title) {
    static const QRegularExpression units(uR"(\[.*?\]|\(.*?\))"_s), marks(uR"([\s._:/#*;%-]+)"_s), system(uR"(\d+$)"_s);
    static const QRegularExpression joined(uR"((?<=\p{Ll}{2})(?=\p{Lu}))"_s);  // "OrthoHeight", but not "mX"
    QString name = QString::fromUtf8(QByteArrayView(title)).replace(joined, u" "_s).toLower();
    if (const auto axis = AxisByQuarter(name)) return *axis;
    name = name.remove(units).replace(marks, u" "_s).replace(u" n p m"_s, u" npm"_s).trimmed();
    if (const auto known = Words().find(name); known != Words().end()) return *known;
    QStringList words = name.split(u' ');
    words.replaceInStrings(system, QString()).removeIf([](const QString& word) {
        return Words().value(word) == kMore || Words().value(word) == kCoordinates;
    });
    if (const auto known = Words().find(words.join(u' ')); known != Words().end()) return *known;
    const char first = Words().value(words.front(), kUnknownTitle);
    const bool saysTheSame = std::ranges::all_of(words, [&](const QString& w) { return Words().value(w) == first; });
    if (saysTheSame) return first;                                        // "Wysokość H"
    if (first == 'H' || name.startsWith(u'h')) return kSomeHeight;        // "H projektowana", "Hproj"
    return kVague.contains(first) ? std::tolower(first) : kUnknownTitle;  // "X lokalne", "Kod obiektu"
}

// The best of several columns that could be the same stays, the others are passed over.
void KeepOne(std::string& columns, char meaning, string_view worse) {
    const std::string kinds = meaning + std::string(worse);
    for (const char kind : kinds) {
        const std::size_t at = columns.find(kind);
        if (at == columns.npos) continue;
        for (char& column : columns)
            if (column == meaning || worse.contains(column)) column = kPassed;
        columns[at] = meaning;
        return;
    }
}

// "X lokalne" and "Kod obiektu" are what they begin with, unless another title says the same.
void AcceptVague(std::string& columns) {
    for (const char kind : kVague) {
        const char vague = char(std::tolower(kind));
        const bool isOnly = !columns.contains(kind) && std::ranges::count(columns, vague) == 1;
        std::ranges::replace(columns, vague, isOnly ? kind : kUnknownTitle);
    }
    const bool isOnlyHeight =
        !columns.contains('H') && !columns.contains(kSomeHeight) && std::ranges::count(columns, kDesignHeight) == 1;
    std::ranges::replace(columns, kDesignHeight, isOnlyHeight ? 'H' : kSomeHeight);
}

// "B L H N E Z": the first height is that over the ellipsoid.
void PassHeightsOfDegrees(std::string& columns) {
    if (!columns.contains('Y')) return;
    for (std::size_t i = 1; i < columns.size() && std::ranges::count(columns, 'H') > 1; ++i)
        if (columns[i] == 'H' && (columns[i - 1] == kLatitude || columns[i - 1] == kLongitude)) columns[i] = kPassed;
}

// "Nr X Y H Nazwa" ends with a description. Where no title speaks of a number, the first unknown one before the
// coordinates does ("Hektometr", too), or the place that has none.
void FindNumber(std::string& columns) {
    const std::size_t position = columns.find_first_of("XY"), name = columns.find('N');
    if (position == columns.npos) return;
    if (name != columns.npos && name > position && columns.find(kAnyNumber) < position)
        columns[name] = columns.contains('K') ? kPassed : 'K';
    if (columns.contains('N') || columns.contains(kAnyNumber) || columns.contains(kIdentifier)) return;
    for (const char kind : {kUnknownTitle, kOrdinal, kMore, kSomeHeight})
        if (const std::size_t at = columns.find(kind); at < position) {
            columns[at] = 'N';
            return;
        }
}

}  // namespace

void JoinTitles(std::vector<string_view>& words) {
    const auto gapBefore = [&](std::size_t i) { return words[i].data() - (words[i - 1].data() + words[i - 1].size()); };
    bool isWide = false;
    for (std::size_t i = 1; i < words.size(); ++i) isWide |= gapBefore(i) > 1;
    for (std::size_t i = 1; i < words.size();) {
        const string_view joined(words[i - 1].data(), words[i].data() + words[i].size());
        const bool isKnown = !string_view("?hxyk").contains(MeaningOf(joined));
        if (isWide ? gapBefore(i) == 1 && (isKnown || MeaningOf(words[i]) == kUnknownTitle) : isKnown) {
            words[i - 1] = joined;
            words.erase(words.begin() + i);
        } else {
            ++i;
        }
    }
}

std::string ColumnsByTitles(const std::vector<string_view>& titles) {
    std::string columns;
    for (const string_view title : titles) columns += MeaningOf(title);
    const bool mentionsCoordinates = columns.contains(kCoordinates);
    std::ranges::replace(columns, kCoordinates, kMore);
    AcceptVague(columns);
    const bool isNorth = columns.contains('Y') && !columns.contains('X');
    std::ranges::replace(columns, kNorthOrNumber, isNorth ? 'X' : kAnyNumber);
    PassHeightsOfDegrees(columns);
    FindNumber(columns);
    std::ranges::replace(columns, kMore, kPassed);
    const char number[] = {kAnyNumber, kIdentifier, kOrdinal};
    KeepOne(columns, 'N', {number, 3});
    KeepOne(columns, 'X', {&kLatitude, 1});
    KeepOne(columns, 'Y', {&kLongitude, 1});
    KeepOne(columns, 'K', {});
    if (columns.contains('H')) std::ranges::replace(columns, kSomeHeight, kUnknownTitle);
    const bool placed = columns.contains('X') && columns.contains('Y');
    // In the next row of titles, or under some that nobody here knows.
    const bool mayHoldCoordinates = mentionsCoordinates || columns.contains("??");
    const bool hasBenchmarks = columns.contains('N') && columns.contains('H') && !mayHoldCoordinates;
    return placed || hasBenchmarks ? columns : std::string();
}

}  // namespace platform
