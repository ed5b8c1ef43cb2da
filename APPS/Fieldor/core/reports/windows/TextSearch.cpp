/*
 * Searches and replaces in a text edit from a window that stays open beside it. Open prepares the
 * window for either task; the buttons then work on the cursor of the editor, which is the only
 * memory of the search: FindNext leaves the hit selected there, Replace checks that selection and
 * moves on. ReplaceAll goes over the whole document without that cursor.
 */
#include "APPS/Fieldor/core/reports/windows/TextSearch.h"

#include <QKeyEvent>
#include <QPushButton>
#include "PLATFORM/system/Prompts.h"

#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;

namespace fieldor {

TDlgSzukaj::TDlgSzukaj(QTextEdit& text, QWidget* owner) : Form(owner), fText(text) {
    setObjectName(u"DlgSzukaj"_s);
    setWindowFlags(Qt::Tool);
    const auto named = [](const QString& name, auto* control) {
        control->setObjectName(name);
        return control;
    };
    Szukany = named(u"Szukany"_s, new QLineEdit);
    Nowy = named(u"Nowy"_s, new QLineEdit);
    Wielkosc = named(u"Wielkosc"_s, new QCheckBox(u"&Uwzględniaj wielkość liter"_s));
    Wyrazy = named(u"Wyrazy"_s, new QCheckBox(u"&Tylko całe wyrazy"_s));

    auto* rows = new QVBoxLayout(this);
    platform::AddGroup(*rows, {}).Row({{u"&Szukany tekst"_s, Szukany}}).Wide(Wielkosc).Wide(Wyrazy);
    Szukany->setMinimumWidth(fontMetrics().averageCharWidth() * 36);
    // Holds the box for the new text together with its buttons, so that Open can hide or show them
    // at once.
    fReplacing = new QWidget;
    auto* replacing = new QVBoxLayout(fReplacing);
    replacing->setContentsMargins({});
    platform::AddGroup(*replacing, {}).Row({{u"Zamień &na"_s, Nowy}});
    rows->addWidget(fReplacing);

    auto* buttons = new QHBoxLayout;
    const auto add = [&](QBoxLayout& to, const QString& name, const QString& caption, std::function<void()> command) {
        auto* button = named(name, new QPushButton(caption));
        platform::OnClick(button, std::move(command), platform::RunAnyway);
        to.addWidget(button);
    };
    add(*buttons, u"Znajdz"_s, u"&Znajdź następny"_s, [this] { FindNext(); });
    buttons->addStretch();
    add(*buttons, u"Zamknij"_s, u"Zamknij"_s, [this] { Close(); });
    auto* replaceButtons = new QHBoxLayout;
    add(*replaceButtons, u"Zamien"_s, u"Z&amień"_s, [this] { Replace(); });
    add(*replaceButtons, u"ZamienWszystko"_s, u"Zamień &wszystko"_s, [this] { ReplaceAll(); });
    replaceButtons->addStretch();
    replacing->addLayout(replaceButtons);
    rows->addLayout(buttons);
    connect(Szukany, &QLineEdit::returnPressed, this, [this] { platform::RunAnyway([this] { FindNext(); }); });
    OnKeyDown = [this](const QKeyEvent& key) {
        if (key.key() == Qt::Key_Escape) Close();
        return key.key() == Qt::Key_Escape;
    };
}

void TDlgSzukaj::Open(bool replacing) {
    setWindowTitle(replacing ? u"Zamień"_s : u"Szukaj"_s);
    fReplacing->setVisible(replacing);
    const QString selected = fText.textCursor().selectedText();
    // A selection over several paragraphs has this separator between them; it does not fit the
    // one-line box, so the former text stays.
    if (!selected.isEmpty() && !selected.contains(QChar::ParagraphSeparator)) Szukany->setText(selected);
    // Comes after the replacing part is shown or hidden, as the size depends on it.
    adjustSize();
    show();  // not Show(): beside the editor, never among the windows of the main one
    raise();
    activateWindow();
    Szukany->setFocus();
    Szukany->selectAll();
}

QTextDocument::FindFlags TDlgSzukaj::Flags() const {
    QTextDocument::FindFlags flags;
    if (Wielkosc->isChecked()) flags |= QTextDocument::FindCaseSensitively;
    if (Wyrazy->isChecked()) flags |= QTextDocument::FindWholeWords;
    return flags;
}

bool TDlgSzukaj::FindNext() {
    if (Szukany->text().isEmpty()) return false;
    QTextDocument& text = *fText.document();
    // The search begins at the end of the selection, so a hit that is still marked is not found
    // again. Without a hit, it is repeated from position 0.
    QTextCursor found = text.find(Szukany->text(), fText.textCursor(), Flags());
    if (found.isNull()) found = text.find(Szukany->text(), 0, Flags());
    if (found.isNull()) {
        platform::Prompts::The().Tell(u"Nie znaleziono tekstu \"%1\""_s.arg(Szukany->text()));
        return false;
    }
    fText.setTextCursor(found);
    fText.ensureCursorVisible();
    return true;
}

bool TDlgSzukaj::IsFound(const QTextCursor& cursor) const {
    // Searches again from the start of the selection with the present options, and the hit must
    // cover just the selection. With whole words on, a marked "kot" inside "kotek" does not count.
    const QTextCursor again = fText.document()->find(Szukany->text(), cursor.selectionStart(), Flags());
    return cursor.hasSelection() && again.selectionStart() == cursor.selectionStart() &&
           again.selectionEnd() == cursor.selectionEnd();
}

// What is marked is replaced when it is the text that was looked for.
void TDlgSzukaj::Replace() {
    QTextCursor cursor = fText.textCursor();
    // Inserting replaces the selection and leaves the cursor of the editor behind the new text,
    // where FindNext goes on.
    if (IsFound(cursor)) cursor.insertText(Nowy->text());
    FindNext();
}

void TDlgSzukaj::ReplaceAll() {
    if (Szukany->text().isEmpty()) return;
    int count = 0;
    QTextCursor step(fText.document());
    // Joins all replacements into one step for undo.
    step.beginEditBlock();
    for (QTextCursor found = fText.document()->find(Szukany->text(), 0, Flags()); !found.isNull();
         found = fText.document()->find(Szukany->text(), found, Flags())) {
        // Leaves the cursor behind the new text, and the next search begins there. So replacing
        // "a" with "aa" in "a-a" ends after two, with "aa-aa".
        found.insertText(Nowy->text());
        ++count;
    }
    step.endEditBlock();
    platform::Prompts::The().Tell(u"Liczba zamian: %1"_s.arg(count));
}

}  // namespace fieldor
