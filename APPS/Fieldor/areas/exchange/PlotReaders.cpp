#include "APPS/Fieldor/areas/exchange/PlotReaders.h"

#include <QHash>
#include <QRegularExpression>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/services/Formats.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using platform::ReadError;
using platform::TextReader;
using platform::XmlNode;

const QString kCut = u"plik urywa się w środku działki"_s;

ReadError NoNumber(const QString& text, int line) { return {u"Błędny format liczby [%1]"_s.arg(text), line}; }

std::optional<double> NumberIn(const QString& text) {
    return platform::ReadNumber(DelSpacesTabs(text), platform::DecimalMark::Either);
}

// Of the line just read. Its last number may have been cut short with the file.
bool LacksItsEnd(const TextReader& file, int line) { return file.LineNumber() == line; }

// Only the height may be missing.
std::expected<PointLine, ReadError> Corner(int line, const QString& nr, const QString& x, const QString& y,
                                           const QString& h = {}) {
    const auto X = NumberIn(x), Y = NumberIn(y);
    if (!X || !Y) return std::unexpected(NoNumber(X ? y : x, line));
    return PointLine{line, {StripSpaces(nr), *X, *Y, NumberIn(h).value_or(0)}, true};
}

}  // namespace

// --- SWDE

namespace {

// From its record line ("RP", "RO") to "X;".
struct SwdeObject {
    struct Record {
        int line;
        QStringList fields;
        QString operator[](int number) const { return fields.value(number - 1); }  // counted from 1
    };
    std::vector<Record> records;
    bool isClosed = false;

    const Record& Head() const { return records.front(); }
    QString Attribute(const QString& name) const {
        const auto found = std::ranges::find_if(records, [&](const Record& r) { return r[1] == u"D" && r[2] == name; });
        return found == records.end() ? QString() : (*found)[4];
    }
};

std::vector<SwdeObject> ReadSwdeObjects(TextReader& file) {
    std::vector<SwdeObject> objects;
    bool isInside = false;
    while (!file.AtEnd()) {
        const int line = file.LineNumber();
        const SwdeObject::Record record{line, DelSpacesTabs(file.ReadLine()).section(u';', 0, 0).split(u',')};
        const QString kind = record[1];
        if (kind.startsWith(u"RP") || kind.startsWith(u"RO")) objects.emplace_back(), isInside = true;
        if (!isInside) continue;
        objects.back().records.push_back(record);
        if (kind == u"X" || kind == u"XC") objects.back().isClosed = true, isInside = false;
    }
    return objects;
}

class SwdePlots {
public:
    PlotFile Read(const std::vector<SwdeObject>& objects) {
        for (const SwdeObject& object : objects)
            if (object.Head()[1].startsWith(u"RP")) AddPoint(object);
        PlotFile file;
        for (const SwdeObject& object : objects) {
            if (!object.Head()[1].startsWith(u"RO")) continue;
            if (object.isClosed && object.Attribute(u"G5IDD"_s).isEmpty()) continue;  // a precinct, a contour of soil
            const auto plot = PlotOf(object);
            if (!plot) {
                file.error = plot.error();
                break;
            }
            file.plots.push_back(*plot);
        }
        return file;
    }

private:
    // A damaged one is missed by the plots that name it.
    void AddPoint(const SwdeObject& object) {
        const auto at =
            std::ranges::find_if(object.records, [](const auto& r) { return r[1] == u"P" && r[2] == u"G"; });
        if (at == object.records.end()) return;
        auto point = Corner(at->line, AfterLastDot(object.Attribute(u"G5NRP"_s)), (*at)[3], (*at)[4], (*at)[5]);
        if (!point) return;
        for (const char* column : {"STB", "BPP", "ZRD", "RZG"})
            if (const QString value = object.Attribute(u"G5"_s + QLatin1String(column)); platform::ReadInt(value))
                point->others.emplace_back(column, value);
        if (!fById.contains(object.Head()[4])) fById[object.Head()[4]] = *point;
        if (!fByIdr.contains(object.Head()[5])) fByIdr[object.Head()[5]] = *point;
    }

    std::expected<FilePlot, ReadError> PlotOf(const SwdeObject& object) const {
        if (!object.isClosed) return std::unexpected(ReadError{kCut, object.records.back().line});
        FilePlot plot{AfterLastDot(object.Attribute(u"G5IDD"_s))};
        bool isOuter = true;
        for (const SwdeObject::Record& record : object.records) {
            if (record[1] == u"K") isOuter = record[2] != u"-" && plot.corners.empty();
            if (record[1] == u"GX" && !plot.corners.empty()) isOuter = false;
            plot.isPartial |= record[1] == u"OAD" || record[1] == u"OAM" || (record[1] == u"P" && !isOuter);
            if (record[1] != u"P" || !isOuter) continue;
            if (record[2] != u"G") {
                AddNamed(plot, record);
                continue;
            }
            const auto corner = Corner(record.line, {}, record[3], record[4], record[5]);
            if (!corner) return std::unexpected(corner.error());
            plot.corners.push_back(*corner);
        }
        return plot;
    }

