#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/templates/TemplateBase.h"
#include "COMMON/GisCommons/tables/GeoTableAbstract.h"

// The drawing and the coordinate tables as a TANGO file of GEO-INFO. A template names its code in a column for each
// version of the format.
namespace morvel {

inline const QString kGeoInfoVColumn = QStringLiteral("GIV nazwa warstwy");
inline const QString kGeoInfo6Column = QStringLiteral("GI6 nazwa warstwy");

struct TangoOptions {
    QString Notification, CoordinateSystem, Method;
    bool IsGeoInfo6 = false;
};

struct TTNG_rule {
    QString Layer, Symbol;  // of the entities that it takes, in upper case
    QStringList AttrMemo;   // "C," lines for each of them
    QString Kod;
    bool IsShape = false;
};
struct TangoRules {
    std::vector<TTNG_rule> Objects;
    QHash<QString, QString> LabelLayers;  // by code
};
TangoRules TangoRulesOf(const cad::TCadObjTemplateBase& templates, bool isGeoInfo6);

QString TangoPointCode(QString objectCode);  // for a surveyed point of such an object

void TANGOExport(const QString& path, TangoOptions options);  // of the host's drawing

}  // namespace morvel
