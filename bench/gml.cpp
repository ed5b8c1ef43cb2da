// links: morvel_gml
#include <benchmark/benchmark.h>
#include <malloc.h>
#include <sys/resource.h>

#include <QFileInfo>
#include <QProcess>
#include <QTemporaryDir>

#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/catalogue/TemplateFile.h"
#include "APPS/Morvel/gml/BaseMapImport.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GmlReader.h"
#include "APPS/Morvel/gml/GmlWriter.h"
#include "COMMON/CAD/model/Entities.h"

// A generated map of buildings, pipes and their heights, all with labels. The time of ogrinfo is that under "Time": its
// processor time. To be run in the top folder of the sources, for the catalogue.
namespace {

using namespace cad;
using namespace morvel;

const QTemporaryDir kFolder;

const TCadObjTemplateBase& Templates() {
    misc::SetGesutSchemaVersion(3);
    static const auto grid = TMorvelCsvGrid::Read("APPS/Morvel/program/Mapa2021/Obiekty.csv").value();
    return grid.Templates();
}

void AddObject(CmEntities& map, int i) {
    const char* codes[] = {"OTBU", "SUWP", "SURZ"};
    const TCadObjTemplate* t = nullptr;
    for (const TCadObjTemplate& one : Templates())
        if (!t && one.Code == QLatin1String(codes[i % 3])) t = &one;
    const double x = 7'500'000.25 + i % 300 * 20, y = 5'800'000.75 + i / 300 * 20;
    const TCadPoint3DArray corners{{x, y}, {x + 10, y}, {x + 10, y + 8}, {x, y + 8}};
    const Ref<ICadModelEntity> object =
        i % 3 == 2 ? Ref<ICadModelEntity>(map.InsertBlock(corners[0], {}, 1, 1, 1, 0)) : map.Add3DPoly(corners);
    if (i % 3 == 0) As<ICadModelPolylineEntity>(object)->Set_Closed(true);
    const QString own[] = {"", ";srednica=110;rzednaObiektu=" + QString::number(i + 1), ";rzednaGory=210.15"};
    object->Set_Handle(QString::number(i));
    object->Set_XDataString(TXdAttributes::GetDefaultStrForNewEntity(*t) + own[i % 3]);
    TCadModelRulesProcessor::ApplyPropsToEntity(EntityPropsOf(*t), *object);
    map.AddText("opis", {x + 5, y + 4}, 1)->Set_XDataString("LINK=" + object->Get_Handle());
}

void Write(const QString& path, const Ref<CmEntities>& map, const Ref<CmEntities>& source = {}) {
    WriteGmlFile(path, map, source, kGmlOwn, "500", "GESUT,BDOT500", "urn:ogc:def:crs:EPSG::2178",
                 GmCreateExportRules(Templates()))
        .value();
    ExchangeReport::The().Clear();
}

QString FileOf(int objects) {
    const QString path = kFolder.filePath(QString::number(objects) + ".gml");
    if (QFileInfo::exists(path)) return path;
    const auto map = std::make_shared<CmEntities>();
    for (int i = 0; i < objects; ++i) AddObject(*map, i);
    Write(path, map);
    return path;
}

Ref<CmEntities> Imported(const QString& path, bool isSource = false) {
    const auto map = std::make_shared<CmEntities>();
    ImportBaseMapGml(path, map, GmCreateImportRules(Templates()).rules, 1, 1, isSource, {}, kGmlNotDetectedYet, 500);
    return map;
}

rusage Usage(int who) {
    rusage usage;
    getrusage(who, &usage);
    return usage;
}

double SecondsOfChildren() {
    const rusage u = Usage(RUSAGE_CHILDREN);
    return u.ru_utime.tv_sec + u.ru_stime.tv_sec + (u.ru_utime.tv_usec + u.ru_stime.tv_usec) / 1e6;
}

// Else the small map would fit into memory that an earlier run has touched, and only the large one pay for new pages.
void StartCold() { malloc_trim(0); }

void Read(benchmark::State& state) {
    const QString path = FileOf(state.range());
    StartCold();
    for (auto _ : state) {
        TCadModelGmlReader reader(std::make_shared<CmEntities>());
        reader.gmlCsNotChecked = false;
        reader.ReadFile(path);
    }
}

void OgrInfo(benchmark::State& state) {
    const QString path = FileOf(state.range());
    for (auto _ : state) {
        const double before = SecondsOfChildren();
        QProcess process;
        process.start("ogrinfo", {"-ro", "-al", "-so", "-oo", "DOWNLOAD_SCHEMA=NO", path});
        if (!process.waitForFinished(-1) || process.exitCode() != 0) return state.SkipWithError("ogrinfo failed");
        state.SetIterationTime(SecondsOfChildren() - before);
    }
}

void Import(benchmark::State& state) {
    const QString path = FileOf(state.range());
    StartCold();
    for (auto _ : state) Imported(path);
    state.counters["peak MB"] = Usage(RUSAGE_SELF).ru_maxrss / 1024;
}

void Export(benchmark::State& state) {
    const auto map = Imported(FileOf(state.range()));
    StartCold();
    for (auto _ : state) Write(kFolder.filePath("out.gml"), map);
    state.counters["peak MB"] = Usage(RUSAGE_SELF).ru_maxrss / 1024;
}

void ExportDifference(benchmark::State& state) {
    const auto map = Imported(FileOf(state.range()));
    StartCold();
    for (auto _ : state) Write(kFolder.filePath("out.gml"), map, Imported(FileOf(state.range()), true));
    state.counters["peak MB"] = Usage(RUSAGE_SELF).ru_maxrss / 1024;
}

void Sizes(benchmark::internal::Benchmark* b) {
    b->Arg(10'000)->Arg(100'000)->Iterations(1)->Unit(benchmark::kMillisecond);
}

BENCHMARK(Read)->Apply(Sizes);
BENCHMARK(OgrInfo)->Apply(Sizes)->UseManualTime();
BENCHMARK(Import)->Apply(Sizes);
BENCHMARK(Export)->Apply(Sizes);
BENCHMARK(ExportDifference)->Apply(Sizes);

}  // namespace

BENCHMARK_MAIN();