    void AddNamed(FilePlot& plot, const SwdeObject::Record& record) const {
        const bool byId = record[2] == u"P";
        const QString identifier = record[byId ? 4 : 3];
        const auto& points = byId ? fById : fByIdr;
        const auto found = points.constFind(identifier);
        if (identifier.isEmpty() || found == points.constEnd()) {
            plot.lacks = identifier.isEmpty() ? u"?"_s : identifier;
            return;
        }
        QString& nr = plot.corners.emplace_back(*found).point.Nr;
        if (nr.isEmpty() && identifier.size() <= kKeySize) nr = identifier;
    }

    QHash<QString, PointLine> fById, fByIdr;
};

}  // namespace

PlotFile ReadSwdePlots(TextReader& file) { return SwdePlots().Read(ReadSwdeObjects(file)); }

// --- EWMAPA and EWA

std::expected<std::optional<PointLine>, ReadError> ParseEwmapaPointLine(const QString& line, int number) {
    const QStringList fields = line.simplified().split(u' ');
    if (fields.size() < 3) return std::nullopt;
    auto read = Corner(number, fields[0], fields[1], fields[2]);
    if (!read) return std::unexpected(read.error());
    const int type = fields.value(3).contains(u'.') ? 5 : 3;
    read->point.typ = platform::ReadInt(fields.value(type)).value_or(0);
    read->point.kod = fields.value(type + 1).toUpper() == u"T" ? u"T"_s : u"N"_s;
    if (const QString document = fields.value(type + 4); !document.isEmpty())
        read->others.emplace_back("Operat", document);
    return *read;
}

PointFile ReadEwmapaPoints(TextReader& file) {
    PointFile found;
    while (!file.AtEnd() && found.errors.empty()) {
        const int number = file.LineNumber();
        const QString line = file.ReadLine();
        // The records of a file of layers begin with three numbers too, which would pass for a point.
        if (line.trimmed() == u"mtTypExportu=2") return {.errors = {{u"to jest plik warstw, a nie punktów"_s, number}}};
        const auto point = ParseEwmapaPointLine(line, number);
        if (!point) found.errors.push_back(point.error());
        if (point && *point) found.points.push_back(**point);
    }
    return found;
}

static std::expected<FilePlot, ReadError> ReadEwmapaPlot(TextReader& file, const QString& name) {
    FilePlot plot{name};
    file.SkipLine();  // its centre
    const int countLine = file.LineNumber();
    const QString countText = file.ReadLine();
    const auto count = platform::ReadInt(countText);
    if (!count) return std::unexpected(NoNumber(countText, countLine));
    qsizetype usualFields = 0;
    for (int i = 0; i < *count; ++i) {
        const int number = file.LineNumber();
        if (file.AtEnd()) return std::unexpected(ReadError{kCut, number});
        const QString line = file.ReadLine();
        const qsizetype fields = line.simplified().count(u' ') + 1;
        if (LacksItsEnd(file, number) && fields <= 3 && fields < usualFields)
            return std::unexpected(ReadError{kCut, number});
        usualFields = fields;
        const auto corner = ParseEwmapaPointLine(line, number);
        if (!corner) return std::unexpected(corner.error());
        plot.corners.push_back(corner->value_or(PointLine{number, {DelSpacesTabs(line)}}));
        plot.corners.back().others.clear();
    }
    file.SkipLine();
    return plot;
}

PlotFile ReadEwmapaPlots(TextReader& file) {
    PlotFile found;
    for (QString name; !found.error && !(name = DelSpacesTabs(file.ReadLine())).isEmpty();)
        if (const auto plot = ReadEwmapaPlot(file, name))
            found.plots.push_back(*plot);
        else
            found.error = plot.error();
    return found;
}

std::optional<PlotFile> ReadEwaBoundaries(TextReader& file) {
    if (DelSpacesTabs(file.ReadLine()) != u"2") return {};
    PlotFile found{file.ReadLine()};
    std::optional<FilePlot> open;
    while (!file.AtEnd()) {
        const int number = file.LineNumber();
        const QString line = file.ReadLine(), bare = DelSpacesTabs(line);
        if (bare.isEmpty()) continue;
        if (!open)
            open = {line};
        else if (bare == u"0")
            found.plots.push_back(*std::exchange(open, {}));
        else
            open->corners.push_back({number, {line}});
    }
    if (open) found.error = {kCut, file.LineNumber()};
    return found;
}

// --- TANGO

static bool SkipTo(TextReader& file, QStringView section) {
    while (!file.AtEnd())
        if (file.ReadLine().contains(section)) return true;
    return false;
}

