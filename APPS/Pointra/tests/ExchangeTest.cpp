#include <QClipboard>
#include <QGuiApplication>
#include <exiv2/exiv2.hpp>

#include "APPS/Pointra/core/ParcelText.h"
#include "APPS/Pointra/testing/Viewer.h"
#include "COMMON/GisCommons/services/testing/LocalServices.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Clock.h"
#include "PLATFORM/testing/LocalServer.h"

using namespace pointra;
using Answer = platform::Prompts::Answer;
using platform::Driver;

TEST_F(Viewer, AFailedOpenOrMergeLeavesTheTable) {
    const QString good = Write("a.txt", "1 10 20 K\n");
    Main().DropFiles({good});
    for (const bool merge : {false, true}) {
        EXPECT_FALSE(Main().DbLoadGeoPntBase(Write("b", "2 1 2\n3 1 x\n"), merge));
        EXPECT_TRUE(driver.Told().join("").contains("linia 2"));
    }
    EXPECT_EQ(Rows(), QStringList("1;10.00;20.00;;K"));
    EXPECT_EQ(Main().CurrentPointFile, good);
    EXPECT_FALSE(Main().TableModified());
}

TEST_F(Viewer, ChangesAreNotDroppedWithoutAQuestion) {
    const QString file = Write("a.txt", "1 10 20 K\n");
    Main().OpenChosenFile(file, false);
    Give("MenuItemSwapXY");
    driver.Reply("porzucić", Answer::No);
    Give("MenuItemNew");
    driver.Reply("porzucić", Answer::No);
    Main().OpenChosenFile(file, false);
    EXPECT_EQ(Rows(), QStringList("1;20.00;10.00;;K"));
}

TEST_F(Viewer, RoundingIsToldAndDoesNotReachTheFileUnasked) {
    Main().OpenChosenFile(Write("cm.txt", "1 5796218.91 7483453.270 118.973\n2 -0.07 0.29\n"), false);
    EXPECT_EQ(Main().Status(), "Ilość punktów: 2");
    const QByteArray millimetres = "1 5796218.90 7483453.271\n";
    Main().OpenChosenFile(Write("mm.txt", millimetres), false);
    EXPECT_TRUE(Main().Status().contains("zaokrąglono"));
    driver.Reply("dokładniejsze", Answer::Cancel);
    SaveAs("mm.txt");
    EXPECT_EQ(Read("mm.txt"), millimetres);
}

TEST_F(Viewer, DegreesKeepTheirDecimals) {
    Main().OpenChosenFile(Write("wgs.txt", "P1 52.304217405 20.754428705 118.97\nP2 52.3 20.75 1\n"), false);
    EXPECT_EQ(Rows(), QStringList({"P1;52.304217405;20.754428705;118.970", "P2;52.300000000;20.750000000;1.000"}));
    EXPECT_EQ(Main().Status(), "Ilość punktów: 2");
    driver.OnDialog("TTranslatePointsFrm", [](Driver& d) { d.Fill("VeX", "0,00001"), d.Press("OK"); });
    Give("MenuItemTranslate");
    EXPECT_EQ(Rows().value(1), "P2;52.300010000;20.750000000;1.000");
    SetRows({"1;52.299217405;20.75", "1;52.299217407;20.75"});
    driver.OnDialog("TCheckPointsFrm", [](Driver& d) { d.Press("RadioButtonAv"), d.Press("OK"); });
    Give("MenuItemCheckPoints");
    EXPECT_EQ(Rows(), QStringList("1;52.299217406;20.750000000"));
}

