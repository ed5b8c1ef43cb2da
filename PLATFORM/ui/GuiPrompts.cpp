#include "PLATFORM/ui/GuiPrompts.h"

#include <QApplication>
#include <QColorDialog>
#include <QFileDialog>
#include <QFileInfo>
#include <QFontDialog>
#include <QInputDialog>
#include <QLineEdit>
#include <QMessageBox>
#include <QPushButton>
#include <QRegularExpression>
#include <limits>

#include "PLATFORM/system/Help.h"
#include "PLATFORM/ui/DialogTexts.h"
#include "PLATFORM/ui/ModalGuard.h"

namespace platform {
namespace {

using Answer = Prompts::Answer;

struct Choice {
    const char* caption;
    Answer answer;
    QMessageBox::ButtonRole role;
};

// The last one is what Esc and the closing cross mean.
std::vector<Choice> ChoicesOf(Prompts::Buttons buttons) {
    constexpr Choice ignore{"&Ignore", Answer::Ignore, QMessageBox::ActionRole},
        yes{"&Yes", Answer::Yes, QMessageBox::YesRole}, no{"&No", Answer::No, QMessageBox::NoRole},
        ok{"OK", Answer::Ok, QMessageBox::AcceptRole}, cancel{"Cancel", Answer::Cancel, QMessageBox::RejectRole},
        abort{"&Abort", Answer::Abort, QMessageBox::RejectRole};
    switch (buttons) {
        case Prompts::Buttons::YesNo:
            return {yes, no};
        case Prompts::Buttons::YesNoCancel:
            return {yes, no, cancel};
        case Prompts::Buttons::OkCancel:
            return {ok, cancel};
        case Prompts::Buttons::OkAbort:
            return {ok, abort};
        case Prompts::Buttons::YesCancel:
            return {yes, cancel};
        case Prompts::Buttons::YesNoIgnore:
            return {yes, ignore, no};
    }
    return {ok};
}

QString TitleOf(QMessageBox::Icon icon) {
    if (!HasDialogTexts()) return QGuiApplication::applicationDisplayName();
    return DialogText(icon == QMessageBox::Warning    ? "Warning"
                      : icon == QMessageBox::Critical ? "Error"
                      : icon == QMessageBox::Question ? "Confirm"
                                                      : "Information");
}

enum class Enter { Accepts, Refuses };

Answer Show(const QString& text, const std::vector<Choice>& choices, QMessageBox::Icon icon, Enter enter) {
    const Waiting waiting;
    QMessageBox box(icon, TitleOf(icon), text, QMessageBox::NoButton, QApplication::activeWindow());
    box.setTextFormat(Qt::PlainText);
    std::vector<QAbstractButton*> buttons;
    for (const Choice& choice : choices) buttons.push_back(box.addButton(DialogText(choice.caption), choice.role));
    if (const int topic = Help::Offer::Topic()) {
        QPushButton* help = box.addButton(DialogText("&Help"), QMessageBox::HelpRole);
        help->disconnect();  // or it would close the box
        QObject::connect(help, &QPushButton::clicked, [topic] {
            const Help::Offer none(0);
            Help::Show(topic);
        });
    }
    box.setDefaultButton(static_cast<QPushButton*>(enter == Enter::Refuses ? buttons.back() : buttons.front()));
    box.setEscapeButton(buttons.back());
    box.exec();
    for (size_t i = 0; i < choices.size(); ++i)
        if (box.clickedButton() == buttons[i]) return choices[i].answer;
    return choices.back().answer;
}

QMessageBox::Icon IconOf(Prompts::Icon icon, QMessageBox::Icon usual) {
    switch (icon) {
        case Prompts::Icon::Warning:
        case Prompts::Icon::Loss:
            return QMessageBox::Warning;
        case Prompts::Icon::Error:
            return QMessageBox::Critical;
        default:
            return usual;
    }
}

// Of "Pliki tekstowe (*.txt)". All files have none.
QString EndingOf(const QString& filter) {
    static const QRegularExpression first(QStringLiteral("\\(\\*\\.(\\w+)"));
    return first.match(filter).captured(1);
}

}  // namespace

void GuiPrompts::OnTell(const QString& text, Icon icon) {
    Show(text, {{"OK", Answer::Ok, QMessageBox::AcceptRole}}, IconOf(icon, QMessageBox::Information), Enter::Accepts);
}

Answer GuiPrompts::OnAsk(const QString& question, Buttons buttons, Icon icon) {
    return Show(question, ChoicesOf(buttons), IconOf(icon, QMessageBox::Question),
                icon == Icon::Loss ? Enter::Refuses : Enter::Accepts);
}

std::optional<QString> GuiPrompts::OnInput(const QString& title, const QString& prompt, const QString& proposed) {
    const Waiting waiting;
    QInputDialog box(QApplication::activeWindow());
    box.setWindowTitle(title);
    box.setLabelText(prompt);
    box.setTextValue(proposed);
    box.findChild<QLineEdit*>()->setMaxLength(std::numeric_limits<int>::max());  // a list of points may be long
    box.setOkButtonText(DialogText("OK"));
    box.setCancelButtonText(DialogText("Cancel"));
    // Room for the title, and for a path that is proposed.
    box.resize(std::clamp(box.fontMetrics().horizontalAdvance(proposed) + 40, 320, 800), box.sizeHint().height());
    return box.exec() == QDialog::Accepted ? std::optional(box.textValue()) : std::nullopt;
}

std::optional<QStringList> GuiPrompts::OnFile(FileMode mode, FileQuestion& question) {
    const Waiting waiting;
    // Often several files are read from one stick.
    const bool opens = mode == FileMode::Open || mode == FileMode::OpenMany;
    const bool goesOn = opens && question.folder == fProposed && question.name.isEmpty() && QDir(fLastOpened).exists();
    QFileDialog box(QApplication::activeWindow(), question.title, goesOn ? fLastOpened : question.folder,
                    question.filter);
    box.setFileMode(mode == FileMode::Folder     ? QFileDialog::Directory
                    : mode == FileMode::Save     ? QFileDialog::AnyFile
                    : mode == FileMode::OpenMany ? QFileDialog::ExistingFiles
                                                 : QFileDialog::ExistingFile);
    box.setAcceptMode(mode == FileMode::Save ? QFileDialog::AcceptSave : QFileDialog::AcceptOpen);
    box.setLabelText(QFileDialog::Accept, mode == FileMode::Save     ? QStringLiteral("&Zapisz")
                                          : mode == FileMode::Folder ? QStringLiteral("&Wybierz")
                                                                     : QStringLiteral("&Otwórz"));
    box.setOption(QFileDialog::ShowDirsOnly, mode == FileMode::Folder);
    box.setOption(QFileDialog::ReadOnly, !question.newFolders);
    box.setOption(QFileDialog::DontConfirmOverwrite, !question.replaces);
    if (!question.name.isEmpty()) box.selectFile(question.name);
    if (!question.chosenFilter.isEmpty()) box.selectNameFilter(question.chosenFilter);
    const auto addEnding = [&](const QString& filter) {
        const QString ending = mode == FileMode::Save ? EndingOf(filter) : QString();
        box.setDefaultSuffix(ending.isEmpty() ? question.extension : ending);
    };
    addEnding(box.selectedNameFilter());
    QObject::connect(&box, &QFileDialog::filterSelected, addEnding);
    if (box.exec() != QDialog::Accepted) return {};
    question.chosenFilter = box.selectedNameFilter();
    const QStringList files = box.selectedFiles();
    if (opens) fProposed = question.folder, fLastOpened = QFileInfo(files.first()).path();
    return files;
}

std::optional<QFont> ChooseFont(const QFont& now, const QString& title) {
    const Waiting waiting;
    // A font that this system lacks is shown as the one that stands in for it, and keeps its name if that one stays.
    const QString standIn = QFontInfo(now).family();
    QFont font = now;
    font.setFamily(standIn);
    // The box looks for the style by a Polish name, which few fonts have, and would take the first one instead.
    font.setStyleName(QFontInfo(font).styleName());
    QFontDialog box(font, QApplication::activeWindow());
    box.setWindowTitle(title);
    if (box.exec() != QDialog::Accepted) return {};
    font = box.selectedFont();
    if (font.family() == standIn) font.setFamily(now.family());
    return font;
}

std::optional<QColor> ChooseColour(const QColor& now, const QString& title) {
    const Waiting waiting;
    QColorDialog box(now, QApplication::activeWindow());
    box.setWindowTitle(title);
    return box.exec() == QDialog::Accepted ? std::optional(box.selectedColor()) : std::nullopt;
}

}  // namespace platform