std::optional<PlotFile> ReadTangoPlots(TextReader& file) {
    constexpr int kMostLines = 600'000;  // beside those of corners
    constexpr int kStartsArc = 32;       // among the flags of a corner
    if (!SkipTo(file, u"[OPCJE]") || !SkipTo(file, u"[OBIEKTY]")) return {};
    PlotFile found;
    bool isInPlot = false;
    for (int lines = 0; !file.AtEnd() && !found.error;) {
        const int number = file.LineNumber();
        const QString line = file.ReadLine();
        const QStringList fields = line.split(u',');
        if (isInPlot && fields[0] == u"B") {
            auto corner = Corner(number, fields.value(1), fields.value(2), fields.value(3), fields.value(4));
            if (LacksItsEnd(file, number) && fields.size() <= 4) corner = std::unexpected(ReadError{kCut, number});
            found.plots.back().isPartial |= (fields.value(5).toInt() & kStartsArc) != 0;
            if (corner)
                found.plots.back().corners.push_back(*corner);
            else
                found.error = corner.error(), found.plots.pop_back();
            continue;
        }
        if (line.size() >= 5 && u"ACD"_s.contains(line[0])) isInPlot = false;
        if (!isInPlot && ++lines > kMostLines) found.error = {u"Błąd w linii: "_s + line};
        if (found.error || line.size() < 5 || fields[0] != u"A") continue;
        const long kind = std::lround(StrToFloatBlank(fields.value(2)));
        isInPlot = kind == 2 || kind == 3;
        if (isInPlot) found.plots.push_back({QString::number(found.plots.size() + 1)});
    }
    return found;
}

// --- GML

namespace {

using Names = std::initializer_list<QStringView>;

// Files choose their own prefixes.
bool IsNamed(const XmlNode& node, Names names) {
    return std::ranges::count(names, QStringView(node.name).mid(node.name.indexOf(u':') + 1)) > 0;
}

// In the order of the document; what lies inside one that was found isn't looked at.
void Collect(const XmlNode& node, Names names, std::vector<const XmlNode*>& found) {
    if (IsNamed(node, names)) return found.push_back(&node);
    for (const XmlNode& child : node.children) Collect(child, names, found);
}

std::vector<const XmlNode*> FindXmlNodes(const XmlNode& node, Names names) {
    std::vector<const XmlNode*> found;
    Collect(node, names, found);
    return found;
}

const XmlNode* FindXmlNode(const XmlNode& node, Names names) {
    const auto found = FindXmlNodes(node, names);
    return found.empty() ? nullptr : found.front();
}

// It may stand on a list of coordinates or on anything around it.
int DimensionOf(const XmlNode& node) {
    int dimension = node.Attribute(u"srsDimension") == u"3" ? 3 : 2;
    for (const XmlNode& child : node.children) dimension = std::max(dimension, DimensionOf(child));
    return dimension;
}

// Segments repeat the corner at which they join.
std::expected<std::vector<PointLine>, ReadError> GetGmlRingCoordinates(const XmlNode& ring, int dimension) {
    static const QRegularExpression separators(u"[\\s,]+"_s);
    std::vector<PointLine> corners;
    for (const XmlNode* list : FindXmlNodes(ring, {u"posList", u"pos", u"coordinates"})) {
        const QStringList values = list->text.split(separators, Qt::SkipEmptyParts);
        for (qsizetype i = 0; i < values.size(); i += dimension) {
            const auto corner = Corner(0, {}, values[i], values.value(i + 1));
            if (!corner) return std::unexpected(corner.error());
            const Punkt& at = corner->point;
            if (corners.empty() || corners.back().point.X != at.X || corners.back().point.Y != at.Y)
                corners.push_back(*corner);
        }
    }
    return corners;
}

std::expected<FilePlot, ReadError> GmlPlot(const XmlNode& parcel) {
    FilePlot plot;
    if (const XmlNode* identifier = FindXmlNode(parcel, {u"idDzialki"}))
        plot.nr = AfterLastDot(identifier->text.trimmed());
    if (const XmlNode* area = FindXmlNode(parcel, {u"powierzchniaEwidencyjna", u"poleEwidencyjne"})) {
        plot.area = NumberIn(area->text.trimmed());
        if (plot.area && area->Attribute(u"uom") == u"ha") *plot.area *= 10'000;
    }
    const XmlNode* geometry = FindXmlNode(parcel, {u"geometria"});
    if (!geometry) return plot;
    const auto outer = FindXmlNodes(*geometry, {u"exterior", u"outerBoundaryIs"});
    plot.isPartial =
        outer.size() > 1 || FindXmlNode(*geometry, {u"interior", u"innerBoundaryIs", u"Arc", u"ArcString", u"Circle"});
    const auto corners = GetGmlRingCoordinates(outer.empty() ? *geometry : *outer.front(), DimensionOf(*geometry));
    if (!corners) return std::unexpected(ReadError{u"Działka %1: %2"_s.arg(plot.nr, corners.error().what)});
    plot.corners = *corners;
    return plot;
}

}  // namespace

std::optional<PlotFile> ReadGmlPlots(const XmlNode& document) {
    const XmlNode* collection = FindXmlNode(document, {u"FeatureCollection"});
    if (!collection) return {};
    PlotFile found;
    for (const XmlNode* parcel : FindXmlNodes(*collection, {u"EGB_DzialkaEwidencyjna"})) {
        const auto plot = GmlPlot(*parcel);
        if (!plot) {
            found.error = plot.error();
            break;
        }
        found.plots.push_back(*plot);
    }
    return found;
}

}  // namespace fieldor
