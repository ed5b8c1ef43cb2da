#include "APPS/Morvel/gml/GmlReader.h"

#include "APPS/Morvel/gml/GeometryReader.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/model/Entity.h"
#include "COMMON/Misc/text/Numbers.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

using namespace gml;

constexpr qint64 kCharactersInStep = 1 << 16;
constexpr int kFeatureColor = 7;
constexpr qsizetype kLongestHandle = 20;

class FeatureReader {
public:
    FeatureReader(const QString& path, TCadModelGmlReader& settings, cad::ICadModelEntities& target)
        : fXml(path), fSettings(settings), fTarget(target) {}

    // The collection may stand inside the answer of a service.
    void FindCollection() {
        while (fXml.NextChild())
            fXml.GetLocalName() == u"FeatureCollection" ? ReadFeatureCollection() : FindCollection();
    }

private:
    struct Start {
        QString Id, Qualifier, Reference;
    };
    struct Place {  // in fItems
        qsizetype Begin = 0, Size = 0;
    };

    void ReadFeatureCollection() {
        while (fXml.NextChild()) {
            const QStringView name = fXml.GetLocalName();
            if (name == u"featureMember" || name == u"member" || name == u"featureMembers")
                while (fXml.NextChild()) ReadMember();
            else if (name == u"description" && fSettings.OnDescriptionReadEvent)
                TellDescription();
            else
                ReadFeatureCollection();
        }
    }

    void TellDescription() {
        if (const QString text = fXml.ReadText(); !text.isEmpty()) fSettings.OnDescriptionReadEvent(text);
    }

    void ReadMember() {
        if (fXml.GetLocalName() == u"FeatureCollection") return ReadFeatureCollection();
        while (fProgress.Done() <= fXml.Position() / kCharactersInStep) fProgress.Step();
        const QString id = ReadStart().Id;
        const EntityRef entity = IsGeometry(id) ? fGeometry.ReadGeometry() : ReadFeature();
        for (const unsigned line : std::exchange(fGeometry.OmittedLines, {}))
            fSettings.OmittedGeometries.push_back({line, id});
        fGeometry.ArcPoints.clear();
        fGeometries.clear();
        if (!entity) return;
        entity->Set_Handle(id);
        fTarget.AddObject(entity);
    }

    EntityRef ReadFeature() {
        const QString name = fXml.GetLocalName().toString();
        if (!fSettings.FeatureNamespaces.contains(fXml.GetNamespace()))
            fSettings.FeatureNamespaces += fXml.GetNamespace().toString();
        fItems.resize(0);
        Append(fItems, ItemText(kPrefixKey, fXml.GetPrefix()));
        Append(fItems, ItemText(kClassKey, name));
        ReadContent(u";", u"");
        if (fSettings.KeepArcPoints && !fGeometry.ArcPoints.empty())
            Append(fItems, ItemText(kArcPointsKey, XyzText(fGeometry.ArcPoints)));

        const EntityRef entity = EntityOfGeometries();
        if (!entity) return nullptr;
        entity->Set_XDataString(QStringView(fItems).toString());
        entity->Set_LayerName(fSettings.LayerPrefix + name);
        entity->Set_Color(kFeatureColor);
        entity->Set_LinetypeScale(fSettings.DefaultLineTypeScale);
        return entity;
    }

    EntityRef EntityOfGeometries() const {
        if (fGeometries.empty()) return fSettings.AllowUnknownEntities ? std::make_shared<cad::CmEntity>() : nullptr;
        if (fGeometries.size() > 1) return ComplexOf(fGeometries);
        if (fGeometries[0]->Get_EntityType() == cad::kSymbol) Dress(*As<cad::ICadModelSymbolEntity>(fGeometries[0]));
        return fGeometries[0];
    }

    void Dress(cad::ICadModelSymbolEntity& symbol) const {
        symbol.Set_Name(fSettings.DefaultSymbolName);
        symbol.Set_XScale(fSettings.DefaultSymbolScale);
        symbol.Set_YScale(fSettings.DefaultSymbolScale);
        symbol.Set_ZScale(fSettings.DefaultSymbolScale);
    }

    // Of the current element: the items of its children between the two marks, else its text, which a feature hasn't.
    void ReadContent(QStringView opening, QStringView closing) {
        fText.resize(0);
        if (!fXml.NextChild(&fText)) {
            if (!closing.isEmpty()) AppendEscaped(fItems, fText.contains(u'\n') ? QStringView(fText).trimmed() : fText);
            return;
        }
        const qsizetype begin = fItems.size();
        Place repeatable;
        do ReadElement(fItems.size() == begin ? opening : QStringView(u";"), repeatable);
        while (fXml.NextChild());
        if (fItems.size() > begin) fItems += closing;
    }

