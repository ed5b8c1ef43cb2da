#include <QClipboard>
#include <QLineEdit>
#include <QPrintDialog>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QTextList>

#include "APPS/Fieldor/core/reports/ReportWriter.h"
#include "APPS/Fieldor/core/reports/windows/ReportEditorWindow.h"
#include "PLATFORM/system/Abort.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/ui/MdiFrame.h"
#include "PLATFORM/ui/testing/Driver.h"

using namespace fieldor;
using namespace Qt::StringLiterals;
using platform::Driver;
using platform::Prompts;

namespace {

struct EdytorTest : testing::Test {
    Driver driver;
    QTemporaryDir job;
    TSetup setup;
    Formats formats{setup};
    ReportWriter report{setup, formats};
    TFEdytor edytor{setup, [this] { return TFEdytor::OpenJob{job.path()}; }, nullptr};

    EdytorTest() {
        setup.LocalBufor = 1;
        setup.naglowek = 2;
        setup.DecimalSeparator = u'.';
        report.Desk = [this] { return &edytor; };
        driver.Use(edytor);
    }
    RichTextView& View() { return driver.Find<RichTextView>("WPRichText"); }
    QString Lines() { return PlainText(platform::BlocksOf(edytor.Text().Body()), u"\t"); }
    std::vector<platform::TextTable> Tables() {
        std::vector<platform::TextTable> tables;
        for (const auto& block : platform::BlocksOf(edytor.Text().Body()))
            if (const auto* table = std::get_if<platform::TextTable>(&block)) tables.push_back(*table);
        return tables;
    }
    void Change() {
        View().moveCursor(QTextCursor::Start);
        View().insertPlainText(u"zmiana"_s);
    }
    void Open(const QString& name) {
        driver.ReplyFiles(u"Otwórz"_s, {{job.filePath(name)}});
        driver.Press("Otworz");
    }
    void CloseWithoutSaving() {
        driver.Reply(u"Zachować zmiany w edytorze ?"_s, Prompts::Answer::No);
        driver.Press("ZamknijBtn");
        EXPECT_FALSE(edytor.isVisible());
    }
    static QByteArray Bytes(const QString& path) {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    }
    // "Rysunek" will insert it.
    void OfferPicture(int width, int height) {
        const QString file = job.filePath(u"szkic.bmp"_s);
        QImage(width, height, QImage::Format_RGB32).save(file);
        driver.ReplyFiles(u"Wstaw rysunek"_s, {{file}});
    }