TEST_F(Viewer, ASavedTableIsNoLongerChanged) {
    Main().OpenChosenFile(Write("a.txt", "1 10 20 K\n2 11 21\n"), false);
    Give("MenuItemSwapXY");
    Select({1});
    SaveAs("part.txt");
    EXPECT_TRUE(Main().TableModified()) << "one of two points";
    Select({});
    SaveAs("whole.txt");
    EXPECT_FALSE(Main().TableModified());
    EXPECT_TRUE(Main().windowTitle().startsWith("whole.txt"));
    EXPECT_EQ(Main().Status(), "Zapisano 2 punktów w pliku whole.txt.");
    driver.OnDialog("TButtonEditSaveDialog", [](Driver& d) {
        EXPECT_EQ(d.Find<QLineEdit>("fileNameEdit").text(), "whole.txt");
        static_cast<QDialog&>(d.Window()).reject();
    });
    Give("MenuItemExportTxt");
    Select({1});
    SaveAs("whole.txt");
    EXPECT_TRUE(Main().TableModified()) << "its file has lost a point";
    Select({});
    driver.OnDialog("TTxtOutSetupFrm", [](Driver& d) { d.Fill("EditFormat", "NYXHK"), d.Press("OK"); });
    Give("MenuItemExportSetup"), Give("MenuItemSwapXY");
    EXPECT_EQ(Main().Status(), "") << "the table has changed since";
    SaveAs("other.txt");
    EXPECT_TRUE(Main().TableModified()) << "X would come back as Y";
    SaveAs("none/x.txt");
    EXPECT_TRUE(driver.Told().join("").contains("none/x.txt"));
}

TEST_F(Viewer, WhatOthersAddedToTheFileIsNotOverwrittenUnasked) {
    const QByteArray theirs = "1 10 20\n2 11 21\n";
    Main().OpenChosenFile(Write("a.txt", "1 10 20\n"), false);
    SaveAs("a.txt");
    QFile file(Write("a.txt", theirs));
    ASSERT_TRUE(file.open(QFile::Append));
    ASSERT_TRUE(file.setFileTime(QDateTime::currentDateTime().addSecs(60), QFile::FileModificationTime));
    file.close();
    driver.Reply("inny program", Answer::Cancel);
    SaveAs("a.txt");
    EXPECT_EQ(Read("a.txt"), theirs);
    driver.ReplyFiles("Zapisz", QStringList(file.fileName()));
    driver.Reply("inny program", Answer::Cancel);
    Give("MenuItemExportGsi16");
    EXPECT_EQ(Read("a.txt"), theirs);
    driver.Reply("inny program", Answer::Yes);
    SaveAs("a.txt"), SaveAs("a.txt");
    EXPECT_EQ(Read("a.txt"), "1 10.00 20.00  \r\n");
}

TEST_F(Viewer, WhatOverflowsGsi8IsOfferedLongWords) {
    const struct {
        const char* row;
        std::optional<Answer> answer;
        QByteArray begins;
    } cases[] = {
        {"1;5796218.90;2", Answer::Cancel, "no file"},
        {"1;5796218.90;2", Answer::No, "110000"},
        {"123456789;1;2", Answer::Yes, "*110000"},
        {"12345678;-99999.999;2", std::nullopt, "110000"},
    };
    for (const auto& c : cases) {
        SetRows({c.row});
        driver.ReplyFiles("Zapisz", QStringList(dir.filePath("a.gsi")));
        if (c.answer) driver.Reply("GSI 16", *c.answer);
        Give("MenuItemExportGsi8");
        EXPECT_TRUE(Read("a.gsi").startsWith(c.begins)) << c.row;
    }
}

TEST_F(Viewer, GeographicFilesAreAskedAboutOnceAndOthersAreNotConverted) {
    const QString gpx = Write("a.gpx", "<gpx><wpt lat='52' lon='21'><name>g</name></wpt></gpx>");
    const auto photo = Exiv2::ImageFactory::create(Exiv2::ImageType::jpeg, dir.filePath("p.jpg").toStdString());
    photo->exifData()["Exif.GPSInfo.GPSLatitude"] = "52/1 30/1 0/1";
    photo->exifData()["Exif.GPSInfo.GPSLongitude"] = "21/1 0/1 36/10";
    photo->writeMetadata();
    driver.OnDialog("TWgsTransformFrm", [](Driver& d) { d.Press("OK"); });
    Main().DropFiles({dir.filePath("p.jpg")});
    driver.Reply("dopisać", Answer::Yes);
    driver.OnDialog("TWgsTransformFrm", [](Driver& d) {
        d.Press("RadioButtonTransform"), d.Choose("ComboBoxDstCS", "2000/7"), d.Press("OK");
    });
    Main().DropFiles({gpx, Write("t.txt", "t 52 21"), gpx});
    EXPECT_EQ(Rows(), QStringList({"p.jpg;52.500000000;21.001000000", "g;5762899.77;7500000.00", "t;52.00;21.00",
                                   "g;5762899.77;7500000.00"}));
}

