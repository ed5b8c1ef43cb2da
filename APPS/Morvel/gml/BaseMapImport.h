#pragma once
#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/RulesProcessor.h"

namespace morvel {

class TMapaZasCadModelProcessor;

// One file of the base map through all stages: features, their preparation, the rules, the labels.
//
// A damaged file gives no entities, only errorLineNumber and an entry in the ExchangeReport, which also gets what could
// not be read of a sound one. Throws as TCadModelGmlReader::ReadFile() does.
class TMapaZasGmlReader {
public:
    TMapaZasGmlReader(cad::Ref<cad::ICadModelEntities> aEntities, GmlRuleList aRules);  // an empty collection
    void ReadGML(const QString& fpath);

    int mianownikSkali = 0;  // labels of other scales are not drawn; 0: all are
    int GmlType = kGmlNotDetectedYet;
    bool IsOldFile = false;  // no rules, and no labels are drawn: as the source of a difference file is read
    GmlProgressProc ProgressCallbackProc;
    double DefaultLineTypeScale = 1, DefaultSymbolScale = 1;
    bool AllowUnknownEntities = true;
    bool vGM_GeoCS = true;  // in: the order of the axes that is tried first; out: the one that was used

    unsigned errorLineNumber = 0;
    double outTxtAngleBase = 0, outSmbAngleBase = 0;

private:
    bool ReadFeatures(const QString& path);
    void AssignRules(TMapaZasCadModelProcessor& processor);

    cad::Ref<cad::ICadModelEntities> entities;
    GmlRuleList Rules;
};

// The same, with the order of the axes and the angle bases of GmlSettings.h. Gives the line of the error, or 0.
unsigned ImportBaseMapGml(const QString& path, const cad::Ref<cad::ICadModelEntities>& entities,
                          const GmlRuleList& rules, double lineTypeScale, double symbolScale, bool isOldFile,
                          const GmlProgressProc& progress, int gmlType, int scaleDenominator);

}  // namespace morvel
