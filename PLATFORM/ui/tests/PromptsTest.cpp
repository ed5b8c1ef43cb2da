#include <gtest/gtest-spi.h>

#include <QClipboard>
#include <QFileDialog>
#include <QLabel>
#include <QMessageBox>
#include <QTemporaryDir>
#include <QVBoxLayout>

#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/GuiPrompts.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace platform {
namespace {

using Answer = Prompts::Answer;
using Buttons = Prompts::Buttons;

TEST(Prompts, BoxesHavePolishButtonsAndASlipOfAKeyLosesNothing) {
    struct Case {
        Buttons buttons;
        QStringList captions;
        std::vector<Answer> answers;
    };
    const Case cases[] = {
        {Buttons::YesNo, {"&Tak", "&Nie"}, {Answer::Yes, Answer::No}},
        {Buttons::YesNoCancel, {"&Tak", "&Nie", "Anuluj"}, {Answer::Yes, Answer::No, Answer::Cancel}},
        {Buttons::OkCancel, {"OK", "Anuluj"}, {Answer::Ok, Answer::Cancel}},
        {Buttons::OkAbort, {"OK", "Przerwij"}, {Answer::Ok, Answer::Abort}},
    };
    Driver driver;
    GuiPrompts boxes;
    Prompts::Use(&boxes);
    for (const Case& c : cases) {
        for (int i = 0; i < c.captions.size(); ++i) {
            driver.OnDialog("QMessageBox", [&](Driver& box) {
                EXPECT_EQ(box.Window().findChildren<QAbstractButton*>().size(), c.captions.size());
                box.Press(c.captions[i]);
            });
            EXPECT_EQ(boxes.Ask("Koniec pracy ?", c.buttons), c.answers[i]) << c.captions[i].toStdString();
        }
        driver.OnDialog("QMessageBox", [](Driver& box) { box.Key(Qt::Key_Escape); });
        EXPECT_EQ(boxes.Ask("Koniec pracy ?", c.buttons), c.answers.back());
        driver.OnDialog("QMessageBox", [](Driver& box) { box.Key(Qt::Key_Return); });
        EXPECT_EQ(boxes.Ask("Koniec pracy ?", c.buttons), c.answers.front());
        driver.OnDialog("QMessageBox", [](Driver& box) { box.Key(Qt::Key_Return); });
        EXPECT_FALSE(boxes.AskToLose("Skasować ?", c.buttons));
    }
}

TEST(Prompts, AnEmptyAnswerIsNotACancelledOne) {
    Driver driver;
    GuiPrompts boxes;
    Prompts::Use(&boxes);
    const auto ask = [&](const char* button) {
        driver.OnDialog("QInputDialog", [button](Driver& box) {
            box.Window().findChild<QLineEdit*>()->clear();
            box.Press(button);
        });
        return boxes.Input("Numer", "Podaj numer", "12");
    };
    EXPECT_EQ(ask("OK"), QString(""));
    EXPECT_EQ(ask("Anuluj"), std::nullopt);

    driver.OnDialog("QInputDialog", [](Driver& box) {
        QGuiApplication::clipboard()->setText("5\r\n9\r\n");
        box.Window().findChild<QLineEdit*>()->paste();
        box.Press("OK");
    });
    EXPECT_EQ(boxes.Input("Wybór punktów", "Podaj przedział", ""), QString("5, 9"));
}

TEST(Prompts, FilesAreChosenInABox) {
    QTemporaryDir dir;
    Driver driver;
    GuiPrompts boxes;
    Prompts::Use(&boxes);
    Prompts::FileQuestion question{.title = "Zapisz",
                                   .folder = dir.path(),
                                   .name = "punkty",
                                   .filter = "Punkty (*.pkt);;Teksty (*.txt);;Wszystkie pliki (*)",
                                   .extension = "pkt"};
    const std::pair<const char*, const char*> cases[] = {
        {"Punkty (*.pkt)", "punkty.pkt"}, {"Teksty (*.txt)", "punkty.txt"}, {"Wszystkie pliki (*)", "punkty.pkt"}};
    for (const auto& [kind, file] : cases) {
        driver.OnDialog("QFileDialog", [&, kind = kind](Driver& box) {
            auto& dialog = dynamic_cast<QFileDialog&>(box.Window());
            dialog.selectNameFilter(kind);
            emit dialog.filterSelected(kind);
            box.Press("&Zapisz");
        });
        EXPECT_EQ(boxes.SaveFile(question), dir.filePath(file));
        EXPECT_EQ(question.chosenFilter, kind);
    }
}

TEST(Prompts, AFontThatIsOnlyLookedAtStaysAsItWas) {
    Driver driver;
    for (const QString family : {"Courier New", "DejaVu Sans"})
        for (const auto weight : {QFont::Normal, QFont::Bold})
            for (const bool italic : {false, true}) {
                driver.OnDialog("QFontDialog", [](Driver& box) { box.Press("OK"); });
                const auto chosen = ChooseFont(QFont(family, 9, weight, italic), "Czcionka");
                ASSERT_TRUE(chosen);
                EXPECT_EQ(chosen->family(), family);
                EXPECT_EQ(chosen->pointSize(), 9);
                EXPECT_EQ(chosen->bold(), weight == QFont::Bold) << family.toStdString() << italic;
                EXPECT_EQ(chosen->italic(), italic) << family.toStdString() << weight;
            }
}

TEST(Prompts, SeveralFilesAreReadFromOnePlace) {
    QTemporaryDir job, stick;
    for (const char* name : {"1.txt", "2.txt"}) {
        QFile file(stick.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    }
    Driver driver;
    GuiPrompts boxes;
    Prompts::Use(&boxes);
    const auto open = [&](const QString& folder, const QString& file) {
        Prompts::FileQuestion question{.title = "Otwórz", .folder = folder};
        QString beginsIn;
        driver.OnDialog("QFileDialog", [&](Driver& box) {
            auto& dialog = dynamic_cast<QFileDialog&>(box.Window());
            beginsIn = dialog.directory().path();
            dialog.findChild<QLineEdit*>()->setText(file);
            box.Press("&Otwórz");
        });
        EXPECT_EQ(boxes.OpenFile(question), file);
        return beginsIn;
    };
    EXPECT_EQ(open(job.path(), stick.filePath("1.txt")), job.path());
    EXPECT_EQ(open(job.path(), stick.filePath("2.txt")), stick.path());
    EXPECT_EQ(open(QDir::rootPath(), stick.filePath("1.txt")), QDir::rootPath()) << "another job";
}

// What nobody answers is a failure, never a hang.
TEST(Driver, UnansweredQuestionsFailTheTest) {
    EXPECT_NONFATAL_FAILURE(
        {
            ScriptedPrompts prompts;
            bool after = false;
            Guard([&] {
                Prompts::The().AskYesNo("Skasować ?");
                after = true;
            });
            if (after) throw std::runtime_error("went on");
        },
        "nobody answers: Skasować ?");
    EXPECT_NONFATAL_FAILURE({ ScriptedPrompts().Reply("Koniec", Answer::Yes); }, "nobody asked: Koniec");
    EXPECT_NONFATAL_FAILURE(
        {
            Driver driver;
            Form form;
            if (form.ShowModal() != ModalResult::Cancel) throw std::runtime_error("answered");
        },
        "nobody works the window Form");
}

TEST(Driver, WorksModalFormsAndTheFormsThatTheyOpen) {
    struct TDlgInner : Form {
        TDlgInner() { AddButtons(*new QVBoxLayout(this), {{"&Tak", ModalResult::Yes}, {"&Nie", ModalResult::No}}); }
    };
    struct TDlgOuter : Form {
        ModalResult inner = ModalResult::None;
        TDlgOuter() {
            auto* column = new QVBoxLayout(this);
            auto* open = new QPushButton("Otwórz");
            OnClick(open, [this] { inner = TDlgInner().ShowModal(); });
            column->addWidget(open);
            AddButtons(*column, {{"OK", ModalResult::Ok}, {"Anuluj", ModalResult::Cancel}});
        }
    };
    Driver driver;
    TDlgOuter outer;
    driver.OnDialog("TDlgOuter", [](Driver& d) {
        d.OnDialog("TDlgInner", [](Driver& inner) { inner.Press("&Tak"); });
        d.Press("Otwórz");
        d.Key(Qt::Key_Escape);
    });
    EXPECT_EQ(outer.ShowModal(), ModalResult::Cancel);
    EXPECT_EQ(outer.inner, ModalResult::Yes);
}

TEST(Driver, ADialogBeginsInItsFirstFieldEachTime) {
    struct TDlgSteps : Form {
        TDlgSteps() {
            auto* column = new QVBoxLayout(this);
            column->addWidget(new QLineEdit);
            AddButtons(*column, {{"OK", ModalResult::Ok}});
        }
    };
    Driver driver;
    TDlgSteps dialog;
    for (int i = 0; i < 2; ++i) {
        driver.OnDialog("TDlgSteps", [](Driver& d) {
            EXPECT_TRUE(qobject_cast<QLineEdit*>(QApplication::focusWidget()));
            d.Key(Qt::Key_Tab);
            d.Key(Qt::Key_Return);
        });
        EXPECT_EQ(dialog.ShowModal(), ModalResult::Ok);
    }
}

}  // namespace
}  // namespace platform