// The expected coordinates are those of cs2cs 9.1.1.
TEST_F(Viewer, TransformsAndNamesWhatItCannot) {
    misc::AppIniWriteInteger("setup", "XYprec", 3);
    Restart();
    SetRows({"a b;5796218.90;7483453.27;118.9;K", "Rp;;;5", "pół;5796218.90", "daleki;5796218.90;1"});
    driver.OnDialog("TCoordTransformFrm", [](Driver& d) {
        d.Choose("ComboBoxSrcCS", "2000/7"), d.Choose("ComboBoxDstCS", "2000/7");
        EXPECT_FALSE(d.Find("ButtonOK").isEnabled());
        d.Choose("ComboBoxDstCS", "1992"), d.Press("OK");
    });
    Give("MenuItemTransform");
    EXPECT_EQ(Rows(),
              QStringList({"a b;494033.807;619801.699;118.9;K", "Rp;;;5", "pół;5796218.90", "daleki;5796218.90;1"}));
    EXPECT_TRUE(driver.Told().join("").endsWith("pół, daleki"));
}

TEST_F(Viewer, ExportsTheSelectedPoints) {
    SetRows({"Żuraw <&>;5796218.90;7483453.27;118.973;dąb", ";5796259.20;7483562.08", "3;5796218.90;6483453.27"});
    driver.ReplyFiles("Zapisz", QStringList(dir.filePath("a.kml")));
    driver.Reply("Nie rozpoznano układu", Answer::Cancel);
    Give("MenuItemExportKml");
    EXPECT_EQ(Read("a.kml"), "no file");
    Select({1, 2});
    driver.ReplyFiles("Zapisz", QStringList(dir.filePath("a.kml")));
    Give("MenuItemExportKml");
    EXPECT_EQ(Read("a.kml").count("<Placemark>"), 2);
    EXPECT_TRUE(Read("a.kml").contains("20.757428676,52.299217395"));
    driver.OnDialog("TButtonEditSaveDialog", [&](Driver& d) {
        auto& dialog = static_cast<QFileDialog&>(d.Window());
        dialog.selectNameFilter(dialog.nameFilters()[1]);
        d.Find<QLineEdit>("fileNameEdit").setText(dir.filePath("a"));
        static_cast<QDialog&>(dialog).accept();
    });
    Give("MenuItemExportTxt");
    EXPECT_EQ(Read("a.txt"),
              "\xEF\xBB\xBF\"Żuraw <&>\" 5796218.90 7483453.27 118.973 \"dąb\"\r\n5796259.20 7483562.08  \r\n");
    EXPECT_EQ(Main().Status(), "Zapisano 2 punktów w pliku a.txt.");
}

TEST_F(Viewer, PointsThatAFormatHasNoPlaceForAreNamedNotCounted) {
    SetRows({"1;5796218.90;7483453.27", ";5796300;7483500", "Rp;;;5", ""});
    const struct {
        const char *item, *written, *left;
    } cases[] = {{"MenuItemExportGsi16", "Zapisano 2 ", "l.p.=2"},
                 {"MenuItemExportSdr", "Zapisano 1 ", "l.p.=2, Rp"},
                 {"MenuItemExportKml", "Zapisano 2 ", "Rp"}};
    for (const auto& c : cases) {
        driver.ReplyFiles("Zapisz", QStringList(dir.filePath("a")));
        Give(c.item);
        EXPECT_TRUE(Main().Status().startsWith(c.written)) << c.item;
        EXPECT_EQ(driver.Told().join("").section(": ", 1), c.left) << c.item;
    }
}

