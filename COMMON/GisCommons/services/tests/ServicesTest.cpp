#include <gtest/gtest.h>

#include "COMMON/GisCommons/services/CacheInfo.h"
#include "COMMON/GisCommons/services/GeoportalUtils.h"
#include "COMMON/GisCommons/services/ParcelLookup.h"
#include "COMMON/GisCommons/services/UrlBuilder.h"
#include "COMMON/GisCommons/services/Wkb.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/testing/Print.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

using Reply = LocalServices::Reply;
using Downloader = TMrvGeoportalDownloader;
const QByteArray kReport =
    "<ServiceExceptionReport><ServiceException> Zła warstwa </ServiceException></ServiceExceptionReport>";
const QByteArray kErrorPage = "<html><body><div><p>Przerwa techniczna</p></div></body></html>";

TEST(Geoportal, DescribesAParcel) {
    LocalServices services;
    services.next = {
        {"<FeatureCollection><m><Layer><A Name='Identyfikator działki'>14.7.12/3</A><A Name='Nazwa obrębu'>Górki</A>"
         "<A Name='Gmina'>Żabno</A>"
         "<A Name='KW'>brak informacji</A><A Name='Informacje dodatkowe o działce'>a<BR>b</A>"
         "<A Name='Data publikacji danych'>2024-01-02</A><A Name='Grupa rejestrowa'>7</A>"
         "</Layer></m></FeatureCollection>"},
        {kReport},
        {kErrorPage},
        {"<a><b"},
        {kErrorPage, 503}};
    ParcelDescription parcel;
    ASSERT_EQ(TGeoportalUtils::PobierzDzialkaInfo(486000.5, 637000.25, parcel), 1);
    EXPECT_TRUE(services.requests[0].contains(u"budynki=&bbox=637000.24,486000.50,637000.25,486000.51&width=1"));
    EXPECT_EQ(parcel.Id + parcel.Precinct + parcel.Commune + parcel.LandRegister, u"14.7.12/3GórkiŻabno"_s);
    EXPECT_EQ(parcel.Information,
              u"Grupa rejestrowa: 7\r\nData publikacji danych: 2024-01-02\r\nInformacje dodatkowe o działce: a b"_s);
    for (const int result : {-1, -1, -1, 0}) EXPECT_EQ(TGeoportalUtils::PobierzDzialkaInfo(1, 2, parcel), result);
    EXPECT_EQ(parcel.Id, QString());
}

TEST(Geoportal, TakesOnlyAWholeNumberForAHeight) {
    LocalServices services;
    services.next = {{" 123,45\n"}, {"123.45", 200, Reply::CutShort}, {kErrorPage}, {"nan"}, {""}, {"12", 500}};
    EXPECT_EQ(TGeoportalUtils::PobierzRzednaNMT(486000, 637000.126), 123.45);
    EXPECT_EQ(services.requests[0], u"/nmt/?request=GetHbyXY&x=486000.00&y=637000.13"_s);
    while (!services.next.empty()) EXPECT_EQ(TGeoportalUtils::PobierzRzednaNMT(1, 2), 1e20);
}

TEST(Geoportal, FollowsOnlyLinksToDocuments) {
    LocalServices services;
    const auto fetch = [&](const QString& link) {
        services.next = {
            {"<a/>"}, {"<a/>"}, {"<a><ms:Link_do_pobrania>" + link.toUtf8() + "</ms:Link_do_pobrania></a>"}, {"%PDF"}};
        return QFileInfo(TGeoportalUtils::PobierzOpisTopograficznyPunktuOsnowy(486000, 637000));
    };
    const QFileInfo document = fetch(services.Address() + u"/opisy/a\\..\\12 3.pdf"_s);
    EXPECT_EQ(document.fileName(), u"a_.._12_3.pdf"_s);
    EXPECT_EQ(document.size(), 4);
    EXPECT_TRUE(services.requests[0].contains(u"BBOX=485999.50,636999.50,486000.50,637000.50,urn"));
    for (const QString& link : {services.Address() + u"/a.pdf.exe"_s, u"file://"_s + document.filePath(), QString()})
        EXPECT_EQ(fetch(link).filePath(), QString()) << link.toStdString();
}

