#pragma once
#include "COMMON/GisCommons/services/Endpoints.h"

namespace gis {

enum TGeoportalWfsType {
    A06_Granice_obrebow_ewidencyjnych,
    A05_Granice_jednostek_ewidencyjnych,
    A04_Granice_miast,
    A03_Granice_gmin,
    A02_Granice_powiatow,
    A01_Granice_wojewodztw,
    gwtOsnowaFotogrametryczna,
    gwtOsnowaPodstawowa,  // without the fundamental points, which are a layer of their own
    gwtNazwyGeograficzne,
    gwtOsnowaFundamentalna,
};

// What the register tells of a parcel; all empty where there is none.
struct ParcelDescription {
    QString Id, Voivodeship, County, Commune, Precinct, Number, LandRegister, Hectares;
    QString Information;  // several lines
};

// Single requests to the national services. Coordinates are those of 1992, north first. Each call returns when its
// download has ended, shows nothing, and may come from any thread.
struct TGeoportalUtils {
    // 1: done; 0: the download failed; -1: the reply is no description.
    static int PobierzDzialkaInfo(double x, double y, ParcelDescription& parcel, const GoOnWaiting& goOn = {});

    static constexpr double kNoHeight = 1e20;  // the service failed
    // 0 where the terrain model has none.
    static double PobierzRzednaNMT(double n92, double e92, const GoOnWaiting& goOn = {});

    // The path of the downloaded description, which the caller owns; empty when there is none. Only documents and
    // pictures are taken, since the file is going to be opened.
    static QString PobierzOpisTopograficznyPunktuOsnowy(double x92, double y92, const GoOnWaiting& goOn = {});

    static QString GetGeoportalWfsGetFeatureQuery(double Nmin92, double Emin92, double Nmax92, double Emax92,
                                                  TGeoportalWfsType type);
    // An exception report is saved like any other reply.
    static bool PobierzWFS(const QString& file, double Nmin92, double Emin92, double Nmax92, double Emax92,
                           TGeoportalWfsType type, const GoOnWaiting& goOn = {});
};

// The words of a map or feature service's exception report; empty for any other reply.
QString ServiceExceptionOf(const QByteArray& reply);

QString WholeMetres(double coordinate);  // halves to the even neighbour

}  // namespace gis
