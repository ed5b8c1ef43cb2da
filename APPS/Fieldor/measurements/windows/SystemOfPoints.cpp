#include "APPS/Fieldor/measurements/windows/SystemOfPoints.h"

#include <algorithm>
#include <ranges>

#include "APPS/Fieldor/core/pointlist/AllPoints.h"
#include "APPS/Fieldor/core/services/Options.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "PLATFORM/data/Database.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {
namespace {

bool LiesIn(TSetup setup, int system, const Punkt& point) {
    setup.nr_strefy = system;
    return WhatIsWrongWithPosition(setup, point.X, point.Y).isEmpty();
}

// Nothing: not all points are there, or they have been there before.
std::optional<int> OtherSystem(const TSetup& setup, const std::vector<Punkt>& points, const Punkt& before,
                               std::optional<int> system) {
    const auto areIn = [&](int where) {
        return std::ranges::all_of(points, [&](const Punkt& point) { return LiesIn(setup, where, point); });
    };
    const auto hasStayed = [&](const Punkt& point) {
        return HasPosition(setup, point) && LiesIn(setup, setup.nr_strefy, point);
    };
    if (!system && areIn(kSystem2000)) system = LiesIn(setup, kSystem2000, before) ? setup.nr_strefy : kSystem2000;
    const int now = system.value_or(kNoSystem);
    const bool hasExtent = now != kNoSystem && now <= kSystem2000;
    const bool isWhole = hasExtent ? areIn(now) : std::ranges::none_of(points, hasStayed);
    return isWhole && now != setup.nr_strefy ? std::optional(now) : std::nullopt;
}

}  // namespace

void OfferSystemOfPoints(Session& session, const Punkt& before, std::optional<int> system) {
    const auto now = OtherSystem(session.Setup(), AllPoints(session.Database()), before, system);
    const auto question =
        QStringLiteral("Wszystkie punkty leżą teraz w innym układzie. Zmienić układ obiektu na \"%1\" ?");
    if (!now || !platform::Prompts::The().AskYesNo(question.arg(SystemNames()[*now]))) return;
    session.Setup().nr_strefy = *now;
    if (const auto saved = session.SaveOptions(); !saved) platform::Prompts::The().Tell(saved.error());
    session.Database().AllChanged();  // open windows show it
    if (session.OnOptionsChanged) session.OnOptionsChanged();
}

}  // namespace fieldor
