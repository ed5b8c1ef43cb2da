// links: misc_attributes cad_codes
#include <benchmark/benchmark.h>

#include "COMMON/CAD/codes/HandleReferences.h"
#include "COMMON/Misc/attributes/XData.h"

namespace {

// 500 characters, 20 items, a group and an escaped text among them.
QString AttributeString() {
    QString text = u"KOD=BUBD;ADRES=(miejscowosc=Lipno;ulica=Polna);OPIS=dom #$28stary#$29"_qs;
    for (int i = 0; text.size() < 500; ++i) text += QStringLiteral(";egb:atrybut%1=warto\u015b\u0107 %1").arg(i);
    return text;
}

void SplitAndRewrite(benchmark::State& state) {
    const QString text = AttributeString();
    for (auto _ : state) {
        QString rewritten;
        for (const misc::XDataItem& item : misc::SplitXDataToKeysValues(text))
            misc::AppendXDataValueQualified(rewritten, item.Key, item.Qualifier, item.Value);
        if (rewritten != text) state.SkipWithError("the text changed");
        benchmark::DoNotOptimize(rewritten);
    }
    state.counters["s for 100000 texts"] =
        benchmark::Counter(1e-5, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(SplitAndRewrite)->Unit(benchmark::kMicrosecond);

void RemapHandles(benchmark::State& state) {
    cad::THandleDictionary dictionary({u"1F"_qs, u"A1"_qs}, {u"A1"_qs, u"1F"_qs});
    QString text = AttributeString() + u";LINK=1F|2B;ges:obiekt=A1"_qs;
    for (auto _ : state) benchmark::DoNotOptimize(cad::RemapXDataHandlesByDictionary(text, dictionary));
    state.counters["s for 100000 texts"] =
        benchmark::Counter(1e-5, benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
BENCHMARK(RemapHandles)->Unit(benchmark::kMicrosecond);

void ReadLast(benchmark::State& state) {
    const QString text = AttributeString();
    for (auto _ : state) benchmark::DoNotOptimize(misc::GetXDataValue(text, u"egb:atrybut14"));
}
BENCHMARK(ReadLast);

void SetFirst(benchmark::State& state) {
    QString text = AttributeString();
    for (auto _ : state) misc::SetXDataValue(text, u"KOD"_qs, u"BUBX"_qs);
}
BENCHMARK(SetFirst);

}  // namespace

BENCHMARK_MAIN();
