#include "APPS/Morvel/exports/Tango.h"

#include <QSet>
#include <set>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/SystemOfDrawing.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/DrawingPoints.h"
#include "APPS/Morvel/exports/MapExport.h"
#include "APPS/Morvel/gml/Preparation.h"
#include "COMMON/CAD/geometry/Arcs.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/PointListTools.h"
#include "COMMON/CAD/tools/EntityIndex.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "COMMON/GisCommons/tables/GeoTableUtils.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/system/Stepping.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel {
namespace {

using namespace exports;

const QString kTitle = u"Eksport TANGO"_s;

QString Number(double value, int decimals = 2) { return misc::FloatToStrFixedInv(value, decimals); }

// Clockwise from north, in grads.
QString Azimuth(double rotation, int decimals, double base = 100) {
    const double rounded = misc::RoundToDigit(base - rotation * 200 / std::numbers::pi, -decimals);
    return Number(NormalizeAngle(rounded, 400), decimals);
}

int Justification(int alignment) {
    static const QHash<int, int> codes{{1, 8}, {13, 8}, {2, 9}, {14, 9}, {6, 1},
                                       {7, 2}, {8, 3},  {9, 4}, {10, 5}, {11, 6}};
    return codes.value(alignment, 7);
}

// As GEO-INFO calls the system in which the drawing lies; empty where it is none of these.
QString SystemNameOf(const ICadModelEntities& drawing) {
    static const QHash<int, QString> names{{2176, u"2000_15"_s}, {2177, u"2000_18"_s}, {2178, u"2000_21"_s},
                                           {2179, u"2000_24"_s}, {2180, u"1992"_s},    {3120, u"1965_1"_s},
                                           {2172, u"1965_2"_s},  {2173, u"1965_3"_s},  {2174, u"1965_4"_s}};
    TCadPoint3DArray places;
    for (const Ref<ICadModelEntity>& entity : drawing)
        if (const auto place = GetEntityReferencePoint(*entity)) places.push_back(*place);
    return names.value(SystemOfDrawing(places).EPSGcode);
}

QStringList AttributeLines(const QString& gmlChilds) {
    constexpr std::pair<const char*, const char*> kKeys[] = {
        {"rodzajSieci", "C,ROS="}, {"rodzajUrzadz", "C,RDZ="}, {"rodzajSlup", "C,RDZ="}, {"przebieg", "C,PRZ="}};
    QStringList lines;
    for (const auto& [key, start] : kKeys)
        if (const QString value = misc::GetXDataValue(gmlChilds, QString(key));
            !value.isEmpty() && !value.startsWith(u'$'))
            lines << start + misc::DictionaryShortValue(key, value);
    return lines;
}

// An object may have several outlines. A courtyard lies inside one of them.
QSet<const ICadModelEntity*> HolesIn(const ICadModelEntities& drawing) {
    QMultiHash<QString, Ref<ICadModelEntity>> rings;  // by the handle of their object
    for (const Ref<ICadModelEntity>& entity : drawing) {
        const QString attributes = entity->Get_XDataString();
        const bool isPart = attributes.startsWith(u"LINK=");
        if (IsClosedShape(*entity))
            rings.insert(isPart ? misc::GetXDataValue(attributes, u"LINK") : entity->Get_Handle(), entity);
    }
    QSet<const ICadModelEntity*> holes;
    for (const auto& [object, ring] : rings.asKeyValueRange()) {
        const auto isAround = [&](const auto& other) { return other != ring && gml::IsHoleOf(ring, other); };
        if (ring->Get_Handle() != object && std::ranges::any_of(rings.values(object), isAround)) holes << ring.get();
    }
    return holes;
}

class TangoWriter {
public:
    TangoWriter(const ICadModelEntities& entities, const TangoRules& rules, const TangoOptions& options)
        : fIndex(entities), fHoles(HolesIn(entities)), fRules(rules), fOptions(options) {
        Lines << u"[OPCJE]"_s << u"WersjaFormatu=1.00"_s << u"System=GEO-INFO V"_s << u"Skala=500"_s
              << u"Układ="_s + OneLine(options.CoordinateSystem) << QString() << u"[OBIEKTY]"_s;
    }

