#pragma once
#include <QSet>
#include <functional>
#include <vector>

#include "COMMON/CAD/model/ICadModel.h"

namespace morvel {

// What the national services give lies on layers whose names begin so.
inline const QString kServiceLayers = QStringLiteral("Geoportal_");

// Turns every feature of a GML file into one entity, whatever its schema. All of the feature that is no geometry goes
// into the attribute string, nested as the XML was, behind "GNt=" its prefix and "GOn=" its name; in the place of a
// geometry stands "$geom=(id=…;class=gml:Point)". Namespaces that we know get our prefixes, whichever the file uses.
//
// A reader serves one file. It asks the user (platform::Prompts) when the order of the axes can't be told.
class TCadModelGmlReader {
public:
    using TDescriptionReadEvent = std::function<void(const QString&)>;

    explicit TCadModelGmlReader(const cad::Ref<cad::ICadModelDocument>& aDocument);
    explicit TCadModelGmlReader(cad::Ref<cad::ICadModelEntities> aEntities);

    // A damaged file is read up to errorLineNumber. Throws std::runtime_error for one that can't be opened, and
    // platform::Progress::Stopped.
    void ReadFile(const QString& aPath);

    bool gmlCsNotChecked = true;  // the order of the axes is still to be decided, at the first position
    QString gmlCs;                // the first srsName, as "EPSG:2180" where it can be
    bool GM_GeoCS = false;        // north comes first

    bool AllowUnknownEntities = false;  // features without geometry are kept
    bool AllowGmlGeometriesWithEmptyGmlID = false;
    QString DefaultSymbolName = QStringLiteral("DOT");
    double DefaultLineTypeScale = 1, DefaultSymbolScale = 1;
    bool RemovePrefixFromElementName = true, RemovePrefixFromAttributeName = true;
    bool ConvertHrefToValue = true;  // of the keys of relations
    int XDataFormatVersion = 2;      // qualifiers: 1 as the attributes stood in the XML, 2 as attribute strings
    bool ConvertMultiPointToPolyline = false;
    // For writing the file back: an arc through three points is a polyarc, which keeps its ends to the last digit, and
    // the points between them go into the attribute "GAr".
    bool KeepArcPoints = false;
    bool KeepPointDescription = false;  // of a point that is a feature's only geometry, in the attribute "GDs"
    QString LayerPrefix;                // before the feature's name
    TDescriptionReadEvent OnDescriptionReadEvent;  // of descriptions outside the features

    unsigned errorLineNumber = 0;  // 0: read to its end
    QString ErrorReason;

    struct Omission {
        unsigned Line;
        QString FeatureId;
    };
    std::vector<Omission> OmittedGeometries;  // of an unknown kind, or with too few points
    QStringList FeatureNamespaces;            // each once
    QSet<QString> LinksLikeHandles;           // targets of relations that look like a drawing's handles

private:
    cad::Ref<cad::ICadModelEntities> fEntities;
};

}  // namespace morvel