    void Write(const QString& title, int rows = 3) {
        report.ReportBegin();
        report.ReportLine(title);
        report.ReportLine(u"+---------------------------------------------------+"_s);
        report.ReportLine(u"|     Nr     |       X      |       Y      |   H     |"_s);
        for (int i = 1; i <= rows; ++i)
            report.ReportLineFmt(u"| %10s | %12.2f | %12.2f | %7.3f |",
                                 {QString::number(i), 5500000 + i * 13.37, 6500000 - i * 7.11, 100 + i * 0.123},
                                 i == rows);
        report.ReportLine(u"Liczba punktów: %1"_s.arg(rows));
        report.ReportEnd();
    }
};

TEST_F(EdytorTest, ShowsAReportReadyToEdit) {
    Write(u"Pierwszy"_s);
    Write(u"Wykaz współrzędnych"_s, 1);
    EXPECT_TRUE(edytor.isVisible());
    EXPECT_FALSE(View().document()->isModified());
    EXPECT_FALSE(driver.Find<QAction>("Cofnij").isEnabled());
    EXPECT_EQ(View().textCursor().position(), 0);
    EXPECT_EQ(Lines(),
              u"\nWykaz współrzędnych\nNr\tX\tY\tH\n1\t5500013.37\t6499992.89\t100.123\nLiczba punktów: 1\n"_s);
    View().insertPlainText(u"x"_s);
    driver.Press("Cofnij");
    EXPECT_FALSE(View().document()->isModified());
}

TEST_F(EdytorTest, UnsavedChangesAreNeverLostSilently) {
    Write(u"Stary"_s);
    Change();
    driver.Reply(u"Zachować zmiany w edytorze ?"_s, Prompts::Answer::Cancel);
    EXPECT_THROW(Write(u"Nowy"_s), platform::Abort);
    driver.Reply(u"Zachować zmiany"_s, Prompts::Answer::Yes);
    driver.ReplyFiles(u"Zachowaj jako"_s, std::nullopt);
    EXPECT_THROW(Write(u"Nowy"_s), platform::Abort);
    driver.Reply(u"Zachować zmiany"_s, Prompts::Answer::Yes);
    driver.ReplyFiles(u"Zachowaj jako"_s, {{job.filePath(u"nie ma/a.rtf"_s)}});
    EXPECT_THROW(Write(u"Nowy"_s), std::runtime_error);
    EXPECT_TRUE(Lines().startsWith(u"zmiana"_s));

    driver.Reply(u"Zachować zmiany"_s, Prompts::Answer::Yes);
    driver.ReplyFiles(u"Zachowaj jako"_s, {{job.filePath(u"a.rtf"_s)}});
    Write(u"Nowy"_s);
    EXPECT_TRUE(Lines().contains(u"Nowy"_s));
    Open(u"a.rtf"_s);
    EXPECT_TRUE(Lines().startsWith(u"zmiana\nStary"_s));

    Change();
    for (const char* way : {"ZamknijPyt", "ZamknijBtn"}) {
        driver.Reply(u"Zachować zmiany"_s, Prompts::Answer::Cancel);
        driver.Press(way);
        EXPECT_TRUE(edytor.isVisible()) << way;
    }
    CloseWithoutSaving();
}

TEST_F(EdytorTest, AppendsToFilesThatItCanRead) {
    const QString file = job.filePath(u"wszystko.rtf"_s);
    for (const auto& title : {u"Jeden"_s, u"Dwa"_s}) {
        Write(title);
        driver.ReplyFiles(u"Dopisz do pliku"_s, {{file}});
        driver.Press("DopiszDoPliku");
    }
    Open(u"wszystko.rtf"_s);
    EXPECT_LT(Lines().indexOf(u"Jeden"_s), Lines().indexOf(u"Dwa"_s));
    EXPECT_TRUE(Lines().contains(u"Jeden"_s));

    QFile other(file);
    ASSERT_TRUE(other.open(QIODevice::ReadWrite) && other.resize(other.size() / 2));
    other.close();
    const QByteArray damaged = Bytes(file);
    driver.ReplyFiles(u"Dopisz do pliku"_s, {{file}});
    driver.Press("DopiszDoPliku");
    EXPECT_TRUE(driver.Told().join(u' ').contains(u"uszkodzony"_s));
    EXPECT_EQ(Bytes(file), damaged);
}

TEST_F(EdytorTest, WritesPlainText) {
    const QString file = job.filePath(u"a.txt"_s);
    Write(u"Łąki"_s, 1);
    driver.ReplyFiles(u"Zapisz jako txt"_s, {{file}});
    driver.Press("ZapiszJakoTxt");
    EXPECT_EQ(
        Bytes(file),
        " \r\n\xa3\xb9ki \r\n\r\nNr X Y H \r\n1 5500013.37 6499992.89 100.123 \r\nLiczba punkt\xf3w: 1 \r\n \r\n");
    View().insertPlainText(u"500 m²"_s);  // which the code page lacks
    driver.ReplyFiles(u"Zapisz jako txt"_s, {{file}});
    driver.Press("ZapiszJakoTxt");
    EXPECT_TRUE(platform::DecodeFile(Bytes(file)).startsWith(u"500 m² \r\nŁąki"_s));
    CloseWithoutSaving();
}

TEST_F(EdytorTest, PrintsOneSideThenTheOtherThenAll) {
    Write(u"Wykaz"_s, 240);
    const int pages = edytor.Text().PageCount();
    ASSERT_EQ(pages, 5);
    for (const auto& [button, printed] : {std::pair{"NieparzysteStrony", 3}, {"ParzysteStrony", 2}, {"DrukujBtn", 5}}) {
        const QString file = job.filePath(u"druk.pdf"_s);
        edytor.Printer().setOutputFileName(file);
        if (QFile::exists(file))
            driver.ReplyFiles("Drukuj do pliku", QStringList(file));  // the last print stands in it
        driver.Press(QString::fromLatin1(button));
        EXPECT_EQ(QString::fromLatin1(Bytes(file)).count(QRegularExpression(u"/Type /Page\\b"_s)), printed) << button;
    }
}

TEST_F(EdytorTest, WithoutAPrinterThePrintButtonOffersAFile) {
    Write(u"Wykaz"_s);
    const QString file = job.filePath(u"druk.pdf"_s);
    driver.OnDialog(u"QPrintDialog"_s, [](Driver& d) { static_cast<QDialog&>(d.Window()).reject(); });
    driver.Press("DrukujBtn");
    driver.OnDialog(u"QPrintDialog"_s, [&](Driver& d) {
        d.Find<QLineEdit>("filename").setText(file);
        static_cast<QDialog&>(d.Window()).accept();
    });
    driver.Press("DrukujBtn");
    EXPECT_TRUE(Bytes(file).startsWith("%PDF"));
    EXPECT_EQ(driver.Told(), QStringList());
}

// A text widget gives a document the resolution of the screen; paper has another one.
TEST_F(EdytorTest, HeaderKeepsItsSizeOnPaper) {
    setup.naglowek = 3;
    Write(u"Wykaz"_s);
    driver.Press("EdycjaNaglowka");
    driver.Press("EdycjaTekstu");
    platform::RichText& text = edytor.Text();
    const auto width = [&](int dpi) {
        text.SetResolution(dpi);
        const QTextBlock line = text.Header().begin();
        text.Header().documentLayout()->blockBoundingRect(line);
        return line.layout()->lineAt(0).naturalTextWidth();
    };
    EXPECT_NEAR(width(960) / width(96), 10, 0.5);
}

TEST_F(EdytorTest, ReportsCollectInTheBuffer) {
    setup.DrukDoBufora = true;
    QStringList status;
    edytor.Status = [&](const QString& text) { status << text; };
    for (const auto& title : {u"Ąkaz A"_s, u"Wykaz B"_s, u"Wykaz C"_s}) Write(title);
    EXPECT_EQ(status, QStringList(3, u"Raport dodano do bufora"_s));
    EXPECT_FALSE(edytor.isVisible());

    driver.OnDialog("TBuforListDlg", [](Driver& d) {
        d.Find<QListWidget>("List").setCurrentRow(2);
        d.Press("Wyzej");
        d.Press("Wyzej");
        d.Press("Zaden");
        d.ReplyInput(u"Podaj tytuł raportu"_s, u"kaz"_s);
        d.Press("Tekst");
        d.Find<QListWidget>("List").item(1)->setCheckState(Qt::Unchecked);
        d.Press("OKBtn");
    });
    edytor.ShowEditor();
    driver.Press("BuforNaglowki");
    EXPECT_TRUE(Lines().startsWith(u"\nWykaz C"_s));
    EXPECT_FALSE(Lines().contains(u"Ąkaz A"_s));
    EXPECT_TRUE(Lines().contains(u"Wykaz B"_s));

    driver.OnDialog("TBuforListDlg", [](Driver& d) {
        EXPECT_EQ(d.Text("OKBtn"), u"Usuń"_s);
        d.Find<QListWidget>("List").item(0)->setCheckState(Qt::Unchecked);
        d.Press("OKBtn");
    });
    driver.Press("BuforUsun");
    driver.Press("BuforWczytaj");
    EXPECT_TRUE(Lines().startsWith(u"\nĄkaz A"_s));
    EXPECT_FALSE(Lines().contains(u"Wykaz C"_s));
    driver.Reply(u"Na pewno skasować"_s, Prompts::Answer::Yes);
    driver.Press("BuforKasuj");
    driver.Press("BuforWczytaj");
    EXPECT_EQ(driver.Told(), QStringList(u"Bufor jest pusty"_s));
}

// Of two jobs, the second on a lying page.
TEST_F(EdytorTest, JoinedReportsKeepTheirHeadersAndTheirLastColumns) {
    setup.naglowek = 3;
    setup.rap_date = false;
    setup.RapNaglowek = {u"Firma"_s};
    QString place;
    report.Where = [&] { return ReportWriter::Place{place, u"1"_s, {}}; };
    const QString file = job.filePath(u"wszystko.rtf"_s);
    for (const auto& street : {u"Lipowa"_s, u"Polna"_s}) {
        place = street;
        Write(street);
        driver.ReplyFiles(u"Dopisz do pliku"_s, {{file}});
        driver.Press("DopiszDoPliku");
        driver.Press("DoBuforaBtn");
        std::swap(setup.EdPageWidth, setup.EdPageHeight);
    }
    edytor.ShowEditor();
    for (const bool buffer : {true, false}) {
        SCOPED_TRACE(buffer);
        buffer ? driver.Press("BuforWczytaj") : Open(u"wszystko.rtf"_s);
        EXPECT_EQ(edytor.Text().Header().toPlainText(), u"Firma"_s);
        for (const auto& street : {u"Lipowa"_s, u"Polna"_s})
            EXPECT_TRUE(Lines().contains(u"Obiekt %1 [1]\n\n%1\n"_s.arg(street))) << Lines().toStdString();
        EXPECT_EQ(edytor.Text().Page().width, 16838) << "the second table is that wide";
    }
    View().selectAll();
    View().copy();
    driver.Press("Nowy");
    EXPECT_EQ(edytor.Text().Page().width, 11906);
    View().paste();
    EXPECT_EQ(edytor.Text().Page().width, 16838);
    driver.OnDialog("TDlgStrona", [](Driver& d) { d.Press("OK"); });
    edytor.PageProperties();
    EXPECT_EQ(setup.EdPageWidth, 11906);
    EXPECT_EQ(edytor.Text().Page().width, 16838) << "the page of other reports would cut it off";
    CloseWithoutSaving();
}

TEST_F(EdytorTest, AReportKeepsItsLettersAndPageWhenAnotherJobOpens) {
    Write(u"Wykaz"_s);
    const QByteArray before = edytor.Text().ToRtf();
    std::swap(setup.EdPageWidth, setup.EdPageHeight);
    setup.EdytorFont.size = 14;
    edytor.ApplyOptions();
    EXPECT_EQ(edytor.Text().ToRtf(), before);
    driver.OnDialog("TDlgStrona", [](Driver& d) { d.Press("OK"); });
    edytor.PageProperties();
    EXPECT_EQ(setup.EdPageWidth, 16838) << "the options of the new job";
    driver.Press("Nowy");
    EXPECT_EQ(edytor.Text().Page().width, 16838);
}

TEST_F(EdytorTest, ReportThatTheBufferRefusesStaysInTheEditor) {
    QFile buffer(job.filePath(u"bufor.rap"_s));
    ASSERT_TRUE(buffer.open(QIODevice::WriteOnly));
    buffer.write("co innego");
    buffer.close();
    setup.DrukDoBufora = true;
    driver.Reply(u"W buforze są raporty poprzedniej sesji"_s, Prompts::Answer::No);
    EXPECT_THROW(Write(u"Ważny"_s), std::runtime_error);
    EXPECT_TRUE(edytor.isVisible());
    driver.Reply(u"Zachować zmiany"_s, Prompts::Answer::Cancel);
    EXPECT_THROW(Write(u"Następny"_s), platform::Abort);
    EXPECT_TRUE(Lines().contains(u"Ważny"_s));
    EXPECT_EQ(Bytes(buffer.fileName()), "co innego");
    CloseWithoutSaving();
}

// A table goes to another place of the text, and to other programs, with its frames.
TEST_F(EdytorTest, CopiesTablesWithTheirFrames) {
    Write(u"Wykaz"_s);
    driver.Press("ZaznaczWszystko");
    driver.Press("Kopiuj");
    View().moveCursor(QTextCursor::End);
    driver.Press("Wklej");
    const auto tables = Tables();
    ASSERT_EQ(tables.size(), 2u);
    for (const auto& table : tables) {
        EXPECT_TRUE(table.rows[0].header);
        EXPECT_EQ(table.rows[3].cells[1].width, tables[0].rows[3].cells[1].width);
        EXPECT_GT(table.rows[3].cells[1].format.rightBorder(), 0);
    }
    CloseWithoutSaving();
}

TEST_F(EdytorTest, CopiesSomeCellsOfATableWithTheirWidths) {
    Write(u"Wykaz"_s);
    const QTextTable& table = *View().document()->find(u"5500013.37"_s).currentTable();
    QTextCursor cells = table.cellAt(1, 1).firstCursorPosition();
    cells.setPosition(table.cellAt(2, 3).lastPosition(), QTextCursor::KeepAnchor);
    View().setTextCursor(cells);
    driver.Press("Kopiuj");
    View().moveCursor(QTextCursor::End);
    driver.Press("Wklej");
    const auto tables = Tables();
    ASSERT_EQ(tables.size(), 2u);
    ASSERT_EQ(tables[1].rows.size(), 2u);
    for (int c : {0, 1, 2}) EXPECT_EQ(tables[1].rows[0].cells.at(c).width, tables[0].rows[1].cells[c + 1].width);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, RowsOfATableComeAndGo) {
    const struct {
        const char *command, *cell;
        int rows, headers;
    } cases[] = {{"UsunWiersze", "Nr", 3, 0},   {"UsunWiersze", "100.123", 3, 1}, {"UsunWiersze", "100.369", 3, 1},
                 {"WierszPowyzej", "Nr", 5, 2}, {"WierszPonizej", "Nr", 5, 1},    {"WierszPonizej", "100.369", 5, 1}};
    for (const auto& c : cases) {
        SCOPED_TRACE(std::string(c.command) + ' ' + c.cell);
        Write(u"Wykaz"_s);
        View().setTextCursor(View().document()->find(QString::fromLatin1(c.cell)));
        const QTextTable* table = View().SelectedCells().table;
        const auto height = [&] {
            return edytor.Text()
                .Layout()
                .frameBoundingRect(View().document()->find(u"5500026"_s).currentTable())
                .height();
        };
        const auto lastFigure = [&] { return table->cellAt(table->rows() - 1, 3).firstCursorPosition().blockFormat(); };
        const double row = height() / table->rows();
        const QTextBlockFormat aligned = lastFigure();
        driver.Press(QString::fromLatin1(c.command));
        EXPECT_EQ(lastFigure(), aligned);
        EXPECT_EQ(table->rows(), c.rows);
        EXPECT_EQ(table->format().headerRowCount(), c.headers);
        EXPECT_NEAR(height(), row * c.rows, 2);
        driver.Press("Cofnij");
        EXPECT_EQ(table->rows(), 4);
        EXPECT_EQ(table->format().headerRowCount(), 1);
    }
}

TEST_F(EdytorTest, DialogsChangeTheText) {
    Write(u"Wykaz"_s);
    driver.OnDialog("TDlgStrona", [](Driver& d) {
        d.Choose("Format", u"A4 poziomo"_s);
        emit d.Find<QComboBox>("Format").activated(1);
        d.Fill("Lewy", u"1"_s);
        d.Press("OK");
    });
    edytor.PageProperties();
    EXPECT_EQ(setup.EdPageWidth, 16838);
    EXPECT_EQ(setup.EdPageHeight, 11906);
    EXPECT_EQ(setup.MargL, 567);
    EXPECT_EQ(edytor.Text().Page().left, 567);

    View().setTextCursor(View().document()->find(u"5500013.37"_s));
    driver.OnDialog("TDlgRamka", [](Driver& d) {
        d.Check("Dolna", false);
        d.Choose("Linia", u"Kropkowana"_s);
        d.Press("OK");
    });
    driver.Press("Ramka");
    const auto cell = View().SelectedCells().table->cellAt(1, 1).format().toTableCellFormat();
    EXPECT_EQ(cell.bottomBorder(), 0);
    EXPECT_EQ(cell.rightBorderStyle(), QTextFrameFormat::BorderStyle_Dotted);

    View().moveCursor(QTextCursor::End);
    driver.OnDialog("TDlgAkapit", [](Driver& d) {
        d.Choose("Wyrownanie", u"Do prawej"_s);
        d.Fill("Lewe", u"2"_s);
        d.Press("OK");
    });
    driver.Press("Akapit");
    const QTextBlockFormat paragraph = View().textCursor().blockFormat();
    EXPECT_EQ(paragraph.alignment(), Qt::AlignRight);
    EXPECT_NEAR(paragraph.leftMargin() * 15, 1134, 1);

    setup.RapNaglowek = {u"Firma"_s, u"Adres"_s};
    driver.Press("Naglowek");
    EXPECT_TRUE(Lines().endsWith(u"Firma\nAdres\n"_s));
    View().moveCursor(QTextCursor::Up, QTextCursor::KeepAnchor);
    driver.Press("KoniecStrony");
    EXPECT_EQ(edytor.Text().PageCount(), 2);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, FunctionKeysTypeTheirTexts) {
    setup.F5 = u"granicznik"_s;
    Write(u"Wykaz"_s);
    driver.Wait();
    driver.Key(Qt::Key_F5);
    driver.Key(Qt::Key_F5, Qt::ShiftModifier);
    driver.Key(Qt::Key_F6);
    EXPECT_EQ(Lines().left(16), u"granicznik\nWykaz"_s);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, FindsAndReplaces) {
    Write(u"Punkt i punkt, punktów"_s);
    driver.Press("ZamienBtn");
    Driver& search = driver;
    search.Use(*edytor.findChild<TDlgSzukaj*>());
    search.Fill("Szukany", u"punkt"_s);
    search.Fill("Nowy", u"znak"_s);
    search.Check("Wielkosc");
    search.Check("Wyrazy");
    search.Press("ZamienWszystko");
    EXPECT_EQ(search.Told(), QStringList(u"Liczba zamian: 1"_s));
    search.Press("Znajdz");
    EXPECT_EQ(search.Told(), QStringList(u"Nie znaleziono tekstu \"punkt\""_s));
    EXPECT_TRUE(Lines().contains(u"Punkt i znak, punktów"_s));
    driver.Use(edytor);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, TypingGoesOnBehindANewTableInTheSameLetters) {
    edytor.ShowEditor();
    driver.Use(edytor);
    auto& text = driver.Find<QTextEdit>("WPRichText");
    const QFont before = text.currentFont();
    driver.OnDialog("TDlgTabela", [](platform::Driver& d) { d.Press("OK"); });
    edytor.findChild<QAction*>("WstawTabele")->trigger();
    text.moveCursor(QTextCursor::Start);
    text.moveCursor(QTextCursor::End);
    EXPECT_EQ(text.currentFont().toString(), before.toString());
}

TEST_F(EdytorTest, APictureFitsThePageAndItsTitleHasTheLettersOfTheText) {
    setup.EdytorFont.name = u"Arial"_s;
    Write(u"Szkic"_s);
    OfferPicture(400, 4000);
    View().moveCursor(QTextCursor::End);
    driver.Press("Rysunek");
    driver.Key(Qt::Key_Return);
    View().insertPlainText(u"Szkic 1"_s);
    const QTextBlock title = View().document()->lastBlock();
    EXPECT_EQ(title.text(), u"Szkic 1"_s);
    EXPECT_EQ(title.begin().fragment().charFormat().fontFamilies().toStringList(), QStringList(u"Arial"_s));
    const double page = edytor.Text().Layout().PageRect(0).height();
    EXPECT_LT(edytor.Text().Layout().blockBoundingRect(title.previous()).height(), page);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, APictureInsertedWhereCellsAreMarkedIsStored) {
    Write(u"Szkic"_s);
    OfferPicture(90, 30);
    const QTextTable& table = *View().document()->find(u"5500013.37"_s).currentTable();
    QTextCursor cells = table.cellAt(2, 2).lastCursorPosition();
    cells.setPosition(table.cellAt(1, 1).firstPosition(), QTextCursor::KeepAnchor);
    View().setTextCursor(cells);
    driver.Press("Rysunek");
    EXPECT_TRUE(edytor.Text().ToRtf().contains("\\pict"));
    CloseWithoutSaving();
}

TEST_F(EdytorTest, APictureIsCopiedWithTheText) {
    Write(u"Szkic"_s);
    OfferPicture(90, 30);
    View().moveCursor(QTextCursor::End);
    driver.Press("Rysunek");
    View().moveCursor(QTextCursor::StartOfBlock, QTextCursor::KeepAnchor);
    View().copy();
    View().moveCursor(QTextCursor::End);
    View().paste();
    EXPECT_EQ(edytor.Text().ToRtf().count("\\pict"), 2);
    driver.Press("Cofnij");
    EXPECT_EQ(edytor.Text().ToRtf().count("\\pict"), 1);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, APictureOfAnotherProgramIsPastedInPlaceOfMarkedText) {
    Write(u"Szkic"_s);
    View().setTextCursor(View().document()->find(u"punktów: 3"_s));
    const QTextCharFormat letters = View().currentCharFormat();
    QApplication::clipboard()->setImage(QImage(900, 300, QImage::Format_RGB32));
    View().paste();
    ASSERT_EQ(edytor.Text().ToRtf().count("\\pict"), 1);
    ASSERT_TRUE(edytor.Text().FromRtf(edytor.Text().ToRtf()));
    View().moveCursor(QTextCursor::End);
    View().moveCursor(QTextCursor::Left);
    View().insertPlainText(u"opis"_s);
    EXPECT_EQ(View().currentCharFormat().fontPointSize(), letters.fontPointSize());
    CloseWithoutSaving();
}

TEST_F(EdytorTest, UndoesInThePageHeaderWhatTheUserDid) {
    setup.naglowek = 3;
    Write(u"Wykaz"_s);
    const QString before = edytor.Text().Header().toPlainText();
    driver.Press("EdycjaNaglowka");
    EXPECT_FALSE(driver.Find<QAction>("Cofnij").isEnabled());
    View().insertPlainText(u"x"_s);
    driver.Press("Cofnij");
    EXPECT_EQ(edytor.Text().Header().toPlainText(), before);
    EXPECT_FALSE(driver.Find<QAction>("Cofnij").isEnabled());
}

TEST_F(EdytorTest, APictureFitsACellAndMovesToAnother) {
    Write(u"Szkic"_s);
    OfferPicture(900, 300);
    View().setTextCursor(View().document()->find(u"5500026.74"_s));
    driver.Press("Rysunek");
    View().moveCursor(QTextCursor::StartOfBlock, QTextCursor::KeepAnchor);
    View().cut();
    EXPECT_EQ(Tables()[0].rows[2].cells[1].text[0].runs.size(), 0u);
    View().setTextCursor(View().document()->find(u"100.369"_s));
    View().paste();
    const platform::TableCell cell = Tables()[0].rows[3].cells[3];
    ASSERT_EQ(cell.text[0].runs.size(), 1u);
    EXPECT_FALSE(cell.text[0].runs[0].picture.isNull());
    EXPECT_LT(cell.text[0].runs[0].format.toImageFormat().width(), platform::FromTwips(cell.width));
    CloseWithoutSaving();
}

TEST_F(EdytorTest, TheLineBeforeAWidePictureStaysLow) {
    Write(u"Szkic"_s);
    OfferPicture(900, 300);
    View().moveCursor(QTextCursor::End);
    View().insertPlainText(u"Szkic:"_s);
    driver.Press("Rysunek");
    EXPECT_LT(edytor.Text().Layout().blockBoundingRect(View().document()->lastBlock()).height(), 300);
    driver.Press("Cofnij");
    EXPECT_EQ(View().document()->lastBlock().text(), u"Szkic:"_s);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, SelectsByPagesInATableWhereACellHasSeveralLines) {
    Write(u"Wykaz"_s, 5);
    View().setTextCursor(View().document()->find(u"5500040.11"_s));
    View().InsertText(u"zniszczony\nodtworzony"_s);
    View().setTextCursor(QTextCursor(View().document()->find(u"5500013.37"_s).block()));
    driver.Enter("WPRichText");
    driver.Key(Qt::Key_PageDown, Qt::ShiftModifier);
    EXPECT_TRUE(View().textCursor().selectedText().contains(u"5500066.85"_s));
    CloseWithoutSaving();
}

TEST_F(EdytorTest, BackspaceTakesAPageBreakAway) {
    Write(u"Wykaz"_s);
    const QString before = Lines();
    for (const QString& place : {u"Nr"_s, u"Liczba"_s}) {  // a table, and the text behind it
        QTextCursor cursor = View().document()->find(place);
        cursor.setPosition(cursor.selectionStart());
        View().setTextCursor(cursor);
        driver.Press("KoniecStrony");
        EXPECT_EQ(edytor.Text().PageCount(), 2);
        driver.Enter("WPRichText");
        driver.Key(Qt::Key_Backspace);
        EXPECT_EQ(edytor.Text().PageCount(), 1);
    }
    EXPECT_EQ(Lines(), before);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, DeletingWordsStopsAtCellsAndTables) {
    Write(u"Wykaz"_s);
    for (const QString& place : {u"5500026.74"_s, u"Wykaz"_s, u"Liczba punktów: 3"_s}) {  // around the table
        View().setTextCursor(View().document()->find(place));
        driver.Enter("WPRichText");
        driver.Key(Qt::Key_End);
        driver.Key(Qt::Key_Delete, Qt::ControlModifier);
        driver.Key(Qt::Key_Home);
        driver.Key(Qt::Key_Backspace, Qt::ControlModifier);
        EXPECT_TRUE(Lines().contains(place));
    }
    EXPECT_EQ(Tables().size(), 1u);
    EXPECT_TRUE(Lines().contains(u"2\t5500026.74\t6499985.78\t100.246\n"_s));
}

TEST_F(EdytorTest, ClicksMarkAWholeNumberAndAParagraph) {
    Write(u"Bok 45.30m"_s);  // right before the table
    const struct {
        QString text;
        int clicks;
    } cases[] = {{u"5500026.74"_s, 2}, {u"45.30"_s, 2}, {u"Liczba"_s, 2}, {u"5500026.74"_s, 3}, {u"Bok 45.30m"_s, 3}};
    for (const auto& c : cases) {
        QTextCursor place = View().document()->find(c.text);
        place.setPosition(place.selectionEnd() - 1);
        View().setTextCursor(place);
        const QPoint at = View().cursorRect().center();
        const auto send = [&](QEvent::Type type, const QPoint& to) {
            QMouseEvent event(type, to, View().viewport()->mapToGlobal(to), Qt::LeftButton, Qt::LeftButton, {});
            QApplication::sendEvent(View().viewport(), &event);
        };
        for (int click = 1; click <= c.clicks; ++click) {
            send(click == 2 ? QEvent::MouseButtonDblClick : QEvent::MouseButtonPress, at);
            send(QEvent::MouseMove, at + QPoint(1, 0));  // the hand trembles
            send(QEvent::MouseButtonRelease, at);
        }
        EXPECT_EQ(View().textCursor().selectedText(), c.text);
    }
}

TEST_F(EdytorTest, EnterGoesOnInTheSameLettersOnTheSamePage) {
    Write(u"Wykaz"_s);
    driver.Wait();
    View().moveCursor(QTextCursor::End);
    driver.Press("KoniecStrony");
    const QFont before = View().currentFont();
    for (int i = 0; i < 3; ++i) driver.Key(Qt::Key_Return);
    EXPECT_EQ(View().currentFont().toString(), before.toString());
    setup.RapNaglowek = {u"Firma"_s, u"Adres"_s};
    driver.Press("Naglowek");
    EXPECT_TRUE(Lines().endsWith(u"Liczba punktów: 3\n\n\n\nFirma\nAdres\n"_s));
    EXPECT_EQ(edytor.Text().PageCount(), 2);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, NumbersParagraphsAsTheFileDoes) {
    edytor.ShowEditor();
    driver.Use(edytor);
    View().InsertText(u"a\nb\nc\nd"_s);
    const auto numbers = [](const QTextDocument& text) {
        QString all;
        for (QTextBlock block = text.begin(); block.isValid(); block = block.next())
            all += (block.textList() ? block.textList()->itemText(block) : u"-"_s) + block.text() + u' ';
        return all;
    };
    const auto press = [&](const char* button, int from, int to) {
        QTextCursor cursor(View().document()->findBlockByNumber(from));
        cursor.setPosition(View().document()->findBlockByNumber(to).position(), QTextCursor::KeepAnchor);
        View().setTextCursor(cursor);
        driver.Press(QString::fromLatin1(button));
        platform::RichText stored;
        EXPECT_TRUE(stored.FromRtf(edytor.Text().ToRtf()));
        EXPECT_EQ(numbers(stored.Body()), numbers(*View().document()));
        return numbers(*View().document());
    };
    EXPECT_EQ(press("Numeracja", 0, 0), u"1.a -b -c -d "_s);
    EXPECT_EQ(press("Numeracja", 1, 2), u"1.a 2.b 3.c -d "_s);
    EXPECT_EQ(press("Numeracja", 0, 2), u"-a -b -c -d "_s);
    CloseWithoutSaving();
}

TEST_F(EdytorTest, TheSearchEndsWithEscapeAndWithTheEditor) {
    edytor.ShowEditor();
    driver.Use(edytor);
    auto& search = driver.Find<TDlgSzukaj>("DlgSzukaj");
    driver.Press("SzukajBtn");
    QKeyEvent escape(QEvent::KeyPress, Qt::Key_Escape, {});
    QApplication::sendEvent(&search, &escape);
    EXPECT_FALSE(search.isVisible());
    driver.Press("SzukajBtn");
    driver.Press("ZamknijBtn");
    EXPECT_FALSE(search.isVisible());
}

TEST_F(EdytorTest, TheSearchNeverMovesIntoTheMainWindow) {
    platform::MdiFrame main;
    auto* editor = new TFEdytor(
        setup, [this] { return TFEdytor::OpenJob{job.path()}; }, &main);
    editor->ShowEditor();
    driver.Use(*editor);
    for (int i = 0; i < 2; ++i) {
        driver.Press("SzukajBtn");
        EXPECT_TRUE(main.Children().isEmpty());
        driver.Find<TDlgSzukaj>("DlgSzukaj").Close();
        driver.Wait();
    }
}

}  // namespace
