#include "APPS/Fieldor/core/points/Punkt.h"

#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {
namespace {
bool IsNational(const TSetup& setup) { return setup.nr_strefy >= 1 && setup.nr_strefy <= 7; }
}  // namespace

bool IsPlaced(const TSetup& setup, const Punkt& point) {
    if (point.HasPosition()) return true;
    return !IsNational(setup) && (point.typ == 1 || point.typ == 3 || !point.HasHeight());
}

QString NoPosition(const TSetup& setup, const QString& nr) {
    const QString fault = QStringLiteral("Punkt %1 nie ma współrzędnych X, Y").arg(nr);
    return IsNational(setup) ? fault : fault + QStringLiteral(" (początek układu oznacz jako punkt osnowy)");
}

Punkt Completed(Punkt now, const Punkt& old) {
    if (!now.HasPosition()) {
        now.X = old.X;
        now.Y = old.Y;
    }
    if (!now.HasHeight()) now.H = old.H;
    if (now.kod.isEmpty()) now.kod = old.kod;
    return now;
}

Punkt Averaged(const Punkt& old, Punkt now) {
    if (old.HasPosition() && now.HasPosition()) {
        now.X = (old.X + now.X) / 2;
        now.Y = (old.Y + now.Y) / 2;
    }
    if (old.HasHeight() && now.HasHeight()) now.H = (old.H + now.H) / 2;
    return Completed(now, old);
}

}  // namespace fieldor
