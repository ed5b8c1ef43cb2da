#pragma once
#include <QString>
#include <QStringList>

#include "PLATFORM/text/Angle.h"

namespace fieldor {

// A font as the options keep it; PLATFORM/ui makes a QFont of it.
struct FontSetup {
    QString name = QStringLiteral("Courier New");
    int size = 10;
    int color = 0;  // 0xBBGGRR
    bool bold = false, italic = false, underline = false, strikeout = false;

    bool operator==(const FontSetup&) const = default;
};

// What becomes of a point whose number exists already: the values of the option.
enum CollisionRule : int { kOverwrite, kKeepOld, kAverage, kAsk, kNumberAnew };

// The coordinate system of a job: the values of the option. 1 to 5 are the zones of 1965.
enum CoordinateSystem : int { kNoSystem, kSystem1992 = 6, kSystem2000, kSystemWarszawa, kSystemKrakow };

// The options of the program and of the open job, with the values that they have where no file sets them. Every
// calculation reads them; `ReadOptions` fills them.
struct TSetup {
    int kolizja = kAsk;  // one of CollisionRule
    int autonr = 1;      // the next number: 0 the same, 1 forwards, 2 backwards, 3 empty
    bool autokod = false;
    QString stdKod, stdOperat;
    int naglowek = 0;           // report header: 0 always, 1 once, 2 none, 3 on every page
    int nr_strefy = kNoSystem;  // a CoordinateSystem
    int jk = 1;                 // the AngleUnit of core/geometry
    int m0v = 0;                // zero of the vertical circle: 0 zenith, 1 horizon
    double dm0v = 0;            // its index error, radians
    int jedn_pol = 0;           // areas: 0 square metres, 1 ares, 2 hectares
    int ndig = 2, ndigkt = 4, ndigh = 3, ndigpl = 0, ndigwsp = 4;  // decimals: X and Y, angles, heights, areas, factors
    QString F5, F6, F7, F8, F3, F4;
    bool rap_date = true, rap_czas = false, rap_opis = false;
    double md = 0.02;                                       // a-priori error of a distance, metres
    double mk = platform::Angle::FromGon(0.002).Radians();  // and of an angle, radians
    double m0 = 0.02;
    int rows = 0, cols = 0;
    int comPort = 1;
    QString comPortName;
    int rejestratorIndex = 0, rejestratorIndex2 = 0;
    int WyrTypBledow = 1;      // 0 the constant errors, 1 computed from the next five
    double WyrMCentr = 0.005;  // metres
    double WyrMKier = platform::Angle::FromGon(0.002).Radians();  // radians
    double WyrMAz = platform::Angle::FromGon(0.006).Radians();    // radians
    double WyrMD1 = 0.02, WyrMD2 = 0.02;                          // metres, metres per kilometre
    double mdh = 1;
    bool rap_obiekt = true, rysujElipsy = false;
    int skalaElips = 10;
    bool ObliczHt0 = false, RedukcjaNPM = false;
    double Hsrednie = 0;
    bool Refrakcja = false;
    double KRefrakcji = 0.13;
    bool showKod = true, showXY = true, showH = true, showTyp = false, showInne = false;
    bool RoundCoordinates = false;
    double FormScale = 1;
    int scale = 500;
    QStringList RapNaglowek, RapStopka;
    bool BazaDzialek = false;
    FontSetup SzkicFont, EdytorFont;
    int MargT = 1440, MargB = 1440, MargL = 1440, MargR = 1440, EdPageWidth = 11906, EdPageHeight = 16838;  // twips
    int Ramki = 2;  // frames of report tables: 0 none, 1 vertical lines only, 2 all
    bool DrukDoBufora = false, DottedFrames = false, RTFOutput = true;
    int LocalBufor = 0;
    bool IgnoreEqualXY = false;
    double pr_elips = 1;
    bool SetColumnSize = false;
    QChar DecimalSeparator = u'-';  // neither point nor comma: the system's

    // Of the sketch.
    int FreeRadius = 3;
    double PrinterCalibX = 1, PrinterCalibY = 1;
    bool FreeCircle = true, ZoomDirection = false;
    bool MirrorRows() const { return nr_strefy == kSystemKrakow; }
    bool MirrorColumns() const { return nr_strefy == kSystemKrakow; }
};

}  // namespace fieldor
