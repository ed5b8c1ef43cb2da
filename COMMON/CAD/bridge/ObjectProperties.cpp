#include "COMMON/CAD/bridge/ObjectProperties.h"

#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Dialogues.h"
#include "COMMON/CAD/bridge/DrawingHelpers.h"
#include "COMMON/CAD/bridge/HostHelpers.h"
#include "COMMON/CAD/codes/Colors.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/system/HostWindows.h"

namespace cad {
using namespace drawing;
namespace {

std::optional<QString> TextOf(const HostValue& object, const char* property) {
    std::optional<QString> text;
    Try([&] { text = object[property].Text(); });
    return text;
}

double NumberOf(const HostValue& object, const char* property, double ifRefused) {
    return TryOr(ifRefused, [&] { return object[property].Number(); });
}

QString EntityNameByLisp(const HostValue& object) {
    QString name;
    Try([&] {
        CadRunLisp(Lisp("(setq nvtmpstr (cdr(assoc 0 (entget(handent {})))))\r", object["Handle"].Text()));
        platform::Clock::The().Wait(100);
        name = Bridge().CadDocument("GetLispVariable", "nvtmpstr").Text();
    });
    return name;
}

QString LayerByLisp(const HostValue& object) {
    QString layer;
    Try([&] {
        if (CadRunLisp(Lisp("(setq $USERSI1 (cdr(assoc 8 (entget(handent {})))))\r", object["Handle"].Text())) != 1)
            return;
        const HostValue value = CadGetSystemVariable("$USERSI1");
        if (!value.IsEmpty()) layer = value.Text();
    });
    return layer;
}

QString TypeOfName(const QString& entityName) {
    static constexpr std::pair<QStringView, QStringView> kTypes[] = {
        {u"SPLINE", u"Spline"}, {u"LINE", u"Line"},     {u"TEXT", u"Text"},       {u"BLOCK", u"Symbol"},
        {u"POINT", u"Point"},   {u"CIRCLE", u"Circle"}, {u"ELLIPSE", u"Ellipse"}, {u"ARC", u"Arc"}};
    for (const auto& [part, type] : kTypes)
        if (entityName.contains(part, Qt::CaseInsensitive)) return type.toString();
    return {};
}

QString TypeOfNumber(int entityType) {
    static const QHash<int, QString> kTypes = {{21, "Line"},  {22, "Line"},  {33, "Text"},
                                               {6, "Symbol"}, {24, "Point"}, {7, "Circle"}};
    return kTypes.value(entityType);
}

// Sets LastEntityName too.
QString ReadTypeName(const HostValue& object) {
    QString& name = ChangeBridge().LastEntityName;
    const std::optional<QString> entityName = TextOf(object, "EntityName");
    name = entityName ? *entityName : TextOf(object, "ObjectName").value_or(QString());
    if (!name.isEmpty() && name != u"UnknownType") return TypeOfName(name);
    if (const int type = int(NumberOf(object, "EntityType", 0)); type != 0 || name.isEmpty()) return TypeOfNumber(type);
    name = EntityNameByLisp(object);
    return TypeOfName(name);
}

QString ReadLinetype(const HostValue& object, const QString& styleName) {
    if (Bridge().LastEntityName.contains(u"MLINE", Qt::CaseInsensitive) && !styleName.isEmpty()) return styleName;
    const QString linetype = TextOf(object, "LineType").value_or("-1");
    if (!Bridge().Settings.UstnNumbering) return linetype;
    return linetype.toUpper() == u"CONTINUOUS" ? "0" : linetype.toUpper() == u"BYLAYER" ? "-1" : linetype;
}

bool SetOnActiveLayer(const char* property, const HostValue& value) {
    return ByObjects([&] { Bridge().CadDocument["ActiveLayer"].Put(property, value); });
}

// The others of the IntelliCAD family take hundredths of a millimetre.
bool TakesLineweightInMillimetres() {
    using platform::HostWindows;
    const TCadBridgeState& bridge = Bridge();
    return !Bridge().IsIcad() || bridge.CadVersion == kZwcad2007 || bridge.CadVersion == kZwcad2008 ||
           bridge.CadProductName == u"ZwCAD" ||
           HostWindows::The().FindByTitle("GStarICAD 2008", HostWindows::Title::StartsWith);
}

int AcadLayerLineWeight(int lineweight) {
    if (SetOnActiveLayer("LineWeight", lineweight)) return 1;
    QString value = CommandLine("{2}", lineweight / 100.0);
    if (!TakesLineweightInMillimetres()) value.remove(u'.');
    return CadSendCommand(AcadLayerCommand().Add("_LW\r{}\r\r\r", value));
}

int AcadLayerLinetype(const QString& style) {
    Linetype found;
    if (ByObjects([&] { found = AcadFindLinetype(style); }) &&
        SetOnActiveLayer("LineType", found.result == 1 ? style : u"CONTINUOUS"_qs))
        return found.result;
    // This version takes the quotes round a name with blanks for a part of it.
    static const QRegularExpression kPlainName("\\A\\w[\\w -]*\\z");
    if (Bridge().CadVersion == kBricscad17 && style.contains(kPlainName))
        return CadSendCommand(AcadLayerCommand().Add("_LT\r{line}\r\r\r", style));
    return CadSendCommand(AcadLayerCommand().Add("_LT\r{}\r\r\r", style));
}

int AcadLayerColor(int index) {
    bool isSet = false;
    ByObjects([&] {
        const HostValue layer = Bridge().CadDocument["ActiveLayer"];
        CadSetElementColor(layer, index);
        isSet = CadGetElementColor(layer) == index;
    });
    return isSet ? 1 : CadSendCommand(AcadLayerCommand().Add("_C\r{}\r\r\r", index));
}

int UstnLevelDisplay(const QString& names, int mode) {
    if (Bridge().CadType == kCadUstn7) {
        if (mode == kLayerToggle) return kNoSuchOperation;
        CadSendCommand(Keyins("set levels {} {};xy=0,0", mode == kLayerOn ? u"on"_qs : u"off"_qs, names));
        return 0;
    }
    return ByObjects([&] {
        const HostValue level = UstnFile()["Levels"]("Item", names), view = ustn::CurrentView();
        const bool on = mode == kLayerToggle ? !level("IsDisplayedInView", view).Int() : mode == kLayerOn;
        level.Put("IsDisplayedInView", view, on);
    });
}

int AcadLayerDisplay(const QString& name, int mode) {
    if (!Bridge().HasObjects()) return kNoSuchOperation;
    return Try([&] {
        const HostValue layer = Bridge().CadDocument["Layers"]("Item", name);
        layer.Put("LayerOn", mode == kLayerToggle ? !layer["LayerOn"].Int() : mode == kLayerOn);
    });
}

}  // namespace

ObjectProperties CadGetObjectProperties(const HostValue& Obj) {
    ObjectProperties read;
    read.TypeName = ReadTypeName(Obj);
    if (Try([&] { read.BlockName = Obj["Name"].Text(); })) read.TypeName = "Symbol";
    if (Try([&] { read.TextString = Obj["TextString"].Text(); })) read.TypeName = "Text";
    read.LineWeight = NumberOf(Obj, "LineWeight", -1);
    read.Color = CadGetElementColor(Obj);
    if (Bridge().Settings.UstnNumbering) {
        read.LineWeight = LineweightToUstnWeight(int(read.LineWeight));
        if (read.Color != -1) read.Color = AciToUstnColor(read.Color);
    }
    read.TextHeight = NumberOf(Obj, "Height", 0);
    if (read.TextHeight > 0) read.TextWidth = read.TextHeight * NumberOf(Obj, "ScaleFactor", 1);
    if (!Try([&] { read.Layer = Obj["Layer"].Text(); })) read.Layer = LayerByLisp(Obj);
    read.TextStyle = TextOf(Obj, "StyleName").value_or(QString());
    read.Linetype = ReadLinetype(Obj, read.TextStyle);
    return read;
}

void CadApplyActivePropsToObject(const HostValue& Obj) {
    const HostValue& document = Bridge().CadDocument;
    Try([&] { Obj.Put("Layer", document["ActiveLayer"]["Name"]); });
    Try([&] { Obj.Put("LineType", document["ActiveLinetype"]["Name"]); });
    Try([&] { Obj.Put("LineWeight", document("GetVariable", "CELWEIGHT")); });
    Try([&] {
        const QString color = document("GetVariable", "CECOLOR").Text();
        CadSetElementColor(Obj, color.toUpper() == u"BYLAYER" ? -1 : color.toInt());
    });
    if (TextOf(Obj, "TextString")) Try([&] { Obj.Put("StyleName", document["ActiveTextStyle"]["Name"]); });
}

int CadSetLayerLineWeight(int Weight) {
    return Take({.acad = [&] { return AcadLayerLineWeight(UstnWeightToLineweight(Weight)); }});
}

int CadSetLayerLinetype(const QString& Style) {
    return Take({.acad = [&] { return AcadLayerLinetype(AcadLinetypeName(Style)); }});
}

int CadSetLayerColor(int Index) {
    return Take({.acad = [&] { return AcadLayerColor(Index); }});
}

int CadSetLayerDisplay(const QString& Names, int Mode) {
    return Take(
        {.ustn = [&] { return UstnLevelDisplay(Names, Mode); }, .acad = [&] { return AcadLayerDisplay(Names, Mode); }});
}

}  // namespace cad