    void Point(const gis::TGeoPoint& point) {
        if (!point.IsPlaced()) return;
        Begin(TangoPointCode(point.code), kPointObject);
        Lines << u"B,,%1,%2,%3,"_s.arg(Number(point.X), Number(point.Y), point.HasZ() ? Number(point.H) : QString());
        Origin();
        Lines << NumberLine(point.name) << QString();
    }

    // False, and nothing is written, for an entity that is not the rule's.
    bool Object(const ICadModelEntity& entity, const TTNG_rule& rule) {
        if (SymbolNameOf(entity) != rule.Symbol) return false;
        if (const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity)) {
            Symbol(*symbol, rule);
            return true;
        }
        if (!IsLinearEntity(entity)) return false;
        const bool isArea = rule.IsShape && IsClosedShape(entity);
        const bool isHole = isArea && fHoles.contains(&entity);
        Begin(rule.Kod, isArea && !isHole ? kAreaObject : kLineObject);
        HoleCount += isHole;
        if (const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity))
            Line(*line);
        else if (const auto* arc = dynamic_cast<const ICadModelArcEntity*>(&entity))
            Curve(*arc);
        else
            Circle(dynamic_cast<const ICadModelCircleEntity&>(entity));
        Lines << rule.AttrMemo;
        Origin();
        Lines << QString();
        return true;
    }

    QStringList Lines;
    int HoleCount = 0;                    // written as lines: areas would be buildings of their own
    QSet<const ICadModelEntity*> Labels;  // that went out with their symbols

