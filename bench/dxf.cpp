// links: cad_dxf
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/resource.h>

#include <QProcess>
#include <QTemporaryDir>

#include "COMMON/CAD/dxf/DxfReader.h"
#include "COMMON/CAD/dxf/DxfWriter.h"
#include "COMMON/CAD/model/Document.h"

// One generated drawing, read and rewritten by us and by GDAL's programs. Theirs is the time under "Time": the
// processor time of the program. With DXF_IN and DXF_OUT set, that file is rewritten instead and the result is kept.
namespace {

using namespace cad;

const QTemporaryDir kFolder;

void AddEntity(ICadModelEntities& space, int i) {
    const TCadPoint3D p{7'500'000.123 + i % 1000 * 10, 5'500'000.456 + i / 1000 * 10, 100};
    const auto at = [&](double dx, double dy) { return TCadPoint3D{p.X + dx, p.Y + dy, p.Z}; };
    switch (i % 6) {
        case 0:
            return void(space.AddPoint(p));
        case 1:
            return void(space.AddText(u"dz. %1"_qs.arg(i), p, 1.8));
        case 2:
            return void(space.InsertBlock(p, u"GOSP01"_qs, 1, 1, 1, 0));
        case 3:
            return void(space.AddCircle(p, 1.5));
        case 4:
            return void(space.Add3DPoly(std::array{at(0, 0), at(5, 3)}));
        default:
            space.Add3DPoly(std::array{at(0, 0), at(5, 0), at(5, 5), at(0, 5)})->Set_Closed(true);
    }
}

QString Drawing(int count) {
    const QString path = qEnvironmentVariable("DXF_IN", kFolder.filePath(u"%1.dxf"_qs.arg(count)));
    if (QFile::exists(path)) return path;
    const auto document = CmDocument::Create();
    As<ICadModelBlock>(document->Get_Blocks()->Add(u"GOSP01"_qs))->AddPoint({0.5, 0});
    for (int i = 0; i < count; ++i) {
        document->SetActiveLayer(u"Warstwa %1"_qs.arg(i % 20));
        AddEntity(*document->Get_ModelSpace(), i);
    }
    TCadModelDxfWriter writer(document);
    writer.DxfWriterAutoConvertPolyline = true;
    writer.WriteFile(path);
    return path;
}

QString Copy() { return qEnvironmentVariable("DXF_OUT", kFolder.filePath(u"copy.dxf"_qs)); }

double Allocated() { return double(mallinfo2().uordblks + mallinfo2().hblkhd); }

void Read(benchmark::State& state) {
    const QString path = Drawing(state.range(0));
    for (auto _ : state) {
        const double before = Allocated();
        const auto document = CmDocument::Create();
        TCadModelDxfReader(document).ReadDXF(path);
        state.counters["bytes an entity"] = (Allocated() - before) / document->Get_ModelSpace()->Count();
    }
}

void ReadAndWrite(benchmark::State& state) {
    const QString path = Drawing(state.range(0));
    for (auto _ : state) {
        const auto document = CmDocument::Create();
        TCadModelDxfReader(document).ReadDXF(path);
        TCadModelDxfWriter writer(document);
        writer.DxfWriterAutoConvertPolyline = true;
        if (!writer.WriteFile(Copy())) state.SkipWithError("not written");
    }
}

double SecondsOfChildren() {
    rusage usage{};
    getrusage(RUSAGE_CHILDREN, &usage);
    return usage.ru_utime.tv_sec + usage.ru_stime.tv_sec + (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

void Run(benchmark::State& state, const QString& program, const QStringList& arguments) {
    for (auto _ : state) {
        const double before = SecondsOfChildren();
        QProcess process;
        process.start(program, arguments);
        if (!process.waitForFinished(-1) || process.exitCode() != 0)
            state.SkipWithError("GDAL's program failed or is missing");
        state.SetIterationTime(SecondsOfChildren() - before);
    }
}

void OgrInfo(benchmark::State& state) { Run(state, u"ogrinfo"_qs, {u"-al"_qs, u"-so"_qs, Drawing(state.range(0))}); }

void Ogr2Ogr(benchmark::State& state) {
    Run(state, u"ogr2ogr"_qs,
        {u"-f"_qs, u"DXF"_qs, kFolder.filePath(u"gdal%1.dxf"_qs.arg(state.range(0))), Drawing(state.range(0))});
}

void Sizes(benchmark::internal::Benchmark* run) {
    run->Arg(100'000)->Arg(1'000'000)->Iterations(1)->Unit(benchmark::kMillisecond);
}

BENCHMARK(Read)->Apply(Sizes);
BENCHMARK(OgrInfo)->Apply(Sizes)->UseManualTime();
BENCHMARK(ReadAndWrite)->Apply(Sizes);
BENCHMARK(Ogr2Ogr)->Apply(Sizes)->UseManualTime();

}  // namespace

BENCHMARK_MAIN();
