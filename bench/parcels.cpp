// links: cad_parcels gis_services_testing
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>

#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/parcels/UldkService.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "COMMON/Misc/async/BusMessages.h"
#include "COMMON/Misc/async/MessageBus.h"
#include "bench/Process.h"

// An area is covered with parcels from a server on this machine. The processor time is that of the client and the
// server together, and should grow like the number of parcels.
namespace {

using gis::LocalServices;

constexpr int kColumns = 20;
constexpr double kWidth = 23, kDepth = 41;

// Every second row is shifted, as bricks are laid.
void LayOut(LocalServices& services, int count) {
    for (int i = 0; i < count; ++i) {
        const int row = i / kColumns;
        const double west = (i % kColumns + row % 2 * 0.4) * kWidth, south = row * kDepth;
        services.AddParcel(
            {QString::number(i), {{LocalServices::Rectangle(west, south, west + kWidth, south + kDepth)}}});
    }
}

void CoverArea(benchmark::State& state) {
    using Drawing = misc::TMSB_ICadModelEntitiesWraper;
    const int count = int(state.range(0));
    misc::TMessageBusSubscribers bus;
    bus.Subscribe<Drawing>(Drawing::kTopic,
                           [](Drawing& d) { d.CadModelEntities = std::make_shared<cad::CmEntities>(); });
    for (auto _ : state) {
        LocalServices services;
        LayOut(services, count);
        cad::TPointList area;
        for (const auto& corner : LocalServices::Rectangle(10, 1, kColumns * kWidth - 1, count / kColumns * kDepth - 1))
            area.AddPoint(corner.Y, corner.X);
        cad::TUldkServiceDzialki service;
        service.OnProgressUpdate = [](double, const QString&, bool& goOn) { goOn = true; };
        const auto parcels = std::make_shared<cad::CmEntities>();
        if (service.RunInPolygon(*parcels, area) != 0 || parcels->Count() != count)
            state.SkipWithError("parcels missed");
        state.counters["requests/parcel"] = double(services.requests.size()) / count;
    }
}
BENCHMARK(CoverArea)->Arg(20)->Arg(200)->Arg(2000)->Iterations(1)->MeasureProcessCPUTime()->Unit(
    benchmark::kMillisecond);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    process.Run();
}
