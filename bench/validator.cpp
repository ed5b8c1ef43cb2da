// links: morvel_validator
// Validating 100,000 features, against Xerces-C's own counter (SAXCount, of libxerces-c-samples) where it is installed.
#include "APPS/Morvel/validator/Validator.h"

#include <benchmark/benchmark.h>

#include <QProcess>
#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"

namespace {

constexpr char kSchema[] = R"(<schema xmlns="http://www.w3.org/2001/XMLSchema" targetNamespace="urn:map"
    elementFormDefault="qualified"><element name="map"><complexType><sequence>
    <element name="fence" maxOccurs="unbounded"><complexType><sequence>
    <element name="since" type="dateTime"/>
    <element name="posList"><simpleType><list itemType="double"/></simpleType></element>
    </sequence><attribute name="id" type="ID"/></complexType></element></sequence></complexType></element></schema>)";

struct Map {
    Map() {
        QByteArray text = R"(<map xmlns="urn:map" xmlns:i="http://www.w3.org/2001/XMLSchema-instance")"
                          R"( i:schemaLocation="urn:map map.xsd">)";
        for (int i = 0; i < 100'000; ++i)
            text += "<fence id=\"f" + QByteArray::number(i) + "\"><since>2024-05-06T10:00:00</since>" +
                    "<posList>5796218.90 7483453.27 5796259.20 7483562.08</posList></fence>\n";
        (void)platform::WriteFile(dir.filePath("map.xsd"), kSchema);
        (void)platform::WriteFile(path, text + "</map>");
    }
    const QTemporaryDir dir;
    const QString path = dir.filePath("map.gml");
};

void Validate(benchmark::State& state) {
    const Map map;
    for (auto _ : state)
        if (!morvel::ValidateXmlFile(map.path, map.dir.path(), map.dir.path()).IsValid())
            state.SkipWithError("invalid");
}

void SaxCount(benchmark::State& state) {
    const Map map;
    for (auto _ : state)
        if (QProcess::execute("SAXCount", {"-v=always", "-n", "-s", map.path}) != 0) state.SkipWithError("no SAXCount");
}

BENCHMARK(Validate)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(SaxCount)->UseRealTime()->Unit(benchmark::kMillisecond);

}  // namespace

BENCHMARK_MAIN();