private:
    enum Kind { kPointObject = 1, kLineObject = 2, kAreaObject = 3 };
    enum Flag { kPlain = 1, kStartsArc = 33 };

    void Begin(const QString& code, Kind kind, const QString& angle = {}) {
        Lines << u"A,%1,%2,,%3,"_s.arg(OneLine(code).remove(u','), QString::number(kind), angle);
    }

    void Vertex(const TCadPoint3D& p, Flag flag = kPlain) {
        const bool hasHeight = p.Z != 0 && p.Z != gis::kEmptyCoordinate;
        Lines << u"B,,%1,%2,%3,%4"_s.arg(Number(p.Y), Number(p.X), hasHeight ? Number(p.Z) : QString(),
                                         QString::number(flag));
    }

    void Origin() {
        if (!fOptions.Notification.isEmpty()) Lines << u"C,KRG.n="_s + OneLine(fOptions.Notification);
        if (!fOptions.Method.isEmpty()) Lines << u"C,MPD.n="_s + OneLine(fOptions.Method);
    }

    QString NumberLine(const QString& number) const {
        return (fOptions.IsGeoInfo6 ? u"C,_number="_s : u"C,NRI="_s) + OneLine(number);
    }

    void Line(const ICadModelPolylineEntity& line) {
        const auto* polyarc = dynamic_cast<const ICadModelPolyarcEntity*>(&line);
        TPointList points = line.Coordinates();
        if (IsStraightPolyline(line)) {
            TPointListTools::RemoveNestDuplicates(points);
            polyarc = nullptr;
        }
        if (line.Get_Closed() && points.Count() > 1 && !points.IsClosed()) points.AddPoint(points.FirstPoint());
        for (int i = 0; i < points.Count(); ++i) {
            const double bulge = polyarc && i + 1 < points.Count() ? polyarc->GetBulge(i) : 0;
            Vertex(points[i], bulge != 0 ? kStartsArc : kPlain);
            if (bulge != 0) Vertex(BulgeArcMidPoint(points[i], points[i + 1], bulge));
        }
    }

    void Curve(const ICadModelArcEntity& arc) {
        const bool runsForwards = arc.Get_SweepAngle() > 0;
        Vertex(runsForwards ? arc.Get_StartPoint() : arc.Get_EndPoint(), kStartsArc);
        Vertex(arc.Get_MidPoint());
        Vertex(runsForwards ? arc.Get_EndPoint() : arc.Get_StartPoint());
    }

    void Circle(const ICadModelCircleEntity& circle) {
        const double r = circle.Get_Radius();
        const auto at = [&](double east, double north) { return circle.Get_InsertionPoint().AddXYZ(east, north, 0); };
        Vertex(at(-r, 0), kStartsArc);
        Vertex(at(0, r));
        Vertex(at(r, 0), kStartsArc);
        Vertex(at(0, -r));
        Vertex(at(-r, 0));
    }

    // The symbols of these codes are drawn lying, but for those of the instruction K-1.
    double AngleBase(const QString& code) const {
        const bool isLying = u";GUPELN;GUPELS;GUPELW;GUPELQ;GUPTST;GUPTST;GUPTLT;"_s.contains(code);
        return isLying && !Morvel().Config.Path.section(u'/', -1).contains(u"K1") ? 0 : 100;
    }

    void Symbol(const ICadModelSymbolEntity& symbol, const TTNG_rule& rule) {
        const double rotation = symbol.Get_Rotation();
        Begin(rule.Kod, kPointObject, rotation == 0 ? QString() : Azimuth(rotation, 7, AngleBase(rule.Kod)));
        TCadPoint3D at = symbol.Get_InsertionPoint();
        const auto surveyed = gis::FindNearestGeoPoint(Morvel().Tables, {at.Y, at.X}, kSamePointTolerance);
        if (surveyed && surveyed->HasZ()) at.Z = surveyed->H;
        Vertex(at);
        if (surveyed) Lines << u"C,Numer="_s + OneLine(surveyed->name) << NumberLine(surveyed->name);
        Lines << rule.AttrMemo;
        Origin();
        if (const auto label = LabelOf(symbol, fRules.LabelLayers.value(rule.Kod))) Label(*label, at.Z);
        Lines << QString();
    }

    Ref<ICadModelTextEntity> LabelOf(const ICadModelSymbolEntity& symbol, const QString& layer) const {
        if (layer.isEmpty()) return nullptr;
        if (const EntityIndex::Texts own = fIndex.FindLinkedTexts(symbol.Get_Handle()); !own.empty())
            return own.front();
        const auto free =
            fIndex.FindNearestFreeText(layer, symbol.Get_InsertionPoint().X, symbol.Get_InsertionPoint().Y, 0);
        if (free) free->Set_XDataString(u"LINK="_s + symbol.Get_Handle());  // so that no other symbol gets it
        return free;
    }

    void Label(const ICadModelTextEntity& text, double height) {
        Labels << &text;
        const QString content = text.Get_TextString();
        const bool showsHeight = height != 0 && std::abs(misc::StrToFloatLoose(content) - height) <= 0.01 + 1e-9;
        const TCadPoint3D at = text.Get_InsertionPoint();
        Lines << QStringList{u"D"_s,
                             showsHeight ? u"2.1"_s : u"1.3"_s,
                             Quoted(content),
                             Number(at.Y),
                             Number(at.X),
                             Azimuth(text.Get_Rotation(), 2),
                             QString::number(Justification(text.Get_Alignment())),
                             Number(text.Get_Height()),
                             u",,1"_s}
                     .join(u',');
    }

    const EntityIndex fIndex;
    const QSet<const ICadModelEntity*> fHoles;
    const TangoRules& fRules;
    const TangoOptions& fOptions;
};

void WritePoints(TangoWriter& writer, const Ref<ICadModelEntities>& entities, const QString& codeColumn) {
    std::vector<gis::TGeoPoint> points = gis::GetGeoPointList(Morvel().Tables);
    MergeCoordsListCodes(points, CollectPointsFromDrawing(entities, codeColumn, false, false));
    for (const gis::TGeoPoint& point : platform::Stepping(kTitle, points)) writer.Point(point);
}

void WriteObjects(TangoWriter& writer, Untaken& untaken, const TangoRules& rules, const HostCommand& command) {
    platform::Progress progress(kTitle, untaken.Count());
    qint64 shown = 0;
    for (const TTNG_rule& rule : rules.Objects)
        untaken.Offer(rule.Layer, [&](const ICadModelEntity& entity) {
            if (!writer.Object(entity, rule)) return false;
            progress.Step();
            if (const qint64 percent = 100 * progress.Done() / progress.Steps();
                std::exchange(shown, percent) != percent)
                command.Prompt(u"Zapis obiektów [wykonano "_s + QString::number(percent) + u"%]"_s);
            return true;
        });
    untaken.Offer({}, [&](const ICadModelEntity& entity) { return writer.Labels.contains(&entity); });
}

}  // namespace

