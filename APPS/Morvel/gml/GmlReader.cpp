#include "APPS/Morvel/gml/GmlReader.h"

#include "APPS/Morvel/gml/GeometryReader.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/model/Entity.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

using namespace gml;

constexpr qint64 kCharactersInStep = 1 << 16;
constexpr int kFeatureColor = 7;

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
        QString attributes = ItemText(kPrefixKey, fXml.GetPrefix());
        Append(attributes, ItemText(kClassKey, name));
        bool hasChildren = false;
        Append(attributes, ReadContent(hasChildren));
        if (fSettings.KeepArcPoints && !fGeometry.ArcPoints.empty())
            Append(attributes, ItemText(kArcPointsKey, XyzText(fGeometry.ArcPoints)));

        const EntityRef entity = EntityOfGeometries();
        if (!entity) return nullptr;
        attributes.squeeze();
        entity->Set_XDataString(attributes);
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

    // Of the current element: the items of its children, else its text.
    QString ReadContent(bool& hasChildren) {
        QString items, text, repeatable;
        while (fXml.NextChild(hasChildren ? nullptr : &text)) {
            hasChildren = true;
            ReadElement(items, repeatable);
        }
        if (hasChildren) return items;
        return EscapeText(text.contains(u'\n') ? QStringView(text).trimmed() : text);
    }

    // `repeatable`: the key of the last item, if further values may join it.
    void ReadElement(QString& items, QString& repeatable) {
        const Start start = ReadStart();
        if (IsGeometry(start.Id)) return repeatable.clear(), ReadGeometry(items, start.Id);
        QString key;
        if (!fSettings.RemovePrefixFromElementName && !(key = fXml.GetPrefix().toString()).isEmpty()) key += u':';
        key += fXml.GetLocalName();
        bool hasChildren = false;
        QString content = ReadContent(hasChildren);
        if (hasChildren && !content.isEmpty()) content = u'(' + content + u')';
        if (content.isEmpty()) content = start.Reference;
        if (key == repeatable && start.Qualifier.isEmpty()) return void(items.append(u'|').append(content));
        Append(items, ItemText(key, content, start.Qualifier));
        repeatable = start.Qualifier.isEmpty() ? key : QString();
    }

    bool IsGeometry(const QString& id) const {
        return (!id.isEmpty() || fSettings.AllowGmlGeometriesWithEmptyGmlID) && fXml.GetPrefix() == u"gml" &&
               GeometryReader::Knows(fXml.GetLocalName());
    }

    void ReadGeometry(QString& items, QString id) {
        if (id.isEmpty()) id = u"#"_s + QString::number(fGeometries.size());
        const QString reference =
            u"$geom=(id="_s + EscapeText(id) + u";class=gml:"_s + fXml.GetLocalName().toString() + u')';
        const EntityRef entity = fGeometry.ReadGeometry();
        if (!entity) return;
        entity->Set_Handle(id);
        fGeometries.push_back(entity);
        Append(items, reference);
    }

    Start ReadStart() {
        Start start;
        for (const QXmlStreamAttribute& attribute : fXml.Attributes()) {
            const QStringView name = attribute.name(), value = attribute.value().trimmed();
            if (name == u"id") start.Id = value.toString();
            if (name == u"srsName" && fSettings.gmlCs.isEmpty()) fGeometry.ApplySrsName(value.toString());
            if (name == u"href" && fSettings.ConvertHrefToValue && !value.isEmpty() &&
                cad::IsHandleReferenceKey(fXml.GetLocalName()))
                return {.Id = start.Id, .Reference = EscapeText(value.mid(value.startsWith(u'#')))};
            AddToQualifier(start.Qualifier, attribute);
        }
        return start;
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
