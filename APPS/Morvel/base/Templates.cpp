// How the workspace draws an object from its template.
#include <QScopedValueRollback>
#include <QtMath>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Shapes.h"
#include "COMMON/CAD/bridge/ActiveProperties.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/CommandHelpers.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/Interactive.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/bridge/TextSettings.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/Polylines.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/objects/SlopeEnds.h"
#include "COMMON/CAD/templates/EntityTemplates.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel {
namespace {

// The vertices between which a slope's outline runs along its crest, as attributes. Empty when the user shows none.
QString AskForCrest(const ICadModelPolylineEntity& outline) {
    const Vertices vertices = outline.Coordinates();
    QStringList ends;
    for (const QString& end : {u"początek"_s, u"koniec"_s}) {
        const auto click = PickPoint(u"Wskaż %1 góry skarpy (w kierunku kreślenia obrysu):"_s.arg(end));
        if (!click) return {};
        const TCadPoint3D vertex =
            std::ranges::min(vertices, {}, [&](const TCadPoint3D& p) { return p.DistanceHorizontal(*click); });
        ends += misc::FloatToStrInv(vertex.Y) + u' ' + misc::FloatToStrInv(vertex.X);
    }
    return ends[0] == ends[1] ? QString() : u"poczatekGorySkarpy=%1;koniecGorySkarpy=%2"_s.arg(ends[0], ends[1]);
}

bool NeedsCrest(const TCadObjTemplate& t, const QString& attributes) {
    return t.UserCommandAfter.startsWith(u"$SKARPA") && t.GML_Childs.contains(u"poczatekGorySkarpy") &&
           !attributes.contains(u"poczatekGorySkarpy");
}

QString AttributesOfPlaced(const TCadObjTemplate& t, const Ref<ICadModelEntity>& element) {
    QString given = element->Get_XDataString();
    const auto outline = As<ICadModelPolylineEntity>(element);
    if (outline && IsClosedShape(*element) && NeedsCrest(t, given)) misc::AppendXDataItem(given, AskForCrest(*outline));
    QString attributes = Morvel().AttributesOfNew(t, element, given);
    // Its class may have areas too, and a line that ends where it began would pass for one.
    if (t.GeometryType == u"Linear" && !t.GML_Target.isEmpty() && IsClosedShape(*element))
        misc::AppendXDataItem(attributes, gml::kKindKey.toString() + u'=' + t.GML_Target);
    return attributes;
}

void SetTextProperties(const TTextProperties& text) {
    if (!text.FontName.isEmpty()) CadSetTextStyle(text.FontName);
    CadSetTextSize(text.EffectiveTextHeight(), text.EffectiveTextHeight(),
                   text.HasObliqueAngle ? text.ObliqueAngle : -1);
    CadSetTextJustification(text.Alignment);
    CadSetTextUnderline(text.Underline);
}

// Along which of its lines the user draws it, if the template is one of a multiline.
std::optional<int> MultilineJustification(const TCadObjTemplate& t) {
    constexpr int kTop = 0, kZeroLine = 1;
    const auto is = [&](QStringView marker) { return t.UserCommand.compare(marker, Qt::CaseInsensitive) == 0; };
    return is(u"$CADMLINET") ? std::optional(kTop) : is(u"$CADMLINE") ? std::optional(kZeroLine) : std::nullopt;
}

int TextModeOf(const TCadObjTemplate& t) {
    constexpr int kTurnedText = 2;
    if (t.PlacementMode == kTurnedText) return kTextRotated;
    return t.PlacementMode >= kTextBelow && t.PlacementMode <= kTextOnElement ? int(t.PlacementMode)
                                                                              : int(kTextAtPoint);
}

const struct {
    QStringView kind;
    void (*start)(const ByUser&);
} kHostTools[] = {{u"Shape", [](const ByUser& how) { CadStartShapeCommand(how); }},
                  {u"Spline", [](const ByUser& how) { CadStartCurveCommand(how); }},
                  {u"Circle", [](const ByUser& how) { CadStartCircleCommand(how); }},
                  {u"Point", [](const ByUser& how) { CadStartPointCommand(how); }},
                  {u"Arc", [](const ByUser& how) { CadStartArcCommand(how); }},
                  {u"Rectangle", [](const ByUser& how) { CadStartRectangleCommand(kRectangleAlongAxes, how); }},
                  {u"Rectanglep", [](const ByUser& how) { CadStartRectangleCommand(kRectangleRotated, how); }}};

// Hosts number their elements in the order in which they are made. 0 for none.
qint64 NumberOf(const QString& handle) { return handle.toLongLong(nullptr, Bridge().IsAcadFamily() ? 16 : 10); }

// Starts the host's tool. The new element is the bridge's last one, if the bridge waits for it.
void StartPlacement(const TCadObjTemplate& t, ByUser how, const QString& proposedText) {
    constexpr int kTurnedSymbol = 1;
    const bool hostRepeats = t.PlaceMultiple && !how.isAwaited;
    const QString& kind = t.GeometryType;
    if (kind == u"Symbol") {
        Morvel().MrvLoadBlockDef(t.SymbolName);
        const double scale = Morvel().DefaultSymbolScale() * t.SymbolScale;
        CadStartCellCommand(t.SymbolName, t.PlacementMode == kTurnedSymbol, hostRepeats, scale,
                            qDegreesToRadians(Morvel().Config.SymbolAngle), how);
    } else if (kind == u"Text") {
        const QString& own = t.TextProperties.DefaultValue;
        const QString text = own.isEmpty() ? proposedText : own;
        // The text command of the AutoCAD family takes no ready text, and doesn't tell which element it has made.
        how.isDragged |= !text.isEmpty();
        how.isMasked = t.TextProperties.Mask;
        CadStartTextCommand(text, TextModeOf(t), hostRepeats, how);
    } else if (const auto justification = MultilineJustification(t); justification && Bridge().IsAcadFamily()) {
        CadStartMultilineCommand(*justification, t.CadProperties.Linetype, 1, how);
    } else {
        for (const auto& tool : kHostTools)
            if (tool.kind == kind) return tool.start(how);
        CadStartPolylineCommand(how);
    }
}

ByUser HowToDraw(const TCadObjTemplate& t) {
    ByUser how = Morvel().ByUser();
    const bool mayBeLeftOpen = t.GeometryType == u"Shape" && Bridge().UsesAutomation();
    how.isAwaited |= mayBeLeftOpen || !t.UserCommandAfter.isEmpty();
    return how;
}

struct ParsedCommand {
    const UserKeyword* keyword;
    UserCall call;
};
ParsedCommand Parse(const QString& command, const TCadObjTemplate& t) {
    const misc::FunctionCall call = misc::ParseFunctionCall(command.startsWith(u'$') ? command.mid(1) : command);
    return {UserCommands::Find(call.Name), {call.Args, t}};
}

// The line's segment nearest to the point, cut so that its middle is where the point falls on it.
TCadPoint3DArray StretchAround(Vertices line, const TCadPoint3D& point) {
    const PolylinePoint nearest = NearestPointOnPolyline(line, point);
    const TCadPoint3D &from = line[nearest.Index - 1], &to = line[nearest.Index];
    const TCadPoint3D &at = nearest.Point, half{to.X - from.X, to.Y - from.Y};
    return {{at.X - half.X, at.Y - half.Y}, {at.X + half.X, at.Y + half.Y}};
}

}  // namespace