TEST_F(Viewer, FilesForOtherProgramsAreRefusedNotMisread) {
    for (const char* item : {"MenuItemExportPcx", "MenuItemExportWpt", "MenuItemExportFugawi", "MenuItemExportKml",
                             "MenuItemExportGsi16", "MenuItemExportSdr"}) {
        SetRows({"S-1;5796218.90;7483453.27;118.973;10", "S-2;5796259.20;7483562.08;117.80;20"});
        driver.ReplyFiles("Zapisz", QStringList(dir.filePath("a.txt")));
        Give(item);
        EXPECT_FALSE(Main().DbLoadGeoPntBase(dir.filePath("a.txt"), false)) << item << Read("a.txt").toStdString();
        EXPECT_EQ(driver.Told().size(), 1) << item;
    }
}

TEST_F(Viewer, PointsComeBackEqualFromTheClipboardAndTheCloud) {
    const QStringList points{"1;10.00;20.00;;15",
                             "Rp;;;5.000;stary reper",
                             ";5796259.20;7483562.08;1.000",
                             ";100.25;200.50;3.500",
                             "12;;200.50;-2.500",
                             "13;200.50;;;dąb 30",
                             "7;100.25;200.50;;1.5",
                             "8;100.25;200.50;;-",
                             "11;100.25;200.50;;0.30 dąb",
                             "St 1;100.25;200.50;;30 \"stary\"",
                             "P1;52.304217405;20.754428705;118.970",
                             "P2;52.300000000;20.750000000"};
    const QStringList exchanged{"1;7483453.27;5796218.90"};
    SetRows(exchanged);
    Give("MenuItemSelectAll"), Give("MenuItemCopyPoints"), Give("MenuItemNew"), Give("MenuItemPastePoints");
    EXPECT_EQ(Rows(), exchanged);
    SetRows(points);
    driver.Reply("porzucić", Answer::Yes);
    Give("MenuItemSelectAll"), Give("MenuItemCopyPoints"), Give("MenuItemNew");
    QGuiApplication::clipboard()->setText(QGuiApplication::clipboard()->text());  // another program passes it on
    Give("MenuItemPastePoints");
    EXPECT_EQ(Rows(), points);

    Give("MenuItemCopyToCloud");
    EXPECT_TRUE(driver.Told().join("").startsWith("Nie ustawiono adresu"));
    platform::LocalServer server;
    QByteArray stored;
    server.Answer = [&](const auto& request) -> QByteArray {
        if (request.path == "/info.php") return stored.isEmpty() ? "token=t" : "token=t|files=!!!_shared_points_txt";
        if (request.path == "/download.php") return stored;
        stored = request.body.mid(request.body.indexOf("binary\r\n\r\n") + 10);
        stored.truncate(stored.indexOf("\r\n--"));
        return "ok";
    };
    misc::AppIniWriteString("Cloud", "Address", server.Address());
    Give("MenuItemPasteFromCloud");
    EXPECT_EQ(driver.Told(), QStringList("Brak odpowiedniej zawartości w Halvane Cloud."));
    driver.Reply("porzucić", Answer::Yes);
    Give("MenuItemCopyToCloud"), Give("MenuItemNew"), Give("MenuItemPasteFromCloud");
    EXPECT_EQ(Rows(), points);
    EXPECT_EQ(Main().Status(), "Wstawiono 12 punktów z Halvane Cloud.");

    QGuiApplication::clipboard()->setText("9 5796218.90 7483453.271");
    Give("MenuItemPastePoints");
    EXPECT_TRUE(Main().Status().startsWith("Wstawiono 1 punktów ze schowka. Uwaga: współrzędne zaokrąglono"));
}

TEST_F(Viewer, AnEmptyClipboardHoldsNoPoints) {
    QGuiApplication::clipboard()->clear();
    Give("MenuItemPastePoints");
    EXPECT_EQ(Rows(), QStringList());
}

TEST_F(Viewer, CoordinatesTypedWithACommaAreWrittenLikeTheOthers) {
    SetRows({"1;494033,396;619801.48;138,57", "2;494 033,50;619801.48;;a, b"});
    Give("MenuItemSelectAll"), Give("MenuItemCopyPoints");
    EXPECT_EQ(QGuiApplication::clipboard()->text(), "1 494033.396 619801.48 138.57 \n2 494033.50 619801.48  a, b\n");
}