TangoRules TangoRulesOf(const TCadObjTemplateBase& templates, bool isGeoInfo6) {
    TangoRules rules;
    std::set<std::tuple<QString, QString, bool>> known;
    for (const TCadObjTemplate& t : templates) {
        const QStringList fields = FieldsOfExtra(t.Extras, isGeoInfo6 ? kGeoInfo6Column : kGeoInfoVColumn);
        if (fields.isEmpty() || fields.size() > 2) continue;
        const bool isText = t.GeometryType == u"Text";
        const QString labelLayer = isText ? t.CadProperties.Layer : t.TextCadProperties.Layer;
        if (!labelLayer.isEmpty() && !rules.LabelLayers.contains(fields[0])) rules.LabelLayers[fields[0]] = labelLayer;
        if (isText) continue;

        const TTNG_rule rule{
            misc::UpperCasePolish(t.CadProperties.Layer),
            t.GeometryType == u"Symbol" ? misc::UpperCasePolish(t.SymbolName) : QString(),
            isGeoInfo6 ? AttributeLines(t.GML_Childs) : QStringList(), fields[0],
            t.GeometryType == u"Shape" || t.GeometryType == u"Rectangle" || t.GeometryType == u"Circle"};
        if (known.emplace(rule.Layer, rule.Symbol, rule.IsShape).second) rules.Objects.push_back(rule);
    }
    return rules;
}

QString TangoPointCode(QString code) {
    if (code.size() != 6 || !(code.startsWith(u"GU") || code.startsWith(u"GE"))) return u"GSPINN"_s;
    if (code[2] != u'L' && code[2] != u'S') return code;
    if (code[1] == u'E') return u"GEPINN"_s;
    return u"GUP"_s + code[3] + (code[2] == u'L' ? u"PZ"_s : u"PI"_s);
}

void TANGOExport(const QString& path, TangoOptions options) {
    const HostCommand command(kTitle, HostCommand::kPaletteStays);
    const platform::Progress whole(kTitle);
    command.Prompt(u"Analiza rysunku..."_s);
    const Ref<ICadModelEntities> entities = ReadMap();
    if (!entities) return;
    const QString system = SystemNameOf(*entities);
    if (!system.isEmpty() && system != options.CoordinateSystem &&
        Prompts::The().AskYesNo(u"Rysunek leży w układzie %1, a wybrano %2. Czy zapisać w pliku układ %1?"_s.arg(
            system, options.CoordinateSystem)))
        options.CoordinateSystem = system;
    command.Prompt(u"Tworzenie listy obsługiwanych obiektów..."_s);
    const TangoRules rules = TangoRulesOf(Morvel().Templates(), options.IsGeoInfo6);
    command.Prompt(u"Analiza topologii..."_s);
    TangoWriter writer(*entities, rules, options);
    const qsizetype linesOfHeader = writer.Lines.size();
    if (Morvel().Tables.Count() > 0) {
        command.Prompt(u"Zapis punktów..."_s);
        WritePoints(writer, entities, options.IsGeoInfo6 ? kGeoInfo6Column : kGeoInfoVColumn);
    }
    command.Prompt(u"Zapis obiektów..."_s);
    Untaken untaken(*entities);
    WriteObjects(writer, untaken, rules, command);
    if (writer.Lines.size() == linesOfHeader) return TellThatNothingWasTaken();
    WriteMapFile(path, writer.Lines);
    if (writer.HoleCount > 0)
        Prompts::The().Tell(
            u"Format TANGO nie zna otworów w powierzchniach. Ich granice zapisano jako linie: %1. "
            "Powierzchnie tych obiektów popraw w systemie docelowym."_s.arg(writer.HoleCount),
            Prompts::Icon::Warning);
    untaken.TellOfRest();
    command.Prompt(u"Zakończono."_s);
}

}  // namespace morvel