void SetHostProperties(const TCadProperties& look) {
    constexpr int kOfLayer = -1;
    if (!look.Layer.isEmpty()) CadSetActiveLayer(look.Layer);
    CadSetColor(look.HasExplicitColor() ? look.Color : kOfLayer);
    Morvel().UseLineStyle(look.Linetype.isEmpty() ? QString::number(kOfLayer) : look.Linetype);
    CadSetLineWeight(look.HasExplicitLineweight() ? look.Lineweight : kOfLayer);
}

void Workspace::SetActiveTemplate(const Template& t, bool setHostProperties, bool updateWindow) {
    fActive = t;
    if (updateWindow) fWindow.ShowActiveTemplate();
    if (!setHostProperties) return;
    PrepareDrawing();
    const Connection connection;
    SetHostProperties(t.CadProperties);
    if (Bridge().IsUstn()) t.MicroStationClass == u'C' ? UstnSetClassConstruction() : UstnSetClassPrimary();
    if (Config.UseLinetypeScale) {
        CadSetObjectLinetypeScale(Config.LinetypeScale);
        if (Bridge().IsAcadFamily()) CadSetLinetypeScale(1);  // the host multiplies the two
    }
    if (HasTemplateTextHeight(t)) SetTextProperties(t.TextProperties);
}

void Workspace::ExecuteTemplate(const Template& chosen, int mode, const NewText& text) {
    const Template t = chosen;  // it may be the active one, which user commands change
    const HostCommand command(t.Description);
    cad::ByUser how = HowToDraw(t);
    how.attributes = text.attributes;
    SetActiveTemplate(t, true, true);
    const QString instead = MultilineJustification(t) ? QString() : t.UserCommand;
    if (mode == kRecognised) return ExecuteUserCommand(t.UserCommandAfter.isEmpty() ? instead : t.UserCommandAfter, t);
    if (!instead.isEmpty()) return ExecuteUserCommand(instead, t);
    for (;;) {
        command.Prompt(IsLinearTemplate(t) ? u"Wskaż kolejne punkty"_s : u"Wskaż położenie"_s);
        const qint64 newestBefore = NumberOf(CadGetLastElementHandle());
        StartPlacement(t, how, text.proposed);
        if (NumberOf(Bridge().LastElementHandle) <= newestBefore) {
            RequireHost();
            break;
        }
        CompleteNewElement(t, Bridge().LastElementHandle);
        if (!t.PlaceMultiple || !how.isAwaited) break;
        SetActiveTemplate(t, true, false);
    }
    if (Config.AttributeMode && !Bridge().HasObjects() && Bridge().CadType != kCadAcad)
        return command.Prompt(u"Przez to połączenie obiekty nie dostają atrybutów, więc nie trafią do pliku GML."_s);
    if (how.isAwaited) command.Prompt(u"Zakończono."_s);
}