TEST(Geoportal, BuildsQueries) {
    EXPECT_EQ(TGeoportalUtils::GetGeoportalWfsGetFeatureQuery(2.5, 3.5, 486000.4, 637000.6, A03_Granice_gmin),
              u"https://mapy.geoportal.gov.pl/wss/service/PZGIK/PRG/WFS/AdministrativeBoundaries?SERVICE=WFS"
              "&REQUEST=GetFeature&VERSION=2.0.0&TYPENAMES=A03_Granice_gmin&TYPENAME=A03_Granice_gmin&STARTINDEX=0"
              "&COUNT=1000&SRSNAME=urn:ogc:def:crs:EPSG::2180&BBOX=2,4,486000,637001,urn:ogc:def:crs:EPSG::2180"_s);
    EXPECT_EQ(TGeoportalUtils::GetGeoportalWfsGetFeatureQuery(1, 2, 3, 4, gwtOsnowaPodstawowa),
              u"https://mapy.geoportal.gov.pl/wss/service/PZGIK/PodstawowaOsnowaGeodezyjnaPozioma/WFS?SERVICE=WFS"
              "&REQUEST=GetFeature&VERSION=2.0.0&TYPENAMES=ms:Bazowa_pozioma&TYPENAME=ms:Bazowa_pozioma"
              "&SRSNAME=urn:ogc:def:crs:EPSG::2180&BBOX=1,2,3,4,urn:ogc:def:crs:EPSG::2180"_s);
    TURLBuilder url(u" http://a/b?x=1&styles=s "_s, u',');
    url.BeginValueArray(u"p"_s).AddValueArray(u"q"_s).AddParamArray(u"l"_s).AddParam(u"styles"_s, {});
    EXPECT_EQ(url.AddParam(u"x"_s, u"2"_s).AddParam(u"n"_s, u"a b"_s).Build(), u"http://a/b?x=2&l=p,q&\"n=a b\""_s);
    EXPECT_EQ(url.GetParam(u"l"_s) + url.GetParam(u"none"_s), u"p,q"_s);
    EXPECT_EQ(ServiceExceptionOf(kReport) + ServiceExceptionOf(kErrorPage), u"Zła warstwa"_s);
}

TEST(Wkb, ReadsRingsInBothByteOrders) {
    TParcelRec parcel;
    DecodeWkbPolygon(u"0103000020840800000100000001000000000000000000F03F0000000000000040"_s, parcel);
    EXPECT_EQ(parcel.srid, 2180);
    EXPECT_EQ(parcel.verices.at(0).at(0), (TParcelRec::Vertex{1, 2}));
    const Outline holed{LocalServices::Rectangle(0, 0, 9, 9),
                        {LocalServices::Rectangle(1, 1, 2, 2), LocalServices::Rectangle(3, 4, 5, 6)}};
    DecodeWkbPolygon(QString::fromLatin1(LocalServices::Wkb({holed}, false)), parcel);
    EXPECT_EQ(parcel.numer_of_verices, (std::vector{5, 5, 5}));
    EXPECT_EQ(parcel.verices.at(2).at(0), (TParcelRec::Vertex{637003, 486004}));
    EXPECT_TRUE(parcel.is_correct);
}

QString NumbersAt(double east, double north, int expectedCode = 0) {
    QStringList numbers;
    const cad::TCadPoint3D p = LocalServices::At(east, north);
    const auto note = [&](const QStringList& other, const Outline&) {
        numbers << Downloader::Field(other, u"parcel"_s);
    };
    EXPECT_EQ(Downloader::GetParcelAtPoint(p.X, p.Y, {}, note), expectedCode);
    return numbers.join(u' ');
}

TEST(ParcelLookup, AsksOnceForEachParcel) {
    LocalServices services;
    services.AddDistrict();
    EXPECT_EQ(NumbersAt(35, 22) + NumbersAt(55, 38) + NumbersAt(45, 30), u"445"_s);
    EXPECT_EQ(NumbersAt(5, 30), u"7 7"_s);
    EXPECT_EQ(NumbersAt(100, 5), u"7 7"_s);
    EXPECT_EQ(services.requests.size(), 3);
    EXPECT_EQ(NumbersAt(70, 30, kServiceRefused), QString());
}