TEST_F(Viewer, ASilentServiceChangesNothingAndIsTold) {
    gis::LocalServices services;
    SetRows({"1;5796218.90;7483453.27"});
    Main().StringGrid1.GoTo(kColCode, 1);
    for (const char* item : {"MenuItemFillTerrain", "MenuItemFillParcel"}) {
        Give(item);
        EXPECT_TRUE(Main().Status().startsWith("Wystąpił błąd"));
    }
    EXPECT_FALSE(Main().TableModified());
    driver.OnDialog("TPointInfoFrm", [](Driver& d) {
        const auto text = [&] { return d.Find<QTextEdit>("Memo").toPlainText(); };
        EXPECT_TRUE(text().contains("Układ: 2000/7\nSekcja: 7."));
        EXPECT_TRUE(platform::Clock::The().WaitUntil([&] { return text().endsWith("z Geoportalem."); }, 20'000));
        d.Press("OK");
    });
    Give("MenuItemPointInfo");
}

TEST_F(Viewer, AnswersOfTheServicesReachTheTableAndTheWindow) {
    const QByteArray parcel =
        "<FeatureCollection><m><Layer><A Name='Identyfikator działki'>146501_1.0001.15/2</A>"
        "<A Name='Pole pow. w ewidencji gruntów (ha)'>0.125</A>"
        "<A Name='Informacje dodatkowe o działce'>&lt;a href=\"https://example.invalid/1\"&gt;wypis&lt;/a&gt;</A>"
        "</Layer></m></FeatureCollection>";
    gis::LocalServices services;
    services.next = {{"0.0"}, {"118.4"}, {parcel}, {parcel}, {"118.4"}};
    SetRows({"1;5796218.90;7483453.27", "Rp;;;5"});
    Give("MenuItemFillTerrain");
    EXPECT_EQ(Rows(), QStringList({"1;5796218.90;7483453.27", "Rp;;;5"}));
    Give("MenuItemFillTerrain");
    EXPECT_TRUE(services.requests.value(0).endsWith("x=494033.81&y=619801.70"));
    Main().StringGrid1.GoTo(kColCode, 1);
    Give("MenuItemFillParcel");
    EXPECT_EQ(Rows(), QStringList({"1;5796218.90;7483453.27;118.400;146501_1.0001.15/2", "Rp;;;5"}));

    driver.OnDialog("TPointInfoFrm", [](Driver& d) {
        const auto& memo = d.Find<QTextEdit>("Memo");
        platform::Clock::The().WaitUntil([&] { return !memo.toPlainText().endsWith("Moment..."); }, 20'000);
        EXPECT_TRUE(memo.toPlainText().contains("\nwojewództwo: mazowieckie\n")) << "from the register shipped";
        EXPECT_EQ(memo.toPlainText().section("numer działki: ", 1),
                  "15/2\npole pow. w ewidencji gruntów [ha]: 0.1250\nInformacje dodatkowe o działce: wypis\n\n"
                  "Rzędna z NMT: 118.40");
        EXPECT_TRUE(memo.toHtml().contains("href=\"https://example.invalid/1\""));
        d.Press("OK");
    });
    Give("MenuItemPointInfo");
}

TEST_F(Viewer, DescribesAParcelAndFollowsOnlyWebLinks) {
    const ParcelText text = DescribeParcel(
        {.Id = "140501_1.0001.AR_3.15/2",
         .Commune = "Olszynek",
         .Information = "Informacje dodatkowe o działce: <a href=\"file:///x\"></a>"},
        Write("teryt.txt", "head\n14|_|_|_|mazowieckie|woj.|x\n2|5|_|_|obcy|powiat|x\n14|5|_|_|nasz|powiat|x\n"));
    EXPECT_EQ(text.lines.mid(1, 6).join(u'|'),
              "woj.: mazowieckie|powiat: nasz|gmina: Olszynek|numer obrębu: 1|AM: 3|numer działki: 15/2");
    EXPECT_EQ(text.link + text.linkText, "...");
}