QString Workspace::AttributesOfNew(const Template& t, const Ref<Entity>& element, QString given) const {
    if (element)
        for (const auto& [name, unit, area] : gml::AreaAttributesOf(element)) misc::AppendXDataValue(given, name, area);
    misc::AppendXDataItem(given, Config.DefaultAttributes);
    return TXdAttributes::GetDefaultStrForNewEntity(t, given);
}

void Workspace::CompleteNewElement(const Template& t, QString handle, const ICadModelEntitiesCollection* holes) {
    Ref<Entity> element = CadReadElementByHandle(handle);
    if (element && t.GeometryType == u"Shape" && !IsClosedShapeEx(*element, true)) {
        ClosingOffer::Make(handle);
        element = CadReadElementByHandle(handle);
    }
    if (!element) return RequireHost();
    if (const auto area = As<ICadModelPolylineEntity>(element); area && holes)
        for (const Ref<Entity>& hole : *holes) area->Interiors()->AddObject(hole->Copy());
    if (Config.AttributeMode && (t.GeometryType != u"Text" || !t.GML_Target.isEmpty())) {
        element->Set_XDataString(AttributesOfPlaced(t, element));
        RememberSlopeEnds(*element);
        if (!CadWriteElementXDataByHandle(handle, element->Get_XDataString()))
            throw std::runtime_error(kAttributesRefused);
        ShowElement(element);
    }
    if (!t.UserCommandAfter.isEmpty()) RunCommandAfter(t, element);
}

void Workspace::RunCommandAfter(const Template& t, const Ref<Entity>& element) {
    const Ref<ICadModelEntities> made = std::make_shared<CmEntities>(), nothing = std::make_shared<CmEntities>();
    EntitiesCache = nullptr;
    if (Config.SmartFills) EntitiesCacheUpdate();
    ExecuteUserCommand(t.UserCommandAfter, t, {EntitiesCache ? *EntitiesCache : *nothing, element, *made});
    if (made->IsEmpty()) return ExecuteUserCommand(t.UserCommandAfter, t);
    DrawInHost(made, made->Get_Handle().isEmpty() ? std::nullopt : HostBatch::Fill(made->Get_Handle()));
}

void Workspace::ExecuteUserCommand(const QString& command, const Template& t) {
    const HostCommand frame(t.Description);
    if (const auto [keyword, call] = Parse(command, t); keyword && keyword->Draw)
        keyword->Draw(call);
    else if (!command.isEmpty())
        CadSendCommand(Bridge().IsAcadFamily() ? command + u'\r' : command);
}

void Workspace::ExecuteUserCommand(const QString& command, const Template& t, const OnElement& gctOnElement) {
    if (const auto [keyword, call] = Parse(command, t); keyword && keyword->Complete)
        keyword->Complete(call, gctOnElement);
}

void Workspace::OpisPrzewoduWPunkcieLubWiele(bool& allowMultiple, const TCadPoint3D& point, Vertices line,
                                             const QString& label, const QString& attributes) {
    if (line.size() < 2 || label.isEmpty()) return;
    double spacing = 0;
    if (allowMultiple) {
        const auto typed =
            Prompts::The().Input(u"Opis przewodu"_s, u"Odstęp między opisami (0 - jeden opis):"_s, u"50"_s);
        if (!typed) return;
        spacing = std::max(0.0, misc::StrToFloatLoose(*typed));
        allowMultiple = spacing > 0;
    }
    if (allowMultiple) spacing = std::max(spacing, fActive.TextProperties.EffectiveTextHeight());
    const auto scratch = std::make_shared<CmEntities>();
    const auto path = allowMultiple ? scratch->Add3DPoly(line) : scratch->Add3DPoly(StretchAround(line, point));
    const Ref<ICadModelEntities> labels = std::make_shared<CmEntities>();
    PlaceLabelAlongCenterLine(*labels, *path, label, fActive.CadProperties, fActive.TextProperties, spacing);
    for (const Ref<Entity>& text : *labels) text->Set_XDataString(attributes);
    DrawInHost(labels);
}

}  // namespace morvel
