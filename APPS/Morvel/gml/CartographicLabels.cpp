#include "APPS/Morvel/gml/CartographicLabels.h"

#include <cmath>

#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Items.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/codes/TextAlignment.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/TextEntity.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using misc::FindXDataValue;
using misc::GetXDataValue;
using misc::StrToFloatInv;

namespace morvel::gml {
namespace {

// Alignments go left, centre, right from these.
constexpr int kBase = 0, kTop = 6, kMiddle = 9, kBottom = 12, kCentred = kMiddle + 1;
constexpr double kDegree = std::numbers::pi / 180;

int LeaderSize(const Text& text) { return text->Get_Leader() ? text->Get_Leader()->CoordinatesCount() : 0; }
double YOf(const Text& text) { return text->Get_InsertionPoint().Y; }
void MoveToY(const Text& text, double y) { text->Set_InsertionPoint({text->Get_InsertionPoint().X, y}); }

Text CopyOf(const Text& text, const QString& string, int alignment) {
    const Text copy = As<cad::ICadModelTextEntity>(text->Copy());
    copy->Set_Leader(nullptr);
    copy->Set_TextString(string);
    copy->Set_Alignment(alignment);
    return copy;
}

EntityRef FindGeometryById(const EntityRef& karto, QStringView reference) {
    const auto id = FindItemInside(Inside(reference), u"id");
    const auto geometries = id ? GeometriesOf(karto) : std::vector<EntityRef>();
    for (const EntityRef& geometry : geometries)
        if (geometries.size() == 1 || geometry->Get_Handle() == UnescapeText(id->Value)) return geometry;
    return nullptr;
}

// In 2013 a leader is no geometry of GML, but a row of positions.
cad::TCadPoint3DArray PointsOfLeader(const EntityRef& karto, QStringView leader, bool isNorthFirst) {
    if (const EntityRef geometry = FindGeometryById(karto, leader)) return PointsOf(geometry);
    cad::TCadPoint3DArray points;
    for (const Item& place : ItemsOf(Inside(ValueOf(Inside(leader), u"KR_Odnosnik"))))
        if (const auto p = ReadNorthEast(ValueOf(Inside(place.Value), u"pos")))
            points.push_back(isNorthFirst ? *p : TCadPoint3D{p->Y, p->X});
    return points;
}

Ref<cad::ICadModelPolylineEntity> LeaderThrough(cad::TCadPoint3DArray points) {
    if (points.size() == 3 && cad::SameCadPoint3D(points[1], points[2])) points.pop_back();
    if (points.empty()) return nullptr;
    const auto leader = LineOf({}, false);
    leader->Coordinates().Assign(points);
    return leader;
}

void PlaceTwoParts(const Text& first, const Text& second, bool isCentred) {
    const auto leader = first->Get_Leader();
    const double height = first->Get_Height();
    if (isCentred && LeaderSize(first) == 3) {
        const TCadPoint3D middle = cad::MidPoint(leader->Get_Vertex(1), leader->Get_Vertex(2));
        for (const Text& text : {first, second})
            text->Set_InsertionPoint({middle.X, middle.Y - 0.1 * height, text->Get_InsertionPoint().Z});
    }
    if (!leader) return first->Set_Leader(LeaderThrough({first->Get_InsertionPoint()}));
    if (!first->Get_TextString().isEmpty() || first->Get_Rotation() != 0) return;
    MoveToY(first, YOf(first) + height / 2);
    MoveToY(second, YOf(first));
    if (const int size = LeaderSize(first); size == 2 || size == 3)
        for (const int i : {size - 2, size - 1}) leader->Coordinates().SetY(i, YOf(first) + 0.1 * height);
}

// How a top and a bottom height stand above each other. Lengths are heights of the text, above its place as read.
struct Stack {
    int FirstAlignment, SecondAlignment;
    double FirstRise, SecondRise;
    std::optional<double> LeaderRise;
};

Stack StackFor(int alignment) {
    if (alignment <= kBase + 2) return {alignment + kBottom, alignment, 1.2, 0, 1.1};
    if (alignment >= kBottom) return {alignment, alignment, 1.2, 0, 1.1};
    if (alignment == kTop) return {kBottom, kTop, 1, 1, 1.1};
    if (alignment == kTop + 1 || alignment == kTop + 2) return {alignment, alignment, 0, -1.2, -1.1};
    if (alignment == kMiddle || alignment == kMiddle + 2) return {alignment + 3, alignment - 3, 0, 0, 0.1};
    return {kBottom + 1, kTop + 1, 0, -0.2, std::nullopt};
}

QString AttributeWithValue(const QString& attributes, const QString& text) {
    const double number = platform::ReadNumber(text, platform::DecimalMark::Either).value_or(0);
    if (number <= 0 && text.size() < 2) return {};
    for (const Item& item : ItemsOf(attributes))
        if (item.Key != u"RULE" && item.Key != u"KOD" &&
            (item.Value == text || (number > 0 && platform::ReadNumber(item.Value) == number)))
            return item.Name().toString();
    return {};
}

// First as it is for the attribute shown.
QString PropertyOf(const misc::TGM_rule* rule, const QString& name, const QString& attribute) {
    if (!rule) return {};
    const auto special =
        attribute.isEmpty() ? std::nullopt : FindXDataValue(rule->EntityProps, QString(name + attribute));
    return special ? *special : GetXDataValue(rule->EntityProps, name);
}

double FirstAboveZero(const QString& setting, const QString& property, double otherwise) {
    for (const QString& text : {setting, property})
        if (const double value = StrToFloatInv(text); value > 0) return value;
    return otherwise;
}

}  // namespace

KartoLabels::KartoLabels(const TMapaZasCadModelProcessor& settings, cad::ICadModelEntities& target)
    : fSettings(settings), fYear(GmlEdition::The().Year), fType(settings.GmlType), fTarget(target), fBlocks(target) {}

std::vector<Text> KartoLabels::CreateKartoLabel(const Subject& subject, QStringView content) {
    Label first = FillLabelText(subject, content);
    if (ShowsHeights(subject, first)) return CreateHeightLabels(subject, first);
    Label second{fType == kGmlEwMapa ? nullptr : SplitLines(first.Entity), first.Settings};
    std::vector<Text> made;
    for (Label* label : {&first, &second})
        if (label->Entity && ApplyLabelRule(subject, *label)) made.push_back(label->Entity);
    return made;
}

// ------------------------------------------------------------------------------------------------- what the file says

KartoLabels::Label KartoLabels::FillLabelText(const Subject& subject, QStringView content) {
    const bool isAdv = fType == kGmlAdv;
    Label label{std::make_shared<cad::CmTextEntity>()};
    const Text& text = label.Entity;
    text->Set_Height(fSettings.DefaultTextHeight);
    text->Set_TextString(UnescapeText(ValueOf(content, isAdv ? u"schriftinhalt"_s : u"tekst"_s)));

    const QString positionKey = isAdv ? u"position"_s : fYear == 2021 ? u"geometria"_s : u"geometriaKarto"_s;
    EntityRef position = FindGeometryById(subject.Karto, ValueOf(content, positionKey));
    if (!position && fYear == 2021) position = subject.Karto;
    if (const auto point = position ? As<cad::ICadModelSymbolEntity>(PartsOf(position).at(0)) : nullptr) {
        fLastLabel = point->Get_InsertionPoint();
        label.Settings = SettingsOf(*point);
    }
    text->Set_InsertionPoint(fLastLabel);
    text->Set_Rotation(RotationOf(content, label.Settings));
    text->Set_Alignment(AlignmentOf(content, text->Get_Rotation()));

    const int named = cad::AlignmentFromText(GetXDataValue(label.Settings, u"just"));
    if (const auto east = FindXDataValue(label.Settings, u"y"); east && named != cad::kUnknownAlignment) {
        text->Set_InsertionPoint({StrToFloatInv(*east), StrToFloatInv(GetXDataValue(label.Settings, u"x"))});
        text->Set_Alignment(named);
    }
    text->Set_Leader(LeaderThrough(PointsOfLeader(subject.Karto, ValueOf(content, u"odnosnik"), fSettings.GM_GeoCS)));
    return label;
}

double KartoLabels::RotationOf(QStringView content, const QString& settings) const {
    if (fType == kGmlAdv) return StrToFloatInv(ValueOf(content, u"drehwinkel"));
    if (fYear == 2013) return -StrToFloatInv(GetXDataValue(settings, u"rot")) * kDegree;
    const auto angle = FindItem(content, u"katObrotu");
    if (!angle) return 0;
    const double value = StrToFloatInv(angle->Value);
    return fYear == 2021 ? value : cad::NormalizeAngle(fSettings.txtAngleBase - value, 360) * kDegree;
}

int KartoLabels::AlignmentOf(QStringView content, double rotation) const {
    if (fType == kGmlAdv) {
        const QStringView across = ValueOf(content, u"horizontaleAusrichtung"),
                          up = ValueOf(content, u"vertikaleAusrichtung");
        return (up == u"oben"    ? kTop
                : up == u"Mitte" ? kMiddle
                                 : kBase) +
               (across == u"linksbündig"    ? 0
                : across == u"rechtsbündig" ? 2
                                            : 1);
    }
    const int code = ValueOf(content, u"justyfikacja").toInt() - 1;
    if (code < 0 || code > 8) return fType == kGmlEwMapa && rotation == 0 ? kTop : kCentred;
    const int rows[] = {fType == kGmlEwMapa || fYear == 2021 ? kBase : kBottom, kMiddle, kTop};
    return rows[code / 3] + code % 3;
}

// The text of the second line, or null.
Text KartoLabels::SplitLines(const Text& first) const {
    QString all = first->Get_TextString();
    if (const qsizetype feed = all.indexOf(u'\n'); feed >= 0) {
        if (LeaderSize(first) >= 2) MoveToY(first, first->Get_Leader()->Get_Vertex(1).Y - 0.1);
        first->Set_TextString(all.left(feed));
        first->Set_Alignment(kBottom + 1);
        return CopyOf(first, all.mid(feed + 1).replace(u'\n', u' '), kTop + 1);
    }
    const qsizetype mark = all.indexOf(u"\\n");
    if (mark < 0) return nullptr;
    if (fType != kGmlOwn && fType != kGmlGeoInfo) return first->Set_TextString(all.replace(u"\\n"_s, u" "_s)), nullptr;
    const int column = first->Get_Alignment() == kMiddle ? 0 : first->Get_Alignment() == kMiddle + 2 ? 2 : 1;
    const Text second = CopyOf(first, all.mid(mark + 2), kTop + column);
    first->Set_TextString(all.left(mark));
    first->Set_Alignment(kBottom + column);
    PlaceTwoParts(first, second, column == 1);
    return second;
}

bool KartoLabels::ShowsHeights(const Subject& subject, const Label& label) const {
    return (fType == kGmlEwMapa || (fYear == 2021 && label.Entity->Get_TextString().isEmpty())) &&
           !GetXDataValue(subject.Object->Get_XDataString(), u"rzednaGory").isEmpty();
}

std::vector<Text> KartoLabels::CreateHeightLabels(const Subject& subject, Label first) {
    const QString attributes = subject.Object->Get_XDataString(), bottom = GetXDataValue(attributes, u"rzednaDolu");
    const Text& text = first.Entity;
    // Where the file has a label for each height, neither shows both.
    first.Attribute = subject.Number > 0 && !bottom.isEmpty() ? u"rzednaDolu"_s : u"rzednaGory"_s;
    text->Set_TextString(GetXDataValue(attributes, first.Attribute));
    const bool showsBoth = !bottom.isEmpty() && subject.Count == 1 && (fYear > 2013 || LeaderSize(text) >= 2);
    if (!showsBoth) return ApplyLabelRule(subject, first) ? std::vector{text} : std::vector<Text>();

    if (!text->Get_Leader()) text->Set_Leader(LineOf({}, false));
    const Stack stack = StackFor(text->Get_Alignment());
    text->Set_Rotation(0);
    text->Set_Alignment(stack.FirstAlignment);
    Label second{CopyOf(text, bottom, stack.SecondAlignment), first.Settings, u"rzednaDolu"_s};
    ApplyLabelRule(subject, first);

    const double y = YOf(text), height = text->Get_Height();
    MoveToY(text, y + stack.FirstRise * height);
    MoveToY(second.Entity, y + stack.SecondRise * height);
    if (stack.LeaderRise) {
        if (LeaderSize(text) < 2) return {text};
        for (const int i : {0, 1}) text->Get_Leader()->Coordinates().SetY(i, y + *stack.LeaderRise * height);
    }
    ApplyLabelRule(subject, second);
    return {text, second.Entity};
}

// ------------------------------------------------------------------------------------------------- what the rule says

// False when there is nothing to show.
bool KartoLabels::ApplyLabelRule(const Subject& subject, Label& label) {
    const auto& [karto, object, rule, number, count] = subject;
    const Text& text = label.Entity;
    if (rule) {
        QString& shown = label.Attribute;
        if (shown.isEmpty()) shown = GetXDataValue(label.Settings, u"ref");
        if (shown.isEmpty()) shown = AttributeWithValue(object->Get_XDataString(), text->Get_TextString());
        if (shown.isEmpty() && FindXDataValue(rule->EntityProps, u"AT"))
            shown = GetXDataValue(rule->EntityProps, u"AL");
        if (text->Get_TextString().isEmpty() && (fYear == 2021 || fType == kGmlUnknown || fType == kGmlEwMapa))
            text->Set_TextString(ValueToShow(subject, label));
    }
    if (text->Get_TextString().isEmpty() && fYear == 2021) return false;
    if (text->Get_TextString().isEmpty()) text->Set_TextString(u"-"_s);

    const auto property = [&](const QString& name) { return PropertyOf(subject.Rule, name, label.Attribute); };
    const auto setting = [&](QStringView name) {
        return subject.Rule ? GetXDataValue(label.Settings, name) : QString();
    };
    const QString layer = property(u"LA_"_s);
    text->Set_LayerName(layer.isEmpty() ? object->Get_LayerName() + u"_O"_s : layer);
    text->Set_Color(platform::ReadInt(property(u"CO_"_s)).value_or(object->Get_Color()));
    text->Set_Lineweight(cad::UstnWeightToLineweight(property(u"LW_"_s).toInt()));
    text->Set_Mask(StrToFloatInv(property(u"TM_"_s)) > 0);
    text->Set_Height(FirstAboveZero(setting(u"wys"), property(u"TH_"_s), fSettings.DefaultTextHeight));
    text->Set_ScaleFactor(FirstAboveZero(setting(u"prop"), property(u"TS_"_s), fSettings.DefaultTextScaleFactor));
    if (text->Get_Leader()) ShapeLeader(subject, label);
    if (label.Settings.isEmpty() && text->Get_Alignment() == kCentred) CorrectAlignment(subject, text);
    Attach(subject, label);
    return true;
}

QString KartoLabels::ValueToShow(const Subject& subject, Label& label) const {
    const QString attributes = subject.Object->Get_XDataString(), code = GetXDataValue(attributes, u"KOD");
    const auto value = [&](const QString& key) { return UnescapeText(GetXDataValue(attributes, key)); };
    const bool isPlanned = fYear == 2021 && code.startsWith(u'S') && value(u"status"_s) == u"p";
    if (const QString fixed = PropertyOf(subject.Rule, u"DT_"_s, label.Attribute); !fixed.isEmpty() && !isPlanned)
        return UnescapeText(fixed);

    if (value(label.Attribute).isEmpty()) {
        const bool hasTop = !value(u"rzednaGory"_s).isEmpty(), hasBottom = !value(u"rzednaDolu"_s).isEmpty();
        const int alignment = label.Entity->Get_Alignment();
        if (fYear == 2021 && !value(u"rzedna"_s).isEmpty())
            label.Attribute = u"rzedna"_s;
        else if (hasBottom && (!hasTop || (alignment >= kTop && alignment < kMiddle)))
            label.Attribute = u"rzednaDolu"_s;
        else if (hasTop)
            label.Attribute = u"rzednaGory"_s;
        label.IsBottomOnly = fYear == 2021 && label.Attribute == u"rzednaDolu" && !hasTop;
    }
    if (label.Attribute.isEmpty())
        return UnescapeText(fYear == 2021 ? cad::BuildObjectLabelText(attributes, subject.Rule->XML_ElementName,
                                                                      fBlocks, *subject.Object)
                                          : cad::GetObjectLabelText(attributes, subject.Rule->XML_ElementName));
    return LabelOfAttribute(attributes, label.Attribute);
}

// The file's leader begins at the place described; the model's ends there.
void KartoLabels::ShapeLeader(const Subject& subject, const Label& label) const {
    const Text& text = label.Entity;
    const auto leader = text->Get_Leader();
    const Entity& model = fYear == 2015 ? *subject.Object : *text;
    leader->Set_LayerName(model.Get_LayerName());
    leader->Set_Color(model.Get_Color());
    leader->Set_Lineweight(text->Get_Lineweight());
    leader->Set_Linetype(u"0"_s);

    const cad::TextBox box = text->GetTextBox();
    cad::TPointList& p = leader->Coordinates();
    const auto isNearerLeft = [&](int i) {
        return p[i].DistanceHorizontal(box.BottomLeft) < p[i].DistanceHorizontal(box.BottomRight);
    };
    if (p.Count() == 0 || (p.Count() == 1 && fYear == 2021)) {
        const int column = text->Get_Alignment() % 3;
        const bool fromLeft = p.Count() == 0 || (column == 1 || fType == kGmlGeoInfo ? isNearerLeft(0) : column == 0);
        const TCadPoint3D left = label.IsBottomOnly ? box.TopLeft : box.BottomLeft,
                          right = label.IsBottomOnly ? box.TopRight : box.BottomRight;
        p.AddPoint(fromLeft ? left : right);
        p.AddPoint(fromLeft ? right : left);
    } else if (p.Count() == 1 && fType == kGmlGeoInfo) {
        p.Set_Item(0, {box.BottomRight.X, p[0].Y + 0.12 * text->Get_Height(), p[0].Z});
        p.AddPoint(box.BottomLeft.X, p[0].Y);
    } else if (p.Count() == 2 && (fType == kGmlTurboEwid || fType == kGmlEwMapa) && p[0].Y != p[1].Y) {
        const TCadPoint3D far = isNearerLeft(1) ? box.BottomRight : box.BottomLeft;
        p.AddPoint(far.X, far.Y, p[1].Z);
        if (p[2].DistanceHorizontal(p[0]) < p[1].DistanceHorizontal(p[0])) p.Exchange(1, 2);
    } else if (p.Count() == 3 && fType == kGmlTurboEwid && text->Get_Rotation() == 0 &&
               text->Get_TextString().size() > 1) {
        p.SetX(2, p[2].X >= p[1].X ? box.BottomRight.X : box.BottomLeft.X);
    }
    p.Exchange(0, p.Count() - 1);
}

void KartoLabels::CorrectAlignment(const Subject& subject, const Text& text) const {
    const auto isAtText = [&](const TCadPoint3D& p) { return p.DistanceHorizontal(text->Get_InsertionPoint()) < 1e-4; };
    const auto leader = text->Get_Leader();
    const auto symbol = As<cad::ICadModelSymbolEntity>(subject.Object);
    if (LeaderSize(text) == 3 && isAtText(leader->Get_Vertex(1)))
        text->Set_Alignment(leader->Get_Vertex(2).X > leader->Get_Vertex(1).X ? kBottom + 2 : kBottom);
    else if (fYear == 2013 && !leader && symbol && isAtText(symbol->Get_InsertionPoint()))
        text->Set_Alignment(kBottom);
}

void KartoLabels::Attach(const Subject& subject, const Label& label) {
    const auto symbol = label.Attribute.isEmpty() ? nullptr : As<cad::ICadModelSymbolEntity>(subject.Object);
    if (!symbol) {
        label.Entity->Set_XDataString(u"LINK="_s + subject.Object->Get_Handle());
        return fTarget.AddObject(label.Entity);
    }
    const QString props = subject.Rule ? subject.Rule->EntityProps : QString();
    const QString tag = label.Attribute == GetXDataValue(props, u"AL")
                            ? GetXDataValue(props, u"AT")
                            : misc::DictionaryShortValue(u"MAIN"_s, label.Attribute);
    label.Entity->Set_XDataString(u"AT="_s + tag + u";AL="_s + label.Attribute);
    symbol->GetAttributes()->AddObject(label.Entity);
    if (fType == kGmlTurboEwid && label.Attribute == u"rzednaDolu")
        CorrectBottomHeight(*symbol->GetAttributes(), label.Entity);
}

void KartoLabels::CorrectBottomHeight(cad::ICadModelTextEntities& texts, const Text& bottom) {
    if (const Text last = As<cad::ICadModelTextEntity>(fTarget.Item(fTarget.Count() - 1));
        texts.Count() == 1 && last && last->Get_TextString() == u"-") {
        fTarget.Delete(fTarget.Count() - 1);
        texts.Insert(0, last);
    }
    const Text top = As<cad::ICadModelTextEntity>(texts.Item(0));
    if (texts.Count() != 2 || LeaderSize(top) < 2 || bottom->Get_Leader() || top->Get_Rotation() != 0 ||
        bottom->Get_Rotation() != 0 || (bottom->Get_Alignment() != kTop && bottom->Get_Alignment() != kTop + 2))
        return;
    const TCadPoint3D knee = top->Get_Leader()->Get_Vertex(1), place = top->Get_InsertionPoint();
    if (std::abs(knee.X - place.X) > 0.001 && std::abs(knee.Y - place.Y) > 0.001 &&
        knee.Y > YOf(bottom) + bottom->Get_Height() / 2)
        MoveToY(bottom, knee.Y - 0.15 * bottom->Get_Height());
}

}  // namespace morvel::gml
