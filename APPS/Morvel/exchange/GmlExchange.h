#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// GML between a file and the host's drawing, by the workspace's configuration. Both tell the user how it went.
namespace morvel {

void ImportGml(const QString& path);

struct GmlExportRequest {
    QString Path;
    QString SourcePath;  // not empty: a difference file against it
    QString Bases;       // ",EGiB,GESUT,"
    int GmlType = 1;
    bool OnlyVisibleLayers = false;  // not for a difference file, where the others would count as deleted
};
void ExportGml(const GmlExportRequest& request);  // with the settings of gml/GmlSettings.h

void AddAdvPrecisionMarkers(cad::ICadModelEntities& entities);
// Hatches, lanterns and what the templates' user commands draw. Fills of several strokes go to `groups`.
void AddTemplateDrawings(cad::ICadModelEntities& entities, cad::ICadModelEntities& groups, double symbolScale);
void CheckGesutAttributes(const cad::ICadModelEntitiesCollection& entities, const QString& bases);

bool ReportIfAttributesAreOutOfReach();  // MicroStation without its object model neither takes nor gives them
void ShowExchangeReport();

}  // namespace morvel
