#pragma once
#include <QString>
#include <QStringList>

namespace fieldor {

// A font as the options keep it; PLATFORM/ui makes a QFont of it.
struct FontSetup {
    QString name = QStringLiteral("Courier New");
    int size = 10;
    int color = 0;  // 0xBBGGRR
    bool bold = false, italic = false, underline = false, strikeout = false;
};

// The options of the program and of the open job. Every calculation reads them; `ReadOptions` fills them.
struct TSetup {
    int kolizja = 0;  // a point's number exists: 0 overwrite, 1 keep, 2 average, 3 ask, 4 number anew
    int autonr = 0;   // the next number: 0 the same, 1 forwards, 2 backwards, 3 empty
    bool autokod = false;
    QString stdKod, stdOperat;
    int naglowek = 0;   // report header: 0 always, 1 once, 2 none, 3 on every page
    int nr_strefy = 0;  // 0 none, 1-5 zones of 1965, 6 1992, 7 2000, 8 local Warszawa, 9 local Kraków
    int jk = 0;         // angle unit: 0 degrees, minutes and seconds, 1 gon, 2 decimal degrees, else radians
    int m0v = 0;        // zero of the vertical circle: 0 zenith, 1 horizon
    double dm0v = 0;    // its index error, radians
    int jedn_pol = 0;   // areas: 0 square metres, 1 ares, 2 hectares
    int ndig = 0, ndigkt = 0, ndigh = 0, ndigpl = 0, ndigwsp = 0;  // decimals: X and Y, angles, heights, areas, factors
    QString F5, F6, F7, F8, F3, F4;
    bool rap_date = false, rap_czas = false, rap_opis = false;
    double md = 0;  // a-priori error of a distance, metres
    double mk = 0;  // and of an angle, radians
    double m0 = 0;
    int rows = 0, cols = 0;
    int comPort = 0;
    QString comPortName;
    int rejestratorIndex = 0, rejestratorIndex2 = 0;
    int WyrTypBledow = 0;
    double WyrMCentr = 0, WyrMKier = 0, WyrMAz = 0, WyrMD1 = 0, WyrMD2 = 0, mdh = 0;
    bool rap_obiekt = false, rysujElipsy = false;
    int skalaElips = 0;
    bool ObliczHt0 = false, RedukcjaNPM = false;
    double Hsrednie = 0;
    bool Refrakcja = false;
    double KRefrakcji = 0.13;
    bool showKod = false, showXY = false, showH = false, showTyp = false, showInne = false;
    bool RoundCoordinates = false;
    double FormScale = 0;
    int scale = 0;
    QStringList RapNaglowek, RapStopka;
    bool BazaDzialek = false;
    FontSetup SzkicFont, EdytorFont;
    int MargT = 0, MargB = 0, MargL = 0, MargR = 0, EdPageWidth = 0, EdPageHeight = 0;  // twips
    int Ramki = 0;
    bool DrukDoBufora = false, DottedFrames = false, RTFOutput = false;
    int LocalBufor = 0;
    bool IgnoreEqualXY = false;
    double pr_elips = 0;
    bool RefreshPoints = false;  // set while tasks are recalculated in a batch
    bool SetColumnSize = false;
    int XYHkolizja = 0;  // set while points are imported: 1 keep X and Y, take H; 2 keep H, take X and Y
    QChar DecimalSeparator = u'-';

    // Of the sketch.
    int FreeRadius = 3;
    double PrinterCalibX = 1, PrinterCalibY = 1;
    bool FreeCircle = true, ZoomDirection = false;
    bool MirrorRows = false, MirrorColumns = false;  // on exactly for the local system of Kraków
};

}  // namespace fieldor
