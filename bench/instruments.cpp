// links: fieldor_recorder
//
// An instrument's file, from the disk into the job, beside bare statements that insert the same rows. Processor time;
// look at "ratio", and at "growth" from 10,000 to 100,000 observations.
#include <benchmark/benchmark.h>

#include <QCoreApplication>
#include <QTemporaryDir>
#include <ctime>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/exchange/recorder/Parsers.h"
#include "PLATFORM/text/TextFile.h"
#include "bench/Process.h"

using namespace fieldor;

namespace {

constexpr int kSights = 100'000, kSightsOfStation = 200;

// In each text, %s is the number of the station, then that of the target.
struct Family {
    int instrument;
    QStringView beginning, station, sight, stationEnd, end;
};
constexpr Family kColumns{48, u"00NMSDR33 V04-04.02 000000-000-00 00:00 211111\n",
                          u"02TP%-16s1000.500        2000.250        110.000         1.550\n03NM1.600\n",
                          u"09F1%-16s%-16s120.500         99.12345        180.12345       BUD\n"};
constexpr Family kCommas{41, u"", u"ST,%s,,,,1.550\n", u"SS,%0.0s%s,1.600,120.500,180.1234,99.1234,10:20:30,BUD\n"};
constexpr Family kLabels{43, u"", u"2=%s\n3=1.550\n", u"5=%0.0s%s\n4=BUD\n6=1.600\n7=180.1234\n8=99.1234\n9=120.500\n"};
constexpr Family kJobXml{40,
                         u"<JOBFile>\n",
                         u"<StationRecord><StationName>%s</StationName></StationRecord>\n",
                         u"<PointRecord>\n<Name>%0.0s%s</Name>\n<Code>BUD</Code>\n<Circle>\n"
                         u"<HorizontalCircle>180.1234</HorizontalCircle>\n<VerticalCircle>89.1234</VerticalCircle>\n"
                         u"<EDMDistance>120.5</EDMDistance>\n</Circle>\n</PointRecord>\n",
                         u"",
                         u"</JOBFile>\n"};
constexpr Family LandXml(int instrument) {
    return {instrument,
            u"<LandXML><Survey>\n",
            u"<InstrumentSetup stationName=\"%s\" instrumentHeight=\"1.55\">\n",
            u"<RawObservation horizAngle=\"180.1234\" zenithAngle=\"99.1234\" slopeDistance=\"120.5\" "
            u"targetHeight=\"1.6\">\n<TargetPoint name=\"%0.0s%s\"/>\n</RawObservation>\n",
            u"</InstrumentSetup>\n",
            u"</Survey></LandXML>\n"};
}

// With the coordinates that the instrument has computed.
constexpr Family kPlaced{9, u"", u"110001+%8s 84..10+00200000 85..10+00100000 86..10+00050000 88..10+00001550\n",
                         u"110002+%0.0s%8s 21.102+18012340 22.102+09912340 31..00+00120500 87..10+00001600 "
                         u"81..10+00200000 82..10+00220500 83..10+00051000\n"};

double Seconds(const auto& work) {
    const std::clock_t begin = std::clock();
    work();
    return double(std::clock() - begin) / CLOCKS_PER_SEC;
}

struct EmptyJob {
    QTemporaryDir dir;
    Session session;
    EmptyJob() {
        CreateJobTables(dir.path());
        session.OpenJob(dir.path());
    }
};

double Bare(bool hasPoints) {
    EmptyJob job;
    platform::Database& db = job.session.Database();
    return Seconds([&] {
        platform::Command command(db);
        db.Writing();
        platform::Statement& insert =
            db.Sql("insert into DETAIL (Master, Nr, Nr1, Type, F1, F2, F3, F4) values (?, ?, ?, 0, ?, ?, ?, ?)");
        for (int i = 0; i < kSights; ++i) {
            const QString nr = QString::number(i);
            insert.Bind(1, std::int64_t(i / kSightsOfStation)).Bind(2, QStringView(nr)).Bind(3, QStringView(u"BUD"));
            insert.Bind(4, 180.1234).Bind(5, 120.5).Bind(6, 99.1234).Bind(7, 1.6).Run();
        }
        platform::Statement& point = db.Sql("insert into POINTS (NrNum, Nr, X, Y, H) values (?, ?, 220.5, 200, 51)");
        for (int i = 0; hasPoints && i < kSights; ++i) {
            const QString nr = QString::number(i);
            point.Bind(1, std::int64_t(i)).Bind(2, QStringView(nr)).Run();
        }
        command.Commit();
    });
}

double Import(const Family& family, int sights) {
    QString text = family.beginning.toString();
    for (int first = 0; first < sights; first += kSightsOfStation) {
        const QString station = u'S' + QString::number(first);
        text += platform::Format(family.station, {station});
        for (int i = first; i < first + kSightsOfStation; ++i)
            text += platform::Format(family.sight, {station, QString::number(i)});
        text += family.stationEnd;
    }
    EmptyJob job;
    const QString file = job.dir.filePath(QStringLiteral("raw.txt"));
    platform::WriteTextFile(file, text + family.end.toString()).value();
    const MessageMode batch(job.session.Mesg(), TMsgType::mtWsad);
    const double seconds = Seconds(
        [&] { ReadInstrumentFile(job.session, Instruments()[family.instrument], DataKind::Observations, file); });
    const bool hasMore = family.instrument == kJobXml.instrument || family.instrument == kPlaced.instrument;
    if (job.session.Mesg().Lines.size() != 2 * sights / kSightsOfStation + 1 + hasMore) std::abort();
    return seconds;
}

// Each evening, the instrument hands over all that it has measured so far.
double ReadAgain(int sights) {
    QByteArray text;
    for (int i = 0; i < sights; ++i) {
        const QByteArray nr = QByteArray::number(i + 1).rightJustified(8, '0');
        if (i % kSightsOfStation == 0) text += "110001+" + nr + " 84..10+00200000 85..10+00100000 88..10+00001550\n";
        text += "110002+" + nr + " 21.102+" + nr + " 22.102+09912340 31..00+" + nr + '\n';
    }
    EmptyJob job;
    const QString file = job.dir.filePath(QStringLiteral("raw.gsi"));
    platform::WriteTextFile(file, QString::fromLatin1(text)).value();
    const MessageMode batch(job.session.Mesg(), TMsgType::mtWsad);
    const auto read = [&] {
        ReadInstrumentFile(job.session, Instruments()[kPlaced.instrument], DataKind::Observations, file);
    };
    read();
    return Seconds(read);
}

void Repeated(benchmark::State& state) {
    for (auto _ : state) {
        const double small = ReadAgain(kSights / 10), large = ReadAgain(kSights);
        state.counters["growth"] = large / small;
        state.counters["seconds"] = large;
    }
}

void Reading(benchmark::State& state, const Family& family) {
    for (auto _ : state) {
        const double bare = Bare(family.instrument == kPlaced.instrument), small = Import(family, kSights / 10),
                     large = Import(family, kSights);
        state.counters["ratio"] = large / bare;
        state.counters["growth"] = large / small;
        state.counters["seconds"] = large;
    }
}
BENCHMARK_CAPTURE(Reading, Columns, kColumns)->Iterations(1);
BENCHMARK_CAPTURE(Reading, Commas, kCommas)->Iterations(1);
BENCHMARK_CAPTURE(Reading, Labels, kLabels)->Iterations(1);
BENCHMARK_CAPTURE(Reading, JobXml, kJobXml)->Iterations(1);
BENCHMARK_CAPTURE(Reading, Placed, kPlaced)->Iterations(1);
BENCHMARK_CAPTURE(Reading, LandXmlByTags, LandXml(31))->Iterations(1);
BENCHMARK_CAPTURE(Reading, LandXmlAsTree, LandXml(17))->Iterations(1);
BENCHMARK(Repeated)->Iterations(1);

}  // namespace

int main(int argc, char** argv) {
    const BenchProcess<QCoreApplication> process(argc, argv);
    process.Run();
}
