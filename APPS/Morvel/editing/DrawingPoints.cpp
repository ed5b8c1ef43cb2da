#include "APPS/Morvel/editing/DrawingPoints.h"

#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/gml/AttributeStructure.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

bool IsOutlineKind(const ICadModelEntity& entity) {
    return IsPolylineEntity(entity) || entity.Get_EntityType() == kCircle;
}

class PointCollector {
public:
    PointCollector(const ICadModelEntities& entities, QString codeKey, bool useAttributes, bool heightsFromAttributes)
        : fEntities(entities), fUseAttributes(useAttributes), fHeightsFromAttributes(heightsFromAttributes) {
        codeKey.replace(u'_', u' ');
        for (const TCadObjTemplate& t : Morvel().Templates()) {
            const QString code = codeKey == u"kod" ? t.Code : misc::GetXDataValue(t.Extras, codeKey);
            const std::pair look(t.CadProperties.Layer, t.SymbolName.toUpper());
            if (t.Enabled && !code.isEmpty() && t.GeometryType != u"UserOnly" &&
                !(useAttributes && t.GML_Target.isEmpty()) && !fCodes.contains(look))
                fCodes[look] = code;
        }
    }

    void Collect(const ICadModelEntity& entity) {
        const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity);
        if (!symbol && !IsLinearEntity(entity)) return;
        const bool byAttributes = fUseAttributes && !entity.Get_XDataString().isEmpty();
        const auto code = byAttributes ? CodeByAttributes(entity) : CodeByLook(entity, symbol);
        if (!code) return;
        const QString layer = entity.Get_LayerName();
        fCode = code->isEmpty() && layer.size() <= 7 && !layer.contains(u' ') ? layer : *code;

        if (symbol) {
            AddSymbol(*symbol);
        } else if (const auto* line = dynamic_cast<const ICadModelPolylineEntity*>(&entity)) {
            for (const TCadPoint3D& p : line->Coordinates()) Add({p.X, p.Y, fHeightsFromAttributes ? 0 : p.Z});
        } else if (const auto* arc = dynamic_cast<const ICadModelArcEntity*>(&entity)) {
            Add(arc->Get_StartPoint());
            Add(arc->Get_EndPoint());
        } else {
            Add(dynamic_cast<const ICadModelCircleEntity&>(entity).Get_InsertionPoint());
        }
    }

    std::vector<gis::TGeoPoint> Points;

private:
    // Nothing from these two: the entity gives no points.
    std::optional<QString> CodeByAttributes(const ICadModelEntity& entity) const {
        const QString code = misc::GetXDataValue(entity.Get_XDataString(), u"KOD");
        const QString link = misc::GetXDataValue(entity.Get_XDataString(), u"LINK");
        if (!code.isEmpty() || link.isEmpty()) return code;
        if (!IsOutlineKind(entity)) return std::nullopt;
        const Ref<ICadModelEntity> owner = FindEntityByHandle(fEntities, link, false);
        if (!owner) return QString();
        if (!IsOutlineKind(*owner)) return std::nullopt;
        return misc::GetXDataValue(owner->Get_XDataString(), u"KOD");
    }

    std::optional<QString> CodeByLook(const ICadModelEntity& entity, const ICadModelSymbolEntity* symbol) const {
        if (symbol && symbol->Get_Name().isEmpty()) return std::nullopt;
        const QString layer = entity.Get_LayerName();
        if (layer.isEmpty() || layer.contains(u"wypelnienie") || layer.contains(u"wypełnienie")) return QString();
        return fCodes.value({layer, symbol ? symbol->Get_Name().toUpper() : QString()});
    }

    void AddSymbol(const ICadModelSymbolEntity& symbol) {
        if (fUseAttributes && symbol.Get_Name() == u"INFO") return;
        const TCadPoint3D at = symbol.Get_InsertionPoint();
        if (!fHeightsFromAttributes) return Add(at);

        QString attributes = symbol.Get_XDataString();
        ResolveTextHandleReferences(fEntities, symbol, attributes);
        const auto height = [&](QStringView key) {
            return misc::StrToFloatLoose(misc::GetXDataValue(attributes, key));
        };
        double first = 0;
        for (const QStringView key :
             {u"rzednaGory", u"wysokoscGory", u"rzednaDolu", u"wysokoscDolu", u"rzedna", u"wysokosc"})
            if (first == 0) first = height(key);
        Add({at.X, at.Y, first});
        if (height(u"rzednaGory") != 0 && height(u"rzednaDolu") != 0) Add({at.X, at.Y, height(u"rzednaDolu")});
    }

    void Add(const TCadPoint3D& p) {
        Points.push_back({QString::number(Points.size() + 1), fCode, p.Y, p.X, p.Z == 0 ? gis::kEmptyCoordinate : p.Z});
    }

    const ICadModelEntities& fEntities;
    const bool fUseAttributes, fHeightsFromAttributes;
    QHash<std::pair<QString, QString>, QString> fCodes;  // by layer and symbol
    QString fCode;                                       // of the entity at hand
};

}  // namespace

std::vector<gis::TGeoPoint> CollectPointsFromDrawing(Ref<ICadModelEntities> entities, const QString& codeKey,
                                                     bool useAttributes, bool heightsFromAttributes) {
    if (!entities) {
        entities = editing::ReadDrawing();
        ResolveTextLinks(*entities);
        FlattenComplexEntities(entities);
    }
    PointCollector collector(*entities, codeKey, useAttributes, heightsFromAttributes);
    platform::Progress progress(u"Zbieranie punktów"_s, entities->Count());
    for (const Ref<ICadModelEntity>& entity : *entities) {
        progress.Step();
        collector.Collect(*entity);
    }
    return std::move(collector.Points);
}

}  // namespace morvel
