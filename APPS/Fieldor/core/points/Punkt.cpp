#include "APPS/Fieldor/core/points/Punkt.h"

#include <cmath>
#include <iterator>

#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {
namespace {

struct Extent {
    double Xmin, Xmax, Ymin, Ymax;
    bool Holds(double X, double Y) const { return X > Xmin && X < Xmax && Y > Ymin && Y < Ymax; }
};

// By `nr_strefy`, from 1.
constexpr Extent kZones[] = {
    {5167e3, 5767e3, 4337e3, 4937e3}, {5506e3, 6106e3, 4303e3, 4903e3}, {5699e3, 6299e3, 3201e3, 3801e3},
    {5327e3, 5927e3, 3403e3, 4003e3}, {650e3, 1075e3, 87e3, 387e3},     {50e3, 950e3, 50e3, 950e3},
    {5350e3, 6250e3, 250e3, 750e3},  // of each strip
};
constexpr int kSystem2000 = 7;

bool IsNational(const TSetup& setup) { return setup.nr_strefy >= 1 && setup.nr_strefy <= int(std::size(kZones)); }

bool LiesInZone(int zone, double X, double Y) {
    if (const double strip = std::floor(Y / 1e6); zone == kSystem2000 && strip >= 5 && strip <= 8) Y -= strip * 1e6;
    return kZones[zone - 1].Holds(X, Y);
}

constexpr double kLeastNational = 50e3;  // of all coordinates in all systems

}  // namespace

bool HasPosition(const TSetup& setup, const Punkt& point) {
    const double X = point.X, Y = point.Y;
    if (!IsNational(setup) || (X == 0) == (Y == 0)) return X != 0 || Y != 0;
    return std::abs(X + Y) < kLeastNational;
}

double Apart(const TSetup& setup, const Punkt& a, const Punkt& b) {
    return HasPosition(setup, a) && HasPosition(setup, b) ? std::hypot(a.X - b.X, a.Y - b.Y) : 0;
}

bool IsPlaced(const TSetup& setup, const Punkt& point) {
    if (HasPosition(setup, point)) return true;
    return !IsNational(setup) && (point.typ == 1 || point.typ == 3 || !point.HasHeight());
}

QString NoPosition(const TSetup& setup, const QString& nr) {
    const QString fault = QStringLiteral("Punkt %1 nie ma współrzędnych X, Y").arg(nr);
    return IsNational(setup) ? fault : fault + QStringLiteral(" (początek układu oznacz jako punkt osnowy)");
}

QString WhatIsWrongWithPosition(const TSetup& setup, double X, double Y) {
    if (!IsNational(setup) || (X == 0 && Y == 0)) return {};
    const Extent& zone = kZones[setup.nr_strefy - 1];
    const double someX = zone.Xmax - 1, someY = zone.Ymax - 1;
    if (LiesInZone(setup.nr_strefy, X == 0 ? someX : X, Y == 0 ? someY : Y)) {
        if (X != 0 && Y != 0) return {};
        return QStringLiteral("brak współrzędnej ") + (X == 0 ? u'X' : u'Y');
    }
    if (LiesInZone(setup.nr_strefy, Y, X)) return QStringLiteral("współrzędne X i Y są zamienione");
    return QStringLiteral(
        "współrzędne X, Y nie leżą w układzie obiektu (w obiekcie lokalnym wybierz układ \"Brak redukcji\")");
}

Punkt Completed(const TSetup& setup, Punkt now, const Punkt& old) {
    if (!HasPosition(setup, now)) {
        now.X = old.X;
        now.Y = old.Y;
    }
    if (!now.HasHeight()) now.H = old.H;
    if (now.kod.isEmpty()) now.kod = old.kod;
    return now;
}

Punkt Averaged(const TSetup& setup, const Punkt& old, Punkt now) {
    if (HasPosition(setup, old) && HasPosition(setup, now)) {
        now.X = (old.X + now.X) / 2;
        now.Y = (old.Y + now.Y) / 2;
    }
    if (old.HasHeight() && now.HasHeight()) now.H = (old.H + now.H) / 2;
    return now;
}

}  // namespace fieldor