    // `repeatable`: the key of the last item, if further values may join it.
    void ReadElement(QStringView separator, Place& repeatable) {
        const Start start = ReadStart();
        if (IsGeometry(start.Id)) {
            repeatable = {};
            return ReadGeometry(separator, start.Id);
        }
        const qsizetype before = fItems.size();
        const Place key = AppendKey(separator);
        if (!start.Qualifier.isEmpty()) {
            fItems.append(u'(').append(start.Qualifier).append(u")=");
            repeatable = {};
        } else if (TextAt(key) == TextAt(repeatable)) {
            fItems.resize(before);
            fItems += u'|';
        } else {
            fItems += u'=';
            repeatable = key;
        }
        const qsizetype value = fItems.size();
        ReadContent(u"(", u")");
        if (fItems.size() == value) fItems += start.Reference;
    }

    Place AppendKey(QStringView separator) {
        const qsizetype begin = fItems.append(separator).size();
        if (!fSettings.RemovePrefixFromElementName && !fXml.GetPrefix().isEmpty())
            fItems.append(fXml.GetPrefix()).append(u':');
        return {begin, fItems.append(fXml.GetLocalName()).size() - begin};
    }

    QStringView TextAt(Place place) const { return QStringView(fItems).sliced(place.Begin, place.Size); }

    bool IsGeometry(const QString& id) const {
        return (!id.isEmpty() || fSettings.AllowGmlGeometriesWithEmptyGmlID) && fXml.GetPrefix() == u"gml" &&
               GeometryReader::Knows(fXml.GetLocalName());
    }

    void ReadGeometry(QStringView separator, QString id) {
        if (id.isEmpty()) id = u"#"_s + QString::number(fGeometries.size());
        const QString reference =
            u"$geom=(id="_s + EscapeText(id) + u";class=gml:"_s + fXml.GetLocalName().toString() + u')';
        const EntityRef entity = fGeometry.ReadGeometry();
        if (!entity) return;
        entity->Set_Handle(id);
        fGeometries.push_back(entity);
        fItems.append(separator).append(reference);
    }

    Start ReadStart() {
        Start start;
        for (const QXmlStreamAttributes all = fXml.Attributes(); const QXmlStreamAttribute& attribute : all) {
            const QStringView name = attribute.name(), value = attribute.value().trimmed();
            if (name == u"id") start.Id = value.toString();
            if (name == u"srsName" && fSettings.gmlCs.isEmpty()) fGeometry.ApplySrsName(value.toString());
            if (name == u"href" && fSettings.ConvertHrefToValue && !value.isEmpty() &&
                cad::IsHandleReferenceKey(fXml.GetLocalName()))
                return {.Id = start.Id, .Reference = LinkTo(value.mid(value.startsWith(u'#')))};
            AddToQualifier(start.Qualifier, attribute);
        }
        return start;
    }

    QString LinkTo(QStringView id) {
        if (id.size() <= kLongestHandle && misc::IsIntOrHexText(id)) fSettings.LinksLikeHandles.insert(id.toString());
        return EscapeText(id);
    }

    void AddToQualifier(QString& qualifier, const QXmlStreamAttribute& attribute) const {
        const QString name = fSettings.RemovePrefixFromAttributeName ? attribute.name().toString()
                                                                     : TXmlSaxReader::GetQualifiedName(attribute);
        const QString value = EscapeText(attribute.value().trimmed(), true);
        if (fSettings.XDataFormatVersion != 1) return Append(qualifier, ItemText(name, value));
        if (!qualifier.isEmpty()) qualifier += u' ';
        qualifier.append(name).append(u"=\"").append(value).append(u'"');
    }

    TXmlSaxReader fXml;
    TCadModelGmlReader& fSettings;
    cad::ICadModelEntities& fTarget;
    GeometryReader fGeometry{fXml, fSettings};
    platform::Progress fProgress{u"Analizuję plik GML..."_s, fXml.Size() / kCharactersInStep + 1};
    std::vector<EntityRef> fGeometries;  // of the feature being read
    QString fItems, fText;               // its attributes so far, and the text of an element: they keep their room
};

}  // namespace

TCadModelGmlReader::TCadModelGmlReader(const Ref<cad::ICadModelDocument>& aDocument)
    : fEntities(aDocument->Get_ModelSpace()) {}

TCadModelGmlReader::TCadModelGmlReader(Ref<cad::ICadModelEntities> aEntities) : fEntities(std::move(aEntities)) {}

void TCadModelGmlReader::ReadFile(const QString& aPath) {
    errorLineNumber = 0;
    ErrorReason.clear();
    try {
        FeatureReader(aPath, *this, *fEntities).FindCollection();
    } catch (const TXmlSaxReader::Damaged& damaged) {
        errorLineNumber = damaged.Line;
        ErrorReason = damaged.Reason;
    }
}

}  // namespace morvel
