// links: cad_tools
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "COMMON/CAD/model/Document.h"
#include "COMMON/CAD/tools/EntityIndex.h"

// Drawings of 10 thousand, 100 thousand and a million entities, side by side. "per entity" grows only by what memory
// costs beyond the processor's caches.
namespace {

using namespace cad;

QString HandleOf(int i) { return QString::number(0x100 + i, 16).toUpper(); }

// In equal parts points, texts, symbols and buildings with four corners, 10 m apart.
Ref<CmDocument> Drawing(int count) {
    const auto document = CmDocument::Create();
    document->SetActiveLayer(u"EGB_Budynki"_qs);
    ICadModelEntities& space = *document->Get_ModelSpace();
    for (int i = 0; i < count; ++i) {
        const TCadPoint3D p{7'500'000.0 + i % 1000 * 10, 5'500'000.0 + i / 1000 * 10, 100};
        const auto at = [&](double dx, double dy) { return TCadPoint3D{p.X + dx, p.Y + dy, p.Z}; };
        Ref<ICadModelEntity> entity;
        switch (i % 4) {
            case 0:
                entity = space.AddPoint(p);
                break;
            case 1:
                entity = space.AddText(QString::number(i), p, 1.8);
                break;
            case 2:
                entity = space.InsertBlock(p, u"GOSP01"_qs, 1, 1, 1, 0);
                break;
            default:
                entity = space.Add3DPoly(std::array{at(0, 0), at(5, 0), at(5, 5), at(0, 5)});
        }
        entity->Set_Handle(HandleOf(i));
        entity->Set_XDataString(u"KOD=BUBD;ID="_qs + QString::number(i));
    }
    return document;
}

void PerEntity(benchmark::State& state) {
    state.counters["per entity"] =
        benchmark::Counter(state.range(0), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}

void Build(benchmark::State& state) {
    double bytes = 0;
    for (auto _ : state) {
        const auto before = mallinfo2();
        const auto document = Drawing(state.range(0));
        const auto after = mallinfo2();
        bytes = double(after.uordblks + after.hblkhd - before.uordblks - before.hblkhd);
        state.PauseTiming();
        const_cast<Ref<CmDocument>&>(document) = nullptr;
        state.ResumeTiming();
    }
    state.counters["bytes per entity"] = bytes / state.range(0);
    PerEntity(state);
}

void Index(benchmark::State& state) {
    const auto document = Drawing(state.range(0));
    for (auto _ : state) {
        state.PauseTiming();
        const auto copy = std::make_shared<CmEntities>(state.range(0));
        for (int i = 0; i < state.range(0); ++i) copy->InternalAdd(document->fModelSpace->BaseItem(i));
        state.ResumeTiming();
        if (!copy->HandleToObject(HandleOf(1))) state.SkipWithError("not found");
        state.PauseTiming();
        copy->Clear();
        state.ResumeTiming();
    }
    PerEntity(state);
}

// Every entity by its handle; one in ten gets a new one on the way.
void FindAndRename(benchmark::State& state) {
    const auto document = Drawing(state.range(0));
    document->HandleToObject(HandleOf(0));  // makes the index
    int round = 0;
    for (auto _ : state) {
        const QString suffix = u"-%1"_qs.arg(++round);
        for (int i = 0; i < state.range(0); ++i) {
            const auto entity = document->fModelSpace->BaseItem(i);
            if (i % 10 == 0) entity->Set_Handle(HandleOf(i) + suffix);
            if (document->HandleToObject(entity->Get_Handle()) != entity) state.SkipWithError("not found");
        }
    }
    PerEntity(state);
}

void SelectInRectangle(benchmark::State& state) {
    const auto document = Drawing(state.range(0));
    const TCadPoint3D min{7'500'100, 5'500'010}, max{7'500'200, 5'500'060};
    for (auto _ : state) {
        const auto set = As<ICadModelSelectionSet>(document->Get_SelectionSets()->Add(u"pick"_qs));
        set->Select(kCrossing, min, max);
        if (set->IsEmpty()) state.SkipWithError("nothing selected");
        set->Delete();
    }
    PerEntity(state);
}

void DeleteHalf(benchmark::State& state) {
    for (auto _ : state) {
        state.PauseTiming();
        auto document = Drawing(state.range(0));
        document->HandleToObject(HandleOf(0));
        state.ResumeTiming();
        document->Get_ModelSpace()->RemoveIf([i = 0](const ICadModelEntity&) mutable { return ++i % 2; });
        state.PauseTiming();
        document = nullptr;
        state.ResumeTiming();
    }
    PerEntity(state);
}

// One question at a time, for object after object as an export asks them.
template <class Question>
void Ask(benchmark::State& state, Question question) {
    const auto document = Drawing(state.range(0));
    ICadModelEntities& space = *document->Get_ModelSpace();
    for (int i = 3; i < space.Count(); i += 4) {
        space.Item(i)->Set_XDataString(u"egb:lokalnyId="_qs + QString::number(i));
        space.Item(i - 2)->Set_XDataString(u"LINK="_qs + HandleOf(i));
    }
    const EntityIndex index(space);
    int i = 3;
    question(space, index, i);
    for (auto _ : state) {
        if (!question(space, index, i)) state.SkipWithError("not found");
        i = (i + 4) % space.Count();
    }
}
bool ByHandle(ICadModelEntities& space, const EntityIndex&, int i) {
    return FindEntityByHandle(space, HandleOf(i), true) != nullptr;
}
bool ByLocalId(ICadModelEntities&, const EntityIndex& index, int i) {
    return !index.FindByLocalId(QString::number(i)).empty();
}
bool Labels(ICadModelEntities& space, const EntityIndex& index, int i) {
    return !index.FindEntityLabels(*space.Item(i), {}).empty();
}
bool Nearest(ICadModelEntities& space, const EntityIndex& index, int i) {
    const TCadPoint3D p = *GetEntityReferencePoint(*space.Item(i));
    return index.Nearby().FindClosest({p.X - 1, p.Y - 1}, {p.X + 1, p.Y + 1}) != nullptr;
}

void Sizes(benchmark::internal::Benchmark* b) { b->RangeMultiplier(10)->Range(10'000, 1'000'000); }

BENCHMARK(Build)->Apply(Sizes)->Unit(benchmark::kMillisecond);
BENCHMARK(Index)->Apply(Sizes)->Unit(benchmark::kMillisecond);
BENCHMARK(FindAndRename)->Apply(Sizes)->Unit(benchmark::kMillisecond);
BENCHMARK(DeleteHalf)->Apply(Sizes)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(Ask, ByHandle, ByHandle)->Apply(Sizes)->Iterations(200'000);
BENCHMARK_CAPTURE(Ask, ByLocalId, ByLocalId)->Apply(Sizes)->Iterations(200'000);
BENCHMARK_CAPTURE(Ask, Labels, Labels)->Apply(Sizes)->Iterations(200'000);
BENCHMARK_CAPTURE(Ask, Nearest, Nearest)->Apply(Sizes)->Iterations(200'000);
BENCHMARK(SelectInRectangle)->Apply(Sizes)->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