TEST(ParcelLookup, KeepsNothingOfABadReply) {
    LocalServices services;
    const QByteArray good = LocalServices::LookupReply({u"1"_s, {{LocalServices::Rectangle(0, 0, 30, 20)}}});
    const auto changed = [&](int at, const QByteArray& to) { return QByteArray(good).replace(2 + at, to.size(), to); };
    const std::pair<Reply, int> cases[] = {
        {{kReport}, -2},
        {{kErrorPage}, -2},
        {{""}, -2},
        {{"0"}, -2},
        {{good.left(100)}, -2},
        {{good.chopped(30)}, -2},
        {{changed(2, "02")}, -2},                 // a line
        {{changed(18, "FFFFFF7F")}, -2},          // rings
        {{changed(26, "FFFFFFFF")}, -2},          // points
        {{changed(26, "04")}, -2},                // fewer than there are
        {{changed(34, "000000000000F87F")}, -2},  // no number
        {{changed(40, "G")}, -2},
        {{good, 500}, -1},
        {{good, 429}, -2},
        {{"/resp/1", 302}, -2},
        {{good, 200, Reply::CutShort}, -1},
    };
    for (const auto& [reply, code] : cases) {
        SCOPED_TRACE(reply.body.toStdString());
        services.next = {reply};
        EXPECT_EQ(NumbersAt(5, 5, code), QString());
        EXPECT_EQ(Downloader::FindCachedParcel(637005, 486005), -1);
    }
    services.next = {{{}, 200, Reply::Silent}};
    EXPECT_EQ(Downloader::GetParcelAtPoint(1, 2, {}, {}, [&] { return !services.next.empty(); }), kServiceCancelled);
}

TEST(ParcelLookup, AnswersLaterWhenAskedSo) {
    LocalServices services;
    services.AddDistrict();
    for (const auto& [east, expected] : {std::pair{637035, 0}, {637036, 0}, {637070, -2}}) {
        std::optional<int> answer;
        Downloader::GetParcelAtPointAsync(east, 486030, {}, [&](int code, const QStringList*, const Outline* part) {
            EXPECT_EQ(part != nullptr, code == 0);
            answer = code;
        });
        EXPECT_FALSE(answer);
        platform::Clock::The().WaitUntil([&] { return answer.has_value(); }, 20000);
        EXPECT_EQ(answer, expected);
    }
    EXPECT_EQ(services.requests.size(), 2);
}

struct DownloadCache : testing::Test {
    static QString Written(const QString& path, const QByteArray& bytes = "x") {
        QFile file(path);
        EXPECT_TRUE(file.open(QIODevice::WriteOnly));
        file.write(bytes);
        return path;
    }
    static QString Saved(const QString& name, int seconds = 3600) {
        return Written(TCacheInfo::SaveFile(name, QDateTime::currentDateTime().addSecs(seconds)));
    }
    QByteArray IndexText() const {
        QFile file(folder.filePath(u"cache.dat"_s));
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    void Restart() const {
        TCacheInfo::Init(nullptr, folder.path());
        TCacheInfo::Done();
    }
    QTemporaryDir folder;
};

TEST_F(DownloadCache, KeepsValidFilesWithoutAProperEnd) {
    Restart();
    const QString replaced = Saved(u"łąka"_s), kept = Saved(u"łąka"_s), expired = Saved(u"old"_s, -60);
    QFile::remove(Saved(u"gone"_s));
    Restart();
    EXPECT_EQ(TCacheInfo::GetFileName(u"łąka"_s), kept);
    EXPECT_FALSE(QFile::exists(replaced) || QFile::exists(expired));
    QString told;
    TCacheInfo::AddOnDeleteProc(u"gone"_s, [&](const QString& name) { told = name; });
    EXPECT_EQ(TCacheInfo::GetFileName(u"gone"_s), QString());
    EXPECT_EQ(told, u"gone"_s);
    EXPECT_EQ(IndexText().count("\"key\""), 1);
    EXPECT_TRUE(IndexText().contains("\"\\u0142\\u0105ka\""));
}

TEST_F(DownloadCache, KeepsWhatAnotherProgramSaved) {
    Restart();
    const QString theirs = Written(folder.filePath(QString(32, u'A')));
    Written(folder.filePath(u"cache.dat"_s), "[{\"key\":\"b\",\"fn\":\"" + QByteArray(32, 'A') + "\",\"vu\":9e12}]");
    const QString ours = Saved(u"a"_s);
    Restart();
    EXPECT_EQ(TCacheInfo::GetFileName(u"a"_s) + TCacheInfo::GetFileName(u"b"_s), ours + theirs);
}

TEST_F(DownloadCache, ADamagedIndexCostsOnlyTheCache) {
    const QTemporaryDir other;
    const QString foreign = Written(other.filePath(u"operat"_s));
    for (const QByteArray& index :
         {"[{\"key"_ba, "{}"_ba, "[{\"key\":\"a\",\"fn\":\"" + foreign.toUtf8() + "\",\"vu\":9e12}]"}) {
        Written(folder.filePath(u"cache.dat"_s), index);
        const QString stray = Written(folder.filePath(u"stray"_s));
        Restart();
        EXPECT_EQ(TCacheInfo::GetFileName(u"a"_s), QString());
        EXPECT_TRUE(QFile::exists(foreign) && !QFile::exists(stray));
    }
}

}  // namespace
}  // namespace gis
