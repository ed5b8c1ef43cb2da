#include "APPS/Morvel/gml/Presentations.h"

#include "APPS/Morvel/gml/GeometryWriter.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/codes/TextAlignment.h"
#include "COMMON/CAD/geometry/Directions.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using misc::FloatToStrFixedInv;
using misc::GetXDataValue;

namespace morvel::gml {
namespace {

constexpr int kCentred = 10;
// Of each alignment: from the bottom left, row by row; 0 for none.
constexpr int kJustifications[] = {1, 2, 3, 0, 0, 0, 7, 8, 9, 4, 5, 6, 1, 2, 3};

double Degrees(double radians) { return radians * 180 / std::numbers::pi; }
bool IsTurned(double rotation) { return int(rotation * 10000) != 0; }
QString GmlPosItem(const TCadPoint3D& point) { return u"gml:pos="_s + FormatGmlPos(point); }
QString Group(const QString& key, const QString& items) { return key + u"=("_s + items + u')'; }

double RotationOf(const Entity& entity) {
    const auto* symbol = dynamic_cast<const cad::ICadModelSymbolEntity*>(&entity);
    return symbol ? symbol->Get_Rotation() : 0;
}

void AppendKept(QString& s, QStringView asRead, QStringView name) {
    if (const auto item = FindItem(asRead, name)) Append(s, item->Text);
}

// The geometry of a cartographic object doesn't follow a symbol that is moved.
bool HasMoved(const Entity& entity) {
    const QString before = Fingerprint::In(entity.Get_XDataString()).Place;
    return !before.isEmpty() && before != Fingerprint::Of(entity, {}, 0, 0).Place;
}

// Two heights on one leader are one label "12/5" on the leader's shelf.
void JoinAsFraction(std::vector<Text>& labels) {
    if (labels[1]->Get_Leader() && !labels[0]->Get_Leader()) std::swap(labels[0], labels[1]);
    const auto leader = labels[0]->Get_Leader();
    if (!leader || leader->CoordinatesCount() < 2 || labels[1]->Get_Leader()) return;
    const bool isShelfLast = leader->CoordinatesCount() == 3 && leader->Get_Vertex(1).Y == leader->Get_Vertex(2).Y;
    labels[0]->Set_TextString(labels[0]->Get_TextString() + u'/' + labels[1]->Get_TextString());
    labels[0]->Set_Alignment(kCentred);
    labels[0]->Set_InsertionPoint(cad::MidPoint(leader->Get_Vertex(1), leader->Get_Vertex(isShelfLast ? 2 : 0)));
    labels.pop_back();
}

}  // namespace

PresentationWriter::PresentationWriter(Session& session, const Entities& entities, QString scaleDenominator)
    : fSession(session),
      fYear(session.Edition.Year),
      fEntities(entities),
      fIndex(entities),
      fScale(std::move(scaleDenominator)) {}

QString PresentationWriter::Of(const Feature& feature) const {
    const Entity& entity = *feature.Shape;
    const QString attributes = entity.Get_XDataString();
    const std::vector<Text> labels = LabelsOf(feature);
    for (const Text& label : labels) label->Set_Selected(true);  // as all that is written
    const Fingerprint read = Fingerprint::In(attributes),
                      now = Fingerprint::Of(entity, labels, GmlTextAngleBase, GmlSymbolAngleBase);
    const bool isAsRead = read == now || feature.Kind == u"GM_Unknown" || IsHistory(attributes);
    const QStringView presentations = Inside(ValueOf(attributes, kPresentationKey));
    if (isAsRead) return presentations.toString();
    if (presentations.isEmpty() || read.Labels != now.Labels) return Of(feature, labels);

    // Labels that nobody has touched stay as they were read, also those that the catalogue does not draw.
    QString s;
    for (const Item& presentation : ItemsOf(presentations)) {
        const QStringView asRead = Inside(presentation.Value);
        const QString labelsAsRead = WithoutItems(asRead, [](const Item& item) { return item.Name() != u"etykieta"; });
        const QString content = u'(' + BuildCartographicObject(feature, labelsAsRead, asRead) + u')';
        Append(s, IsOfOtherScale(asRead) ? presentation.Text.toString() : presentation.With(content));
    }
    return s;
}

QString PresentationWriter::Of(const Feature& feature, std::vector<Text> labels) const {
    const QString attributes = feature.Shape->Get_XDataString();
    QString s;
    Item kept;
    for (const Item& presentation : ItemsOf(Inside(ValueOf(attributes, kPresentationKey)))) {
        if (IsOfOtherScale(Inside(presentation.Value)))
            Append(s, presentation.Text);
        else if (kept.Key.isEmpty())
            kept = presentation;
    }
    const bool isNeeded = fYear == 2015 ? !feature.Structure.contains(u"idOpisu=")
                                        : fYear == 2021 && IsTurned(RotationOf(*feature.Shape));
    if (labels.empty() && !isNeeded && !FindItem(Inside(kept.Value), u"geometria")) return s;

    const bool hasOwnClass = feature.Prefix == u"egb" || feature.Prefix == u"ges";
    const QString key = (fYear < 2021  ? u"bt"_s
                         : hasOwnClass ? feature.Prefix
                                       : u"ot"_s) +
                        u':' + fSession.Edition.Presentation.toString();
    const QStringView asRead = kept.Key == key ? Inside(kept.Value) : QStringView();
    const QString content =
        u'(' + BuildCartographicObject(feature, BuildEntityLabels(feature, std::move(labels), asRead), asRead) + u')';
    Append(s, ItemText(key, content, kept.Key.isEmpty() ? QStringView(u"gml:id=\"\"") : kept.Qualifier));
    return s;
}

void PresentationWriter::Write(const Feature& feature, QStringView presentations) {
    for (const Item& presentation : ItemsOf(presentations)) WriteMember(feature, presentation);
}

bool PresentationWriter::AreAsIn(const Entity& source, QStringView presentations) const {
    constexpr double kSame = 0.0101;  // a register may round to centimetres
    const QString attributes = source.Get_XDataString();
    return std::ranges::equal(PlacesAndAnglesIn(presentations),
                              PlacesAndAnglesIn(Inside(ValueOf(attributes, kPresentationKey))),
                              [](double one, double two) { return std::abs(one - two) < kSame; });
}

// Sorted, for a host gives the labels in any order.
std::vector<double> PresentationWriter::PlacesAndAnglesIn(QStringView presentations) const {
    const double circle = fYear == 2021 ? 2 * std::numbers::pi : 360;
    std::vector<double> numbers;
    const auto read = [&](const Item& item) {
        cad::TCadPoint3DArray points;
        if (const auto geometry = ReadGeometryText(item.Value)) points = PointsOf(geometry->Shape);
        if (const auto place = item.Key == u"gml:pos" ? ReadNorthEast(item.Value) : std::nullopt) points = {*place};
        for (const TCadPoint3D& point : points) numbers.insert(numbers.end(), {point.X, point.Y});
        const double angle =
            item.Name() == u"katObrotu" ? misc::StrToFloatInv(item.Value) / circle * 2 * std::numbers::pi : 0;
        if (IsTurned(std::sin(angle / 2))) numbers.insert(numbers.end(), {std::cos(angle), std::sin(angle)});
        return std::optional<QString>();
    };
    for (const Item& presentation : ItemsOf(presentations))
        if (!IsOfOtherScale(Inside(presentation.Value))) WithLeaves(presentation.Text, read);
    std::ranges::sort(numbers);
    return numbers;
}

// What was read for another scale was not drawn, and stays as it is.
bool PresentationWriter::IsOfOtherScale(QStringView asRead) const {
    const QStringView scale = ValueOf(asRead, u"mianownikSkali");
    return !scale.isEmpty() && scale != fScale;
}

std::vector<Text> PresentationWriter::LabelsOf(const Feature& feature) const {
    const QString layer = feature.Rule ? GetXDataValue(feature.Rule->EntityProps, u"LA_") : QString();
    std::vector<Text> labels = FindOwnLabels(fEntities, fIndex, *feature.Shape, layer);
    std::ranges::copy(TextsOfSymbol(*feature.Shape), std::back_inserter(labels));
    std::erase_if(labels, [](const Text& text) { return text->Get_TextString().isEmpty() || !text->Get_Visible(); });
    return labels;
}

void PresentationWriter::WriteMember(const Feature& feature, const Item& presentation) {
    QString content = Inside(presentation.Value).toString();
    const QString key = fSession.Edition.PresentedKey.toString();
    if (fYear == 2021) {
        Append(content, ItemText(key, feature.Id));
    } else if (const auto identifier = FindItem(feature.Structure, u"idIIP"); identifier && !FindItem(content, key)) {
        Append(content, Group(key, Group(u"bt:BT_ReferencjaDoObiektu"_s, ItemText(u"bt:idIIP", identifier->Value))));
    }
    fSession.WriteStructure(Group(u"gml:featureMember"_s, presentation.With(QString(u'(' + content + u')'))),
                            presentation.Key.left(presentation.Key.indexOf(u':')), 1);
}

QString PresentationWriter::BuildCartographicObject(const Feature& feature, const QString& labels,
                                                    QStringView asRead) const {
    const Entity& entity = *feature.Shape;
    QString code = GetXDataValue(entity.Get_XDataString(), u"KOD");
    if (code.isEmpty() && feature.Rule) code = GetXDataValue(feature.Rule->EntityProps, u"KOD");
    const double rotation = RotationOf(entity);
    QString s;
    if (fYear == 2021) {
        AppendKept(s, asRead, u"kodObiektu");
        const bool isOfficial = !feature.Rule || !misc::FindXDataValue(feature.Rule->EntityProps, u"OwnCode");
        if (s.isEmpty() && !code.isEmpty() && isOfficial) s = u"kodObiektu="_s + code.left(4);
        if (!HasMoved(entity)) AppendKept(s, asRead, u"geometria");
        if (IsTurned(rotation))
            Append(s, ItemText(u"katObrotu", FloatToStrFixedInv(cad::NormalizeAngle(-rotation), 5)));
        AppendKept(s, asRead, u"parametrPrzeskalowania");
        Append(s, labels);
        return s;
    }
    if (code.isEmpty()) code = ValueOf(asRead, u"kodKarto").toString();
    const QStringView geometry = HasMoved(entity) ? QStringView() : ValueOf(asRead, u"geometriaKarto");
    s = u"mianownikSkali=%1;kodKarto=%2;geometriaKarto=%3"_s.arg(fScale, code, geometry);
    AppendKept(s, asRead, u"uwagi");
    Append(s, labels);
    s += u";parametr=0;warstwa="_s + EscapeText(entity.Get_LayerName());
    if (fYear == 2015 && IsTurned(rotation))
        s += u";katObrotu="_s + FloatToStrFixedInv(cad::NormalizeAngle(GmlSymbolAngleBase - Degrees(rotation), 360), 5);
    return s;
}

QString PresentationWriter::BuildEntityLabels(const Feature& feature, std::vector<Text> labels,
                                              QStringView asRead) const {
    const bool knowsFractions =
        fYear == 2021 || fSession.TargetSystem == kGmlEwMapa || fSession.TargetSystem == kGmlGeoInfo;
    const size_t count = labels.size();
    if (knowsFractions && count == 2 && feature.Shape->Get_EntityType() == cad::kSymbol) JoinAsFraction(labels);
    const std::vector<QStringView> kept = ValuesOf(ValueOf(asRead, u"etykieta"));
    // When one was added or deleted, it can't be told which had a text of its own: then all have.
    const QStringView ofAny = FindItemInside(asRead, u"tekst").value_or(Item()).Text;
    QString s;
    for (size_t i = 0; i < labels.size(); ++i) {
        const QString reference = labels.size() < count && !labels[i]->Get_XDataString().startsWith(u"LINK=")
                                      ? AttributeShownBy(*labels[i])
                                      : QString();
        const QStringView its =
            kept.size() == labels.size() ? Inside(ValueOf(Inside(kept[i]), fSession.Edition.Label)) : ofAny;
        Append(s, BuildLabelStructure(labels[i], reference, its));
    }
    return s;
}

QString PresentationWriter::BuildLabelStructure(const Text& text, const QString& reference, QStringView asRead) const {
    const cad::TextBox box = text->GetTextBox();
    const TCadPoint3D place = fYear == 2013 ? cad::MidPoint(box.BottomLeft, box.TopRight) : text->Get_InsertionPoint();
    const QString point =
        Object(u"Point", DescriptionOf(text, reference) + u"gml:pos="_s + FormatGmlPosFixed(place, 6));
    const QString string = u"tekst="_s + EscapeText(text->Get_TextString());
    const size_t alignment = text->Get_Alignment();
    const int code = alignment < std::size(kJustifications) ? kJustifications[alignment] : 0;
    const QString justification = code == 0 ? QString() : u"justyfikacja="_s + QString::number(code);
    const double angle = text->Get_Rotation();
    const QString rotation =
        !IsTurned(angle)
            ? QString()
            : u"katObrotu="_s +
                  (fYear == 2021 ? FloatToStrFixedInv(angle, 5)
                                 : FloatToStrFixedInv(cad::NormalizeAngle(GmlTextAngleBase - Degrees(angle), 360), 8));
    if (fYear == 2013) {
        const QString font =
            u"czcionka=(KR_KrojPisma=(nazwaCzcionki=Arial;wysCzcionki=%1;pogrubiona=false;kursywa=false;"
            "podkreslona=false;kolor=0;kolor=0;kolor=0))"_s.arg(qRound(text->Get_Height() * 100));
        return Group(u"etykieta"_s,
                     QStringList{string, font, Group(u"geometriaKarto"_s, point), LeaderOf(text)}.join(u';'));
    }
    QString s;
    if (fYear == 2015) {
        s = string;
        AppendKept(s, asRead, u"czcionka");
        Append(s, QStringList{Group(u"geometriaKarto"_s, point), LeaderOf(text), rotation, justification}.join(u';'));
        AppendKept(s, asRead, u"kodKarto");
    } else {
        s = QStringList{Group(u"geometria"_s, point), justification, rotation, LeaderOf(text)}.join(u';');
        AppendKept(s, asRead, u"parametrPrzeskalowania");
        if (FindItem(asRead, u"tekst")) Append(s, string);
        AppendKept(s, asRead, u"nazwaAtrybutu");
    }
    return Group(u"etykieta"_s, Group(fSession.Edition.Label.toString(), s));
}

QString PresentationWriter::DescriptionOf(const Text& text, const QString& reference) const {
    if (fYear == 2021) return {};
    const int alignment = text->Get_Alignment();
    QString d;
    if (fYear == 2013 && IsTurned(text->Get_Rotation()))
        d += u" rot:"_s + FloatToStrFixedInv(360 - Degrees(text->Get_Rotation()), 5);
    if (fYear == 2013) d += u" wys:"_s + FloatToStrFixedInv(text->Get_Height(), 2);
    if (text->Get_ScaleFactor() != 1) d += u" prop:"_s + FloatToStrFixedInv(text->Get_ScaleFactor(), 2);
    if (alignment != kCentred && (fYear == 2013 || alignment <= 2))
        d += u" just:%1 x:%2 y:%3"_s.arg(cad::AlignmentToPolishCode(alignment),
                                         FormatGmlCoordinate(text->Get_InsertionPoint().Y),
                                         FormatGmlCoordinate(text->Get_InsertionPoint().X));
    if (!reference.isEmpty()) d += u" ref:"_s + reference;
    return d.isEmpty() ? d : u"gml:description="_s + d.trimmed() + u';';
}

QString PresentationWriter::LeaderOf(const Text& text) const {
    const auto leader = text->Get_Leader();
    if (!leader || leader->CoordinatesCount() < (fYear == 2021 ? 3 : 2)) return {};
    const cad::TPointList& p = leader->Coordinates();
    const QStringList positions = {GmlPosItem(p.LastPoint()), GmlPosItem(p[1]), GmlPosItem(p[0])};
    const QString key = u"odnosnik"_s;
    if (fYear == 2021) return Group(key, Object(u"Point", positions[0]));
    if (fYear == 2015)
        return Group(
            key, Object(u"Curve", Group(u"gml:segments"_s, Group(u"gml:LineStringSegment"_s, positions.join(u';')))));
    QString places;
    for (const QString& position : positions)
        Append(places, Group(u"polozenie(gml:id=\"\""_s + fSession.SrsAttr + u')', position));
    return Group(key, Group(u"KR_Odnosnik"_s, places));
}

QString PresentationWriter::Object(QStringView gmlClass, const QString& content) const {
    return Group(u"gml:%1(gml:id=\"\"%2)"_s.arg(gmlClass, fSession.SrsAttr), content);
}

}  // namespace morvel::gml
