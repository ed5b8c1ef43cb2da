// links: cad_tools
#include <benchmark/benchmark.h>

#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/CAD/tools/DuplicateEntities.h"
#include "COMMON/CAD/tools/EntityQueries.h"

// Drawings of 10 thousand, 100 thousand and a million entities, side by side: "per entity" must hardly grow.
namespace {

using namespace cad;

// In equal parts points, texts, symbols and buildings, 10 m apart; every tenth stands there twice.
Ref<ICadModelEntities> Drawing(int count) {
    const auto space = std::make_shared<CmEntities>(count);
    for (int i = 0; i < count; ++i) {
        const int place = i % 10 ? i : std::max(i - 4, 0);
        const TCadPoint3D p{7'500'000.0 + place % 1000 * 10, 5'500'000.0 + place / 1000 * 10, 100};
        const auto at = [&](double dx, double dy) { return TCadPoint3D{p.X + dx, p.Y + dy, p.Z}; };
        Ref<ICadModelEntity> entity;
        switch (place % 4) {
            case 0:
                entity = space->AddPoint(p);
                break;
            case 1:
                entity = space->AddText(QString::number(place), p, 1.8);
                break;
            case 2:
                entity = space->InsertBlock(p, u"GOSP01"_qs, 1, 1, 1, 0);
                break;
            default:
                entity = space->Add3DPoly(std::array{at(0, 0), at(5, 0), at(5, 5), at(0, 5)});
        }
        entity->Set_Handle(QString::number(0x100 + i, 16).toUpper());
    }
    return space;
}

void Per(benchmark::State& state, const char* what, double count) {
    state.counters[what] =
        benchmark::Counter(count, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void Duplicates(benchmark::State& state) {
    const auto drawing = Drawing(int(state.range(0)));
    for (auto _ : state)
        if (FindDuplicateEntities(*drawing, {.SameLayer = true})->Count() != state.range(0) / 10 - 1)
            state.SkipWithError("not all found");
    Per(state, "per entity", double(state.range(0)));
}

// As where one point was stored again and again.
void DuplicatesOfOne(benchmark::State& state) {
    const auto drawing = std::make_shared<CmEntities>();
    for (int i = 0; i < state.range(0); ++i) drawing->AddPoint({1, 1});
    for (auto _ : state) benchmark::DoNotOptimize(FindDuplicateEntities(*drawing, {}));
    Per(state, "per entity", double(state.range(0)));
}

void PrepareNearest(benchmark::State& state) {
    const auto drawing = Drawing(int(state.range(0)));
    for (auto _ : state) NearbyEntities nearby(*drawing);
    Per(state, "per entity", double(state.range(0)));
}

void Nearest(benchmark::State& state) {
    const auto drawing = Drawing(int(state.range(0)));
    const NearbyEntities nearby(*drawing);
    constexpr int kPlaces = 1000;
    for (auto _ : state)
        for (int i = 0; i < kPlaces; ++i) {
            const double x = 7'500'000.0 + i * 7919 % 1000 * 10, y = 5'500'000.0 + i * 104729 % state.range(0) / 100;
            if (!nearby.FindClosest({x - 15, y - 15}, {x + 15, y + 15})) state.SkipWithError("nothing there");
        }
    Per(state, "per place", kPlaces);
}

void GroupAndFlatten(benchmark::State& state) {
    const auto drawing = Drawing(int(state.range(0)));
    for (auto _ : state) {
        for (int i = 0; i < drawing->Count(); ++i)
            if (i % 4) drawing->Item(i)->Set_XDataString(u"LINK="_qs + drawing->Item(i - i % 4)->Get_Handle());
        GroupLinkedEntitiesIntoComplexes(drawing);
        FlattenComplexEntities(drawing);
    }
    Per(state, "per entity", double(state.range(0)));
}

constexpr int kSizes[] = {10'000, 100'000, 1'000'000};
void Sizes(benchmark::internal::Benchmark* bench) {
    for (const int size : kSizes) bench->Arg(size);
    bench->Unit(benchmark::kMillisecond);
}

BENCHMARK(Duplicates)->Apply(Sizes);
BENCHMARK(DuplicatesOfOne)->Apply(Sizes);
BENCHMARK(PrepareNearest)->Apply(Sizes);
BENCHMARK(Nearest)->Apply(Sizes);
BENCHMARK(GroupAndFlatten)->Apply(Sizes);

}  // namespace

BENCHMARK_MAIN();
