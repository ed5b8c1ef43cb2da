#pragma once
#include <QHash>

#include "APPS/Morvel/gml/RulesProcessor.h"
#include "APPS/Morvel/gml/Shapes.h"
#include "COMMON/CAD/objects/Relations.h"

namespace morvel {

// Brings the features of one file of the base map into the shape that the drawing and the templates expect.
class TMapaZasCadModelProcessor {
public:
    explicit TMapaZasCadModelProcessor(cad::Ref<cad::ICadModelEntities> aEntities) : fEntities(std::move(aEntities)) {}

    // Before the rules. Each feature is left with one geometry, in the place of "$geom"; its others become values of
    // their attributes. The cartographic objects are set aside.
    void PreProcess(const QString& ObiektKartoName);
    // After the rules: turns the symbols and makes the labels. Each object keeps its cartographic objects as they were
    // read; one that presents nothing becomes an object without geometry.
    void ReadKARTO(const GmlRuleList& rules, int mianownikSkali, const GmlProgressProc& progress);
    // Without rules: they only stay with their objects.
    void KeepKARTO();
    void UpdateAngles();

    static void UpdateRelations(const cad::ICadModelEntitiesCollection& entities, int gmlType);
    // Whether a rule that fits may be applied. A utility's height point gets the rule of its network instead.
    bool GM_ExamineSpecialAttr(cad::ICadModelEntity& entity, const misc::TGM_rule& rule, const GmlRuleList& rules);
    static QString ObiektKartoNameFromGmlType(int gmlType);
    static bool TryCheckCSfromGmlType(int gmlType, bool& isNorthFirst);  // false: the type does not tell

    int GmlType = 0;
    bool GM_GeoCS = true;  // the file has north first
    bool IsOldFile = false;
    bool AllowUnknownEntities = true;
    double DefaultTextHeight = 0.9, DefaultTextScaleFactor = 0.9, DefaultSymbolScale = 1;
    double RotationAngleBase = 0, txtAngleBase = 0, smbAngleBase = 0;  // degrees
    QHash<QString, QString> EGBAdresList;                              // house numbers by the handles of addresses

private:
    gml::EntityRef Prepare(const gml::EntityRef& feature);
    void GiveRuleOfNetwork(cad::ICadModelEntity& heightPoint, const GmlRuleList& rules);

    cad::Ref<cad::ICadModelEntities> fEntities;
    std::vector<gml::EntityRef> kartoEntities;
    std::optional<cad::RelationIndex> fRelations;
    QHash<QString, int> fHeightRules;  // by the letters of networks
};

namespace gml {

// The geometries of a feature as the reader gave it, in the order of their references in its attributes.
std::vector<EntityRef> GeometriesOf(const EntityRef& feature);
// The references in `attributes` become those geometries as text, from number `next` on.
QString WithStoredGeometries(QStringView attributes, const std::vector<EntityRef>& geometries, size_t& next);
// What the description of a point says, "rot:30 wys:0.90", as an attribute string.
QString SettingsOf(const Entity& point);

}  // namespace gml
}  // namespace morvel
