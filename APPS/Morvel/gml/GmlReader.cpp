#include "APPS/Morvel/gml/GmlReader.h"

#include "APPS/Morvel/gml/GeometryReader.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/CAD/model/Entity.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Heap.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

using namespace gml;

constexpr qint64 kBytesInStep = 1 << 16;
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
    struct FeatureClass {
        QString Items, Layer;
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
        KeepPace();
        const QString id = ReadStart().toString();
        const EntityRef entity = IsGeometry(id) ? fGeometry.ReadGeometry() : ReadFeature();
        for (const unsigned line : std::exchange(fGeometry.OmittedLines, {}))
            fSettings.OmittedGeometries.push_back({line, id});
        fGeometry.ArcPoints.clear();
        fGeometries.clear();
        if (!entity) return;
        entity->Set_Handle(id);
        fTarget.AddObject(entity);
    }

    void KeepPace() {
        while (fProgress.Done() <= fXml.Position() / kBytesInStep) fProgress.Step();
        if (fXml.Position() < fPreparedUpTo) return;
        platform::PrepareHeap();
        fPreparedUpTo =
            fXml.Position() + platform::kHeapPrepared * 2 / 3;  // a model is half as large again as its file
    }

    EntityRef ReadFeature() {
        const FeatureClass& featureClass = ClassHere();
        fItems.resize(0);
        fItems += QStringView(featureClass.Items);
        ReadContent(u";", u"");
        if (fSettings.KeepArcPoints && !fGeometry.ArcPoints.empty())
            Append(fItems, ItemText(kArcPointsKey, XyzText(fGeometry.ArcPoints)));

        const EntityRef entity = EntityOfGeometries();
        if (!entity) return nullptr;
        if (const QString own = entity->Get_XDataString(); fSettings.KeepPointDescription && !own.isEmpty())
            Append(fItems, ItemText(kDescriptionKey, ValueOf(own, u"description")));
        entity->Set_XDataString(fItems);
        entity->Set_LayerName(featureClass.Layer);
        entity->Set_Color(kFeatureColor);
        entity->Set_LinetypeScale(fSettings.DefaultLineTypeScale);
        return entity;
    }

    const FeatureClass& ClassHere() {
        const XmlName& name = fXml.Name();
        FeatureClass& known = fClasses[&name];
        if (!known.Items.isEmpty()) return known;
        if (!fSettings.FeatureNamespaces.contains(name.Namespace)) fSettings.FeatureNamespaces += name.Namespace;
        return known = {ItemText(kPrefixKey, name.Prefix) + u';' + ItemText(kClassKey, name.Local),
                        fSettings.LayerPrefix + name.Local};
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
        if (!fXml.NextChild()) {
            const QStringView text = fXml.TextBefore();
            if (!closing.isEmpty()) AppendEscaped(fItems, text.contains(u'\n') ? text.trimmed() : text);
            return;
        }
        const qsizetype begin = fItems.size();
        QStringView repeatable;
        do ReadElement(fItems.size() == begin ? opening : QStringView(u";"), repeatable);
        while (fXml.NextChild());
        if (fItems.size() > begin) fItems += closing;
    }

    // `repeatable`: the key of the last item, if further values may join it.
    void ReadElement(QStringView separator, QStringView& repeatable) {
        if (const QStringView id = ReadStart(); IsGeometry(id)) {
            repeatable = {};
            return ReadGeometry(separator, id.toString());
        }
        const QStringView key = fSettings.RemovePrefixFromElementName ? fXml.Name().Local : fXml.Name().Qualified;
        const std::optional<QString> link = LinkHere();
        if (!link && !fXml.Attributes().empty()) {
            fItems.append(separator).append(key);
            AppendQualifier();
            repeatable = {};
        } else if (key == repeatable) {
            fItems += u'|';
        } else {
            fItems.append(separator).append(key).append(u'=');
            repeatable = key;
        }
        const qsizetype value = fItems.size();
        ReadContent(u"(", u")");
        if (link && fItems.size() == value) AppendEscaped(fItems, *link);
    }

    bool IsGeometry(QStringView id) const {
        return (!id.isEmpty() || fSettings.AllowGmlGeometriesWithEmptyGmlID) && fXml.GetPrefix() == u"gml" &&
               GeometryReader::Knows(fXml.GetLocalName());
    }

    void ReadGeometry(QStringView separator, QString id) {
        if (id.isEmpty()) id = u"#"_s + QString::number(fGeometries.size());
        const QStringView kind = fXml.GetLocalName();
        const EntityRef entity = fGeometry.ReadGeometry();
        if (!entity) return;
        entity->Set_Handle(id);
        fGeometries.push_back(entity);
        AppendEscaped(fItems.append(separator).append(u"$geom=(id="), id);
        fItems.append(u";class=gml:").append(kind).append(u')');
    }

    // Gives the element's id.
    QStringView ReadStart() {
        if (fSettings.gmlCs.isEmpty()) fGeometry.ApplySrsName(fXml.GetAttributeValue(u"srsName"));
        return fXml.GetAttributeValue(u"id");
    }

    std::optional<QString> LinkHere() {
        QStringView id = fXml.GetAttributeValue(u"href");
        if (id.isEmpty() || !fSettings.ConvertHrefToValue || !cad::IsHandleReferenceKey(fXml.GetLocalName()))
            return std::nullopt;
        id = id.mid(id.startsWith(u'#'));
        if (id.size() <= kLongestHandle && misc::IsIntOrHexText(id)) fSettings.LinksLikeHandles.insert(id.toString());
        return id.toString();
    }

    void AppendQualifier() {
        const bool isAsXml = fSettings.XDataFormatVersion == 1;
        for (char16_t before = u'('; const auto& [name, value] : fXml.Attributes()) {
            fItems.append(std::exchange(before, isAsXml ? u' ' : u';'));
            fItems.append(fSettings.RemovePrefixFromAttributeName ? name->Local : name->Qualified).append(u'=');
            if (isAsXml) fItems += u'"';
            AppendEscaped(fItems, value, true);
            if (isAsXml) fItems += u'"';
        }
        fItems += u")=";
    }

    TXmlSaxReader fXml;
    TCadModelGmlReader& fSettings;
    cad::ICadModelEntities& fTarget;
    GeometryReader fGeometry{fXml, fSettings};
    platform::Progress fProgress{u"Analizuję plik GML..."_s, fXml.Size() / kBytesInStep + 1};
    qint64 fPreparedUpTo = 2 << 20;      // of the file; a small one needs no new memory
    std::vector<EntityRef> fGeometries;  // of the feature being read
    QString fItems;                      // its attributes so far; it keeps its room
    std::unordered_map<const XmlName*, FeatureClass> fClasses;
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
