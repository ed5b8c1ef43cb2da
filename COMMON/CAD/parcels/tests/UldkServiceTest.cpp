#include <gtest/gtest.h>

#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/parcels/UldkService.h"
#include "COMMON/GisCommons/services/Endpoints.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "COMMON/Misc/async/BusMessages.h"
#include "COMMON/Misc/async/MessageBus.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/testing/Print.h"

using namespace Qt::StringLiterals;
using gis::LocalServices;

namespace cad {
namespace {

// From east and north of the district's corner.
TPointList Surveyed(std::initializer_list<std::pair<double, double>> points) {
    TPointList list;
    for (const auto& [east, north] : points)
        list.AddPoint(LocalServices::kCorner.Y + north, LocalServices::kCorner.X + east);
    return list;
}

struct ParcelService : testing::Test {
    ParcelService() {
        platform::Clock::Use(&clock);
        services.AddDistrict();
        using Question = misc::TMSB_ICadModelEntitiesWraper;
        bus.Subscribe<Question>(Question::kTopic, [this](Question& question) { question.CadModelEntities = drawing; });
        service.OnProgressUpdate = [this](double, const QString& text, bool& goOn) {
            lastStep = text;
            goOn = !stop();
        };
    }
    ~ParcelService() override { platform::Clock::Use(nullptr); }

    QString Numbers() const {
        QStringList numbers;
        for (const auto& entity : *target) numbers << misc::GetXDataValue(entity->Get_XDataString(), u"label");
        numbers.sort();
        return numbers.join(u' ');
    }

    platform::StandingClock clock;
    LocalServices services;
    misc::TMessageBusSubscribers bus;
    const Ref<ICadModelEntities> drawing = std::make_shared<CmEntities>(), target = std::make_shared<CmEntities>();
    TUldkServiceDzialki service;
    std::function<bool()> stop = [] { return false; };
    QString lastStep;
    TPointList across = Surveyed({{5, 10}, {90.5, 10}});
};

TEST_F(ParcelService, DrawsTheParcelAtAPoint) {
    ASSERT_EQ(service.RunInPoint(*target, Surveyed({{35, 22}})), 0);
    const auto parcel = As<ICadModelPolylineEntity>(target->Item(0));
    EXPECT_EQ(parcel->Get_XDataString(),
              u"KOD=GPDZI;id_localid=149901_2.0007.4;label=4;NAZWA_WOJ=mazowieckie;NAZWA_POWIATU=powiat łąkowy;"
              "NAZWA_GMINY=Żabno;NAZWA_OBREBU=Górki (Dolne);NUMER_DZIALKI=4"_s);
    EXPECT_EQ(parcel->CoordinatesCount(), 4);
    EXPECT_EQ(parcel->Get_Vertex(0), LocalServices::At(30, 20));
    EXPECT_EQ(parcel->Interiors()->Count(), 1);
    EXPECT_EQ(service.RunInPoint(*target, Surveyed({{70, 30}})), gis::kServiceRefused);
}

TEST_F(ParcelService, ALineMissesNeitherANarrowParcelNorTheLast) {
    QStringList identifiers;
    ASSERT_EQ(service.RunOnLine(*target, across, &identifiers), 0);
    EXPECT_EQ(Numbers(), u"1 2 3 7 7"_s);
    EXPECT_EQ(identifiers.size(), 4);
    EXPECT_EQ(services.requests.size(), 4);
    EXPECT_NEAR(across.GetY(1), 637030.6, 1e-6);
    EXPECT_FALSE(service.HasMetGaps());
}

TEST_F(ParcelService, ALineGoesThroughAnEnclaveAndOverAGap) {
    TPointList line = Surveyed({{32, 31}, {119, 31}});
    ASSERT_EQ(service.RunOnLine(*target, line), 0);
    EXPECT_EQ(Numbers(), u"4 5 8/1 8/2"_s);
    EXPECT_TRUE(service.HasMetGaps());
    line = Surveyed({{62, 30}, {80, 30}});
    EXPECT_EQ(service.RunOnLine(*target, line), gis::kServiceRefused);
}

TEST_F(ParcelService, APolygonGetsAllButWhatIsDrawn) {
    const auto drawn = drawing->Add3DPoly(LocalServices::Rectangle(30, 0, 90, 20));
    drawn->Set_LayerName(kParcelLayer);
    drawn->Set_XDataString(u"KOD=GPDZI"_s);
    TPointList polygon = Surveyed({{2, 2}, {2, 58}, {118, 58}, {118, 2}});
    ASSERT_EQ(service.RunInPolygon(*target, polygon), 0);
    service.Clean(*target);
    EXPECT_EQ(Numbers(), u"1 2 4 5 7 7 8/1 8/2 9"_s);
}

TEST_F(ParcelService, RetriesARefusalTwentyTimes) {
    services.next.assign(20, {"<html>Przerwa</html>"});
    EXPECT_EQ(service.RunOnLine(*target, across), 0);
    EXPECT_EQ(clock.Milliseconds(), 83000);
    TPointList line = Surveyed({{5, 50}, {9, 50}});
    services.next.assign(21, {"-1 błąd serwera"});
    EXPECT_EQ(service.RunOnLine(*target, line), gis::kServiceRefused);
    EXPECT_EQ(lastStep, u"Pobieram działki (krok nr 1, próba 21)"_s);
    services.next = {{"", 502}};
    EXPECT_EQ(service.RunOnLine(*target, line), gis::kServiceUnreachable);
}

TEST_F(ParcelService, StopsAtOnceInARetryAndInARequest) {
    services.next = {{"?"}};
    stop = [&] { return clock.Milliseconds() >= 100; };
    EXPECT_EQ(service.RunOnLine(*target, across), gis::kServiceCancelled);
    EXPECT_EQ(clock.Milliseconds(), 100);
    services.next = {{"", 200, LocalServices::Reply::Silent}};
    stop = [&] { return services.next.empty(); };
    EXPECT_EQ(service.RunOnLine(*target, across), gis::kServiceCancelled);
    EXPECT_EQ(services.requests.size(), 2);
}

}  // namespace
}  // namespace cad
