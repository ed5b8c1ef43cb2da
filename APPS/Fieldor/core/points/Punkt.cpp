#include "APPS/Fieldor/core/points/Punkt.h"

namespace fieldor {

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
