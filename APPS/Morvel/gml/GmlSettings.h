#pragma once
#include "APPS/Morvel/gml/Producer.h"

// What the commands set before an import or an export. All their users run on the GUI thread.
namespace morvel {

inline double GmlRotationAngleBase = 0;  // degrees: 90 for "Rot. 90"

// These three are set by an import too.
inline bool GmlGeodeticAxisOrder = true;  // north first
inline double GmlTextAngleBase = 0, GmlSymbolAngleBase = 0;

inline bool GmlEditorialElements = true;  // labels and the rotations of symbols
inline bool GmlCoverSurfaces = false;     // land cover is found from lines and markers
inline bool GmlOnlyWithAttributes = true;
inline QString GmlDefaultAttributes;               // of entities that have none
inline bool GmlReorderImportedAttributes = false;  // by their templates
inline QString GmlUniformMeasurementDate;          // "2024-05-31" for all new objects, or empty
inline bool GmlExportUnchanged = false;            // in a difference file
inline bool GmlRemoveDuplicateVertices = false;    // of changed objects too, not only of new ones
inline int GmlCoordinateDecimals = -1;             // 0 to 8; -1: not rounded
inline std::vector<GmlNamespaceCode> GmlNamespaceCodes;
inline QString GmlGeometryElement = QStringLiteral("geometria");
inline QString GmlMakerAddress;  // for the comment at the top of the file

}  // namespace morvel
