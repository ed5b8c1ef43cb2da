#pragma once
#include <QDate>

#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/GisCommons/services/GeoportalUtils.h"

namespace morvel {

// A sheet of the national terrain model, as its index describes it.
struct TNumerycznyModelTerenu {
    QDate Aktualnosc;
    bool CalyArkuszWypelnionyTrescia = false;
    QString FileURL, Godlo, Format, CharakterystykaPrzestrzenna, BladSredniWysokosci;
    QString UkladWspolrzednychPoziomych, UkladWspolrzednychPionowych;
    QString ModulArchiwizacji, NumerZgloszeniaPracy, ZrDanych;
    bool Transformated = false;       // the point was picked in another system than 1992
    QString FileName;                 // where it was downloaded to
    double XSource = 0, YSource = 0;  // that point in 1992: north, east

    // Throws std::invalid_argument for a wrong date.
    static TNumerycznyModelTerenu ReadFromStrings(const QHash<QString, QString>& values);
    QString Url2FileName() const { return FileURL.section(u'/', -1); }
};

// Where the point for the index comes from, and where the messages go.
class INumerycznyModelTerenuInfo {
public:
    struct Place {
        cad::TCadPoint3D Picked, In1992;  // x east, y north
    };
    virtual ~INumerycznyModelTerenuInfo() = default;
    virtual void Prepare() = 0;
    virtual void Unprepare() = 0;
    virtual void ShowPrompt(const QString& title, const QString& message) = 0;
    virtual std::optional<Place> GetPoint() = 0;
};

// The commands that use the national services. They tell their failures themselves.
struct TMrvGeoportal {
    static void DzialkaWpunkcie();
    static void DzialkaNaLinii();
    static void DzialkaProstokat();
    static void DzialkaNaPoligonie();
    // The parcels of an area in the model's axes, returned instead of drawn; null when there are none.
    static cad::Ref<cad::ICadModelEntities> PobierzDziałkiZGeoportaluWObszarze(cad::Vertices area, bool addLabels);

    static void OsnowyFotogrametryczne() { DownloadAndDrawGeoportalWFS(false, gis::gwtOsnowaFotogrametryczna, false); }
    static void OsnowaPodstawowa() { DownloadAndDrawGeoportalWFS(false, gis::gwtOsnowaPodstawowa, false); }
    static void NazwyGeograficzne() { DownloadAndDrawGeoportalWFS(false, gis::gwtNazwyGeograficzne, false); }
    static void DownloadAndDrawGeoportalWFS(bool pickPoint, gis::TGeoportalWfsType type, bool zoom);
    // Throws std::runtime_error for a file that is no whole collection of features, and when the host fails.
    static void DrawGeoportalGML(const QStringList& files, const QString& desiredSystem, bool zoom);
    static void OpisTopoOsn();

    struct DownloadArea {
        double Nmin, Emin, Nmax, Emax;  // in 1992
        QString DrawingSystem;
    };
    static std::optional<DownloadArea> PickDownloadArea(bool pickPoint);
    static QString ReadServiceException(const QString& file);

    // Appends the sheets at a point, picked in the host unless there is another source. A gis::ServiceCode; without a
    // point it is "cancelled", and nothing is said.
    static int NumerycznyModelTerenuInfo(std::vector<TNumerycznyModelTerenu>& sheets,
                                         INumerycznyModelTerenuInfo* source = nullptr);
    // Into the cache, or to `target`, which is replaced only by a whole sheet. 0, or -1 after a failure.
    static int NumerycznyModelTerenuDownload(TNumerycznyModelTerenu& sheet, const QString& target = {});
};

}  // namespace morvel
