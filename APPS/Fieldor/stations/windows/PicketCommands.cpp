// "Oblicz Pikiety" and "Oblicz Stanowiska": the points that were measured from recorded stations.
#include "APPS/Fieldor/core/data/KeptState.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/KnownRoutine.h"
#include "APPS/Fieldor/core/tasks/windows/ChooseStationsDialog.h"
#include "APPS/Fieldor/stations/Pickets.h"
#include "APPS/Fieldor/stations/windows/StationWalk.h"

namespace fieldor {
namespace {

bool AgreesTo(QStringList doubts) {
    constexpr int kMostTold = 5;  // the log has all
    if (const auto count = doubts.size(); count > kMostTold)
        doubts = doubts.mid(0, kMostTold) << QStringLiteral("... (razem %1)").arg(count);
    return platform::Prompts::The().AskToLose(doubts.join(u'\n') + QStringLiteral("\nLiczyć mimo to ich pikiety ?"));
}

// Stations whose references don't agree wait for one answer. They may agree once others have moved.
void ComputePickets(const KnownRoutine::Call& call) {
    TaskIds doubtful;
    QStringList doubts, moved, otherHeights;
    const auto compute = [&](const TaskIds& stations, Consent consent) {
        return WalkStations(
            call.session, stations,
            {"Obliczanie pikiet", "* Obliczam pikiety pomierzone ze stanowiska: ", [&](const StationTask& station) {
                 const auto computed = ComputePicketCoordinates(station, StationTask::kPicket, consent);
                 if (!computed && !computed.error().isEmpty()) {
                     doubtful.push_back(station.header.Id());
                     doubts << computed.error();
                 }
                 if (!computed) return;
                 SetStateOf(station.header, kChanged, {});
                 station.header.PostIfModified();
                 moved << MovedReferences(station, *computed);
                 if (computed->hasOtherHeight) otherHeights << station.Nr();
             }});
    };
    const TaskIds stations = ChooseStationsOfPickets(call.session);
    {
        const MessageMode collecting(call.session.Mesg(), TMsgType::mtWsad);
        const bool isWhole = compute(stations, Consent::None);
        if (isWhole && moved.isEmpty() && !doubtful.empty() && AgreesTo(doubts)) compute(doubtful, Consent::Given);
    }
    moved.isEmpty() ? TellOtherHeights(call.session, otherHeights) : TellMovedReferences(call.session, moved);
}
const KnownRoutine kPickets("ComputePickets", ComputePickets);

// The log tells the deviations of each. Pickets that rest on wrong ones wait for the user.
const KnownRoutine kStations("ComputeStations", [](const KnownRoutine::Call& call) {
    WalkStations(
        call.session, AllTasks(call.session.Database(), u"STN"),
        {"Obliczanie stanowisk", "* Obliczam punkty pomierzone ze stanowiska: ", [](const StationTask& station) {
             ComputePicketCoordinates(station, StationTask::kReference, Consent::Given);
         }});
});

}  // namespace
}  // namespace fieldor
