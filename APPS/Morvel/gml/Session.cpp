#include "APPS/Morvel/gml/Session.h"

#include "APPS/Morvel/gml/AttributeStructure.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GeometryWriter.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/tools/EntityQueries.h"
#include "PLATFORM/system/Clock.h"

using namespace Qt::StringLiterals;

namespace morvel::gml {
namespace {

const QString kBeforeHandle = u"XIDH"_s;

bool IsQualifiedName(QStringView name) {
    const qsizetype colon = name.indexOf(u':');
    return IsXmlName(name.mid(colon + 1)) && (colon < 0 || IsXmlName(name.left(colon)));
}

}  // namespace

Session::Session(QString srsAttr, int targetSystem)
    : SrsAttr(std::move(srsAttr)),
      TargetSystem(targetSystem),
      GmlLocalHrefHash(targetSystem != kGmlEwMapa && targetSystem != kGmlGeoInfo) {
    constexpr int kMillisecondsInStep = 864;  // a hundred-thousandth of a day
    const QDateTime now = platform::Clock::The().Now();
    GmlIdPrefix = QString::number(QDate(1899, 12, 30).daysTo(now.date()) * 100'000 +
                                  now.time().msecsSinceStartOfDay() / kMillisecondsInStep);
    GmlTimestamp = now.toString(u"yyyy-MM-ddTHH:mm:ss");
}

QString Session::NextGmlId() { return u"ID-"_s + GmlIdPrefix + QString::number(++fFeatureIds); }

bool Session::Claim(const QString& gmlId) {
    const bool isLikeOurs = gmlId.startsWith(u"ID-") && QStringView(gmlId).mid(3).startsWith(GmlIdPrefix);
    if (isLikeOurs || !IsXmlName(gmlId) || fIds.contains(gmlId)) return false;
    fIds.insert(gmlId);
    return true;
}

QString Session::NewLocalId(const QString& handle) {
    const auto isPlain = [](QChar c) { return c < u'\x80' && c.isLetterOrNumber(); };
    QString id = HandleToGuidText(GmlIdPrefix + kBeforeHandle + handle);
    if (handle.isEmpty() || !std::ranges::all_of(handle, isPlain) || fLocalIdsGiven.contains(id))
        id = HandleToGuidText(GmlIdPrefix + u'X' + QString::number(++fLocalIds));
    fLocalIdsGiven.insert(id);
    return id;
}

QString Session::HandleIn(QString localId) {
    const qsizetype mark = localId.remove(u'-').lastIndexOf(kBeforeHandle);
    return mark < 0 ? QString() : localId.mid(mark + kBeforeHandle.size());
}

void Session::WriteStructure(QStringView structure, QStringView prefix, int indent) {
    for (const Item& item : ItemsOf(structure)) {
        if (!item.HasValue) continue;
        QString key = item.Key.toString();
        if (!prefix.isEmpty() && !key.contains(u':')) key.prepend(u':').prepend(prefix);
        if (!Admits(key)) continue;
        for (const QStringView value : ValuesOf(item.Value)) {
            const bool isMaterial = Edition.Year > 2013 && item.Name() == u"idMaterialu" && !value.isEmpty();
            const QString material = isMaterial ? MaterialIdsToGmlStructure(value.toString()) : QString();
            if (isMaterial && material.isEmpty())
                Problems += u"Nieprawidłowa wartość atrybutu idMaterialu."_s;
            else
                WriteElement(key, item.Qualifier, isMaterial ? QStringView(material) : value, prefix, indent);
        }
    }
}

bool Session::Admits(QStringView name) {
    const QStringView prefix = name.left(std::max<qsizetype>(0, name.indexOf(u':')));
    const bool isDeclared = prefix.isEmpty() || Prefixes.empty() ||
                            std::ranges::find(Prefixes, prefix) != Prefixes.end() || prefix == u"xml";
    if (isDeclared && IsQualifiedName(name)) return true;
    Problems += u"Pominięto atrybut o nieprawidłowej nazwie: "_s + name.toString();
    return false;
}

void Session::WriteElement(const QString& key, QStringView qualifier, QStringView value, QStringView prefix,
                           int indent) {
    const QStringView name = QStringView(key).mid(key.indexOf(u':') + 1);
    const bool isGroup = IsGroup(value);
    if (!isGroup && !value.isEmpty() && cad::IsHandleReferenceKey(name))
        return Line(indent, u"<", key, LinkAttributes(name, value), u"></", key, u">");

    const QString attributes = XmlAttributes(qualifier);
    auto geometry = value.startsWith(u'$') ? ReadGeometryText(value) : std::nullopt;
    if (const auto end = IsSlopeEndKey(name) ? ReadNorthEast(value) : std::nullopt) {
        if (Edition.Year == 2015)
            return Line(indent, u"<", key, attributes, u">", FormatGmlPos(*end), u"</", key, u">");
        geometry = {SymbolAt(*end), u"GM_Point"_s};
    }
    if (!isGroup && !geometry)
        return Line(indent, u"<", key, attributes, u">", XmlText(UnescapeText(value)), u"</", key, u">");
    Line(indent, u"<", key, attributes, u">");
    if (geometry)
        GeometryWriter(*this, indent - kFeatureIndent).WriteObject(geometry->Shape, geometry->Kind);
    else
        WriteStructure(Inside(value), prefix, indent + 1);
    Line(indent, u"</", key, u">");
}

QString Session::XmlAttributes(QStringView qualifier) {
    QString text;
    for (const auto& [name, escaped] : AttributesIn(qualifier)) {
        if (!Admits(name)) continue;
        QString value = UnescapeText(escaped);
        if (name == u"gml:id" && !Claim(value)) value = NextGmlId();
        text.append(u' ').append(name).append(u"=\"").append(XmlText(value)).append(u'"');
    }
    return text;
}

QString Session::LinkAttributes(QStringView name, QStringView target) const {
    const QString link = UnescapeText(target);
    const bool needsHash = Edition.Year != 2015 && GmlLocalHrefHash && !link.contains(u':') && !link.contains(u'#');
    const bool isOwned = std::ranges::find(cad::kOwnedReferenceKeys, name) != cad::kOwnedReferenceKeys.end();
    return u" xlink:href=\"%1%2\" xlink:type=\"simple\" owns=\"%3\""_s.arg(
        needsHash ? u"#"_s : QString(), XmlText(link), isOwned ? u"true"_s : u"false"_s);
}

bool IsXmlName(QStringView name) {
    const auto isAllowed = [](QChar c) { return c.isLetter() || c.isDigit() || c == u'_' || c == u'-' || c == u'.'; };
    return !name.isEmpty() && (name[0].isLetter() || name[0] == u'_') && std::ranges::all_of(name, isAllowed);
}

QString XmlText(QStringView text) {
    QString xml;
    xml.reserve(text.size());
    for (const QChar c : text) {
        switch (c.unicode()) {
            case u'&':
                xml += u"&amp;";
                break;
            case u'<':
                xml += u"&lt;";
                break;
            case u'>':
                xml += u"&gt;";
                break;
            case u'"':
                xml += u"&quot;";
                break;
            case u'\n':
                xml += u"&#10;";
                break;
            default:
                xml += (c < u' ' && c != u'\t') || c.unicode() >= 0xFFFE ? QChar(u' ') : c;  // XML can't hold those
        }
    }
    return xml;
}

void Report(const QString& text, int type, const Entity& entity, const QString& id) {
    const TCadPoint3D place = cad::GetEntityReferencePoint(entity).value_or(TCadPoint3D());
    ExchangeReport::The().AddEntryEx(text, type, entity.Get_Handle(), id, place.X, place.Y);
}

}  // namespace morvel::gml
