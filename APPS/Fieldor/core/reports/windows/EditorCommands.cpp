#include <QComboBox>
#include <QFontComboBox>
#include <QTextList>
#include <QToolBar>

#include "APPS/Fieldor/core/reports/windows/ReportEditorWindow.h"
#include "APPS/Fieldor/core/reports/windows/TextDialogs.h"
#include "PLATFORM/document/Joint.h"
#include "PLATFORM/ui/Commands.h"
#include "PLATFORM/ui/Controls.h"
#include "PLATFORM/ui/GuiPrompts.h"

using namespace Qt::StringLiterals;
using platform::AddItem;
using platform::ModalResult;
using platform::RichText;
using platform::SpeedButton;

namespace fieldor {
namespace {

using Command = std::function<void()>;
struct Item {
    const char* name;
    const char* caption;
    const char* shortcut;
    Command command;
};

// Most need the text of the editor only: what stands unfinished in other windows may wait. Reports that leave it are
// compared with the job.
void AddItems(QMenu& menu, const std::vector<Item>& items, decltype(platform::RunCommand)* run = platform::RunAnyway) {
    for (const Item& item : items) {
        if (item.command)
            AddItem(menu, QString::fromUtf8(item.name), QString::fromUtf8(item.caption),
                    QString::fromUtf8(item.shortcut), item.command, run);
        else
            menu.addSeparator();
    }
}

const Item kLine{};

// Inserted columns make a table wider than the page; all then give way in proportion.
void KeepWidth(QTextTable& table, const std::function<void()>& change) {
    const auto width = [&] {
        double sum = 0;
        for (const QTextLength& column : table.format().columnWidthConstraints()) sum += column.rawValue();
        return sum;
    };
    const double before = width();
    change();
    const double factor = before / width();
    QTextTableFormat format = table.format();
    QList<QTextLength> columns = format.columnWidthConstraints();
    for (QTextLength& column : columns) column = QTextLength(QTextLength::FixedLength, column.rawValue() * factor);
    format.setColumnWidthConstraints(columns);
    table.setFormat(format);
}

void SetHeaderRows(QTextTable& table, int rows) {
    QTextTableFormat format = table.format();
    format.setHeaderRowCount(rows);
    table.setFormat(format);
}

// Aligned like a row that then stands beside it. The same rows are repeated on every page as before.
void InsertRow(QTextTable& table, int row, int like) {
    const int headers = table.format().headerRowCount();
    table.insertRows(row, 1);
    for (int column = 0; column < table.columns(); ++column)
        table.cellAt(row, column)
            .firstCursorPosition()
            .setBlockFormat(table.cellAt(like, column).firstCursorPosition().blockFormat());
    if (row < headers) SetHeaderRows(table, headers + 1);
}

void RemoveRows(QTextTable& table, int row, int rows) {
    const int headers = table.format().headerRowCount();
    SetHeaderRows(table, headers - std::clamp(headers - row, 0, rows));
    table.removeRows(row, rows);
}

// Puts paragraphs into a list, or takes them out. They go on with the list above them, as they do when read from a
// file.
void ToggleList(QTextCursor cursor, QTextListFormat::Style style) {
    const auto is = [style](const QTextList* list) { return list && list->format().style() == style; };
    const QTextBlock first = cursor.document()->findBlock(cursor.selectionStart());
    const bool out = is(cursor.currentList());
    QTextList* above = first.previous().textList();
    cursor.beginEditBlock();
    if (!out && !is(above)) cursor.createList(style);
    for (QTextBlock block = first; block.isValid() && block.position() <= cursor.selectionEnd(); block = block.next()) {
        if (!out && is(above)) above->add(block);
        if (out && block.textList()) block.textList()->remove(block);
    }
    if (out) {
        QTextBlockFormat plain;
        plain.setIndent(0);
        cursor.mergeBlockFormat(plain);
    }
    cursor.endEditBlock();
}

}  // namespace

void TFEdytor::BuildMenus() {
    using Part = RichTextView::Part;
    RichTextView* text = WPRichText;
    AddItems(AddMenu(u"&Plik"_s),
             {{"Nowy", "&Nowy", "Ctrl+N",
               [this] {
                   if (MayDiscard()) Empty();
               }},
              {"Otworz", "&Otwórz", "Ctrl+O", [this] { Otworz(); }},
              {"Zachowaj", "&Zachowaj", "Ctrl+S", [this] { Zachowaj(); }},
              {"ZachowajJako", "Zachowaj &jako...", "", [this] { ZachowajJako(); }},
              {"DopiszDoPliku", "&Dopisz do pliku...", "", [this] { DopiszDoPliku(); }},
              {"ZapiszJakoTxt", "Zapisz jako txt", "", [this] { ZapiszJakoTxt(); }},
              kLine,
              {"UstawieniaDrukarki", "&Ustawienia drukarki", "", [this] { UstawieniaDrukarki(); }},
              {"DrukujPyt", "&Drukuj...", "Ctrl+P", [this] { DrukujZPytaniem(); }}},
             platform::RunCommand);
    QMenu& file = *Menus().last();
    QMenu& sides = *file.addMenu(u"Druk &obustronny"_s);
    AddItems(sides,
             {{"NieparzysteStrony", "&Nieparzyste strony", "", [this] { Drukuj(RichText::Pages::Odd); }},
              {"ParzysteStrony", "&Parzyste strony", "", [this] { Drukuj(RichText::Pages::Even); }}},
             platform::RunCommand);
    AddItems(file, {{"Podglad", "&Podgląd wydruku", "", [this] { Podglad(); }}}, platform::RunCommand);
    AddItems(file, {kLine, {"ZamknijPyt", "&Zamknij", "", [this] { Close(); }}});

    QMenu& edit = AddMenu(u"&Edycja"_s);
    AddItems(edit, {{"Cofnij", "&Cofnij ...", "Ctrl+Z", [text] { text->undo(); }},
                    kLine,
                    {"Wytnij", "&Wytnij", "Ctrl+X", [text] { text->cut(); }},
                    {"Kopiuj", "&Kopiuj", "Ctrl+C", [text] { text->copy(); }},
                    {"Wklej", "W&klej", "Ctrl+V", [text] { text->paste(); }},
                    {"Kasuj", "K&asuj", "", [text] { text->textCursor().removeSelectedText(); }},
                    {"ZaznaczWszystko", "&Zaznacz wszystko", "Ctrl+A", [text] { text->selectAll(); }},
                    {"UsunZaznaczenie", "&Usuń zaznaczenie", "", [text] {
                         QTextCursor cursor = text->textCursor();
                         cursor.clearSelection();
                         text->setTextCursor(cursor);
                     }}});
    QAction* undo = edit.actions().first();
    undo->setEnabled(false);
    connect(text, &QTextEdit::undoAvailable, undo, &QAction::setEnabled);
    connect(text, &RichTextView::ViewChanged, undo,
            [text, undo] { undo->setEnabled(text->document()->isUndoAvailable()); });

    AddItems(AddMenu(u"&Wstaw"_s),
             {{"Rysunek", "&Rysunek", "", [this] { WstawRysunek(); }},
              {"Plik", "&Plik ", "", [this] { WstawPlik(); }},
              {"Symbol", "&Symbol", "", [this] { Symbol(); }},
              {"KoniecStrony", "&Koniec strony", "Ctrl+Return", [text] { text->BeginPage(true); }},
              {"Naglowek", "&Nagłówek", "", [this] { Naglowek(); }}});

    QMenu& view = AddMenu(u"W&idok"_s);
    const auto part = [this, text](Part part) {
        return [this, text, part] {
            text->Edit(part);
            if (text->document()->isEmpty()) text->setCurrentCharFormat(NormalTextA);
            ShowState();
        };
    };
    AddItems(view, {{"LamanieLinii", "Ł&amanie linii", "",
                     [text] {
                         const bool wraps = text->wordWrapMode() != QTextOption::NoWrap;
                         text->setWordWrapMode(wraps ? QTextOption::NoWrap : QTextOption::WrapAtWordBoundaryOrAnywhere);
                     }},
                    {"LinieRamek", "&Linie ramek", "",
                     [this] { fText.Layout().ShowGridLines(!fText.Layout().ShowsGridLines()); }},
                    kLine,
                    {"EdycjaNaglowka", "&Edycja nagłówka", "", part(Part::Header)},
                    {"EdycjaStopki", "Edycja &stopki", "", part(Part::Footer)},
                    {"EdycjaTekstu", "Edycja &tekstu", "", part(Part::Text)}});
    const std::pair<const char*, std::function<bool()>> switches[] = {
        {"LamanieLinii", [text] { return text->wordWrapMode() != QTextOption::NoWrap; }},
        {"LinieRamek", [this] { return fText.Layout().ShowsGridLines(); }},
        {"EdycjaNaglowka", [text] { return text->Edited() == Part::Header; }},
        {"EdycjaStopki", [text] { return text->Edited() == Part::Footer; }},
        {"EdycjaTekstu", [text] { return text->Edited() == Part::Text; }}};
    for (const auto& [name, state] : switches)
        fSwitches.emplace_back(view.findChild<QAction*>(QString::fromUtf8(name)), state);
    connect(&view, &QMenu::aboutToShow, this, &TFEdytor::ShowState);

    AddItems(AddMenu(u"&Format"_s),
             {{"Akapit", "&Akapit...", "", [this] { Akapit(); }},
              {"Ramka", "&Ramka...", "", [this] { Ramka(); }},
              {"RozmiarStrony", "&Rozmiar Strony, Marginesy...", "", [this] { RozmiarStrony(fText.Page()); }},
              {"Czcionka", "&Czcionka", "", [this] { Czcionka(); }}});
    AddItems(AddMenu(u"&Bufor"_s),
             {{"BuforWczytaj", "&Wczytaj", "", [this] { Wczytaj(); }},
              {"BuforKasuj", "&Kasuj", "", [this] { Kasuj(); }},
              {"BuforNaglowki", "&Pokaż nagłówki", "", [this] { PokazNaglowki(); }},
              {"BuforUsun", "&Usuń niezaznaczone", "", [this] { UsunNiezaznaczone(); }}},
             platform::RunCommand);

    auto* popup = new QMenu(text);
    AddItems(*popup, {{"PopupWytnij", "Wytni&j", "", [text] { text->cut(); }},
                      {"PopupKopiuj", "&Kopiuj", "", [text] { text->copy(); }},
                      {"PopupWklej", "&Wklej", "", [text] { text->paste(); }}});
    text->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(text, &QWidget::customContextMenuRequested, popup,
            [text, popup](const QPoint& at) { popup->popup(text->viewport()->mapToGlobal(at)); });
}

void TFEdytor::ShowState() {
    for (const auto& [item, state] : fSwitches) {
        item->setCheckable(true);
        item->setChecked(state());
    }
}

void TFEdytor::BuildToolBars(QBoxLayout& rows) {
    RichTextView* text = WPRichText;
    const auto add = [](QBoxLayout& to, const char* name, const char* caption, const char* hint, Command command,
                        decltype(platform::RunCommand)* run = platform::RunAnyway) {
        auto* button = new SpeedButton(QString::fromUtf8(name), QString::fromUtf8(caption), QString::fromUtf8(hint));
        if (command) platform::OnClick(button, std::move(command), run);
        to.addWidget(button);
        return button;
    };
    const auto letters = [this](auto set) {
        return [this, set] {
            QTextCharFormat change;
            set(change, WPRichText->currentCharFormat());
            ChangeLetters(change);
        };
    };

    auto* commands = new QHBoxLayout;
    add(*commands, "OtworzBtn", "Otwórz", "Otwórz", [this] { Otworz(); });
    add(
        *commands, "ZachowajBtn", "Zachowaj", "Zachowaj", [this] { Zachowaj(); }, platform::RunCommand);
    add(
        *commands, "SaveBtn", "Dopisz", "Dopisz do pliku...", [this] { DopiszDoPliku(); }, platform::RunCommand);
    add(
        *commands, "DrukujBtn", "Drukuj", "Natychmiastowy wydruk", [this] { Drukuj(RichText::Pages::All); },
        platform::RunCommand);
    commands->addSpacing(8);
    add(*commands, "WytnijBtn", "Wytnij", "Wytnij", [text] { text->cut(); });
    add(*commands, "KopiujBtn", "Kopiuj", "Kopiuj", [text] { text->copy(); });
    add(*commands, "WklejBtn", "Wklej", "Wklej", [text] { text->paste(); });
    commands->addSpacing(8);
    add(*commands, "SzukajBtn", "Szukaj", "Szukaj", [this] { fSearch->Open(false); });
    add(*commands, "ZamienBtn", "Zamień", "Zamień", [this] { fSearch->Open(true); });
    commands->addStretch();
    WPValueEdit1 = new QSpinBox;
    WPValueEdit1->setObjectName(u"WPValueEdit1"_s);
    WPValueEdit1->setRange(10, 500);
    WPValueEdit1->setSingleStep(10);
    WPValueEdit1->setSuffix(u" %"_s);
    WPValueEdit1->setValue(100);
    WPValueEdit1->setKeyboardTracking(false);
    platform::SetHint(WPValueEdit1, u"Powiększnie"_s);
    connect(WPValueEdit1, &QSpinBox::valueChanged, text, &RichTextView::SetZoom);
    connect(text, &RichTextView::ViewChanged, WPValueEdit1, &QSpinBox::setValue);
    commands->addWidget(WPValueEdit1);
    auto* pin = add(*commands, "SBPin", "Na wierzchu", "Zawsze widoczny", {});
    pin->setCheckable(true);
    connect(pin, &QToolButton::toggled, this, [this](bool on) {
        setWindowFlag(Qt::WindowStaysOnTopHint, on);
        show();
    });
    add(*commands, "DoBuforaBtn", "Do bufora", "Dodanie do bufora", [this] { DoBuforaBtnClick(); });
    add(*commands, "ZamknijBtn", "Zamknij", "Zamknięcie edytora", [this] { Close(); });
    rows.addLayout(commands);

    auto* format = new QHBoxLayout;
    auto* family = new QFontComboBox;
    family->setObjectName(u"CzcionkaNazwa"_s);
    family->setMaximumWidth(200);
    connect(family, &QComboBox::textActivated, this, [this](const QString& name) {
        QTextCharFormat change;
        change.setFontFamilies({name});
        ChangeLetters(change);
    });
    auto* size = new QComboBox;
    size->setObjectName(u"CzcionkaRozmiar"_s);
    size->setEditable(true);
    size->setInsertPolicy(QComboBox::NoInsert);
    for (const int points : {6, 7, 8, 9, 10, 11, 12, 14, 16, 18, 20, 24, 28, 36, 48, 72})
        size->addItem(QString::number(points));
    connect(size, &QComboBox::textActivated, this, [this](const QString& points) {
        if (points.toDouble() < 1) return;
        QTextCharFormat change;
        change.setFontPointSize(points.toDouble());
        ChangeLetters(change);
    });
    format->addWidget(family);
    format->addWidget(size);

    using Letters = QTextCharFormat;
    const auto toggle = [&](const char* name, const char* caption, const char* hint,
                            std::function<bool(const Letters&)> is, std::function<void(Letters&, bool)> set) {
        auto* button = add(*format, name, caption, hint,
                           letters([is, set](Letters& change, const Letters& now) { set(change, !is(now)); }));
        button->setCheckable(true);
        connect(text, &QTextEdit::currentCharFormatChanged, button,
                [button, is](const Letters& now) { button->setChecked(is(now)); });
        return button;
    };
    toggle(
        "Pogrubienie", "B", "Pogrubienie", [](const Letters& f) { return f.fontWeight() >= QFont::DemiBold; },
        [](Letters& f, bool on) { f.setFontWeight(on ? QFont::Bold : QFont::Normal); });
    toggle(
        "Kursywa", "I", "Kursywa", [](const Letters& f) { return f.fontItalic(); },
        [](Letters& f, bool on) { f.setFontItalic(on); });
    toggle(
        "Podkreslenie", "U", "Podkreślenie", [](const Letters& f) { return f.fontUnderline(); },
        [](Letters& f, bool on) { f.setFontUnderline(on); });
    const auto script = [&](const char* name, const char* caption, const char* hint,
                            Letters::VerticalAlignment raised) {
        toggle(
            name, caption, hint, [raised](const Letters& f) { return f.verticalAlignment() == raised; },
            [raised](Letters& f, bool on) { f.setVerticalAlignment(on ? raised : Letters::AlignNormal); });
    };
    script("IndeksGorny", "x²", "Indeks górny", Letters::AlignSuperScript);
    script("IndeksDolny", "x₂", "Indeks dolny", Letters::AlignSubScript);
    add(*format, "KolorLiter", "Kolor", "Kolor liter", letters([](Letters& change, const Letters& now) {
        if (const auto colour = platform::ChooseColour(now.foreground().color(), u"Kolor liter"_s))
            change.setForeground(*colour);
    }));
    add(*format, "KolorTla", "Tło", "Kolor tła", letters([](Letters& change, const Letters& now) {
        if (const auto colour = platform::ChooseColour(now.background().color(), u"Kolor tła"_s))
            change.setBackground(*colour);
    }));
    format->addSpacing(8);
    const std::tuple<const char*, const char*, const char*, Qt::Alignment> alignments[] = {
        {"DoLewej", "Lewo", "Wyrównaj do lewej", Qt::AlignLeft},
        {"DoSrodka", "Środek", "Wyśrodkuj", Qt::AlignHCenter},
        {"DoPrawej", "Prawo", "Wyrównaj do prawej", Qt::AlignRight},
        {"Obustronnie", "Oba", "Wyjustuj", Qt::AlignJustify}};
    for (const auto& [name, caption, hint, alignment] : alignments)
        add(*format, name, caption, hint, [text, alignment = alignment] { text->setAlignment(alignment); });
    format->addSpacing(8);
    const auto list = [text](QTextListFormat::Style style) {
        return [text, style] { ToggleList(text->textCursor(), style); };
    };
    add(*format, "Punktory", "•", "Punktory", list(QTextListFormat::ListDisc));
    add(*format, "Numeracja", "1.", "Numeracja", list(QTextListFormat::ListDecimal));
    auto* tables = new SpeedButton(u"Tabela"_s, u"Tabela"_s, u"Polecenia tabeli"_s);
    auto* menu = new QMenu(tables);
    AddTableMenu(*menu);
    tables->setMenu(menu);
    tables->setPopupMode(QToolButton::InstantPopup);
    format->addWidget(tables);
    format->addStretch();
    rows.addLayout(format);
    connect(text, &QTextEdit::currentCharFormatChanged, this, [family, size](const Letters& now) {
        family->setCurrentText(now.fontFamilies().toStringList().value(0));
        size->setCurrentText(QString::number(now.fontPointSize()));
    });
}

void TFEdytor::AddTableMenu(QMenu& menu) {
    using Cells = RichTextView::Cells;
    const auto inTable = [this](std::function<void(const Cells&)> change) {
        return [this, change] {
            const Cells cells = WPRichText->SelectedCells();
            if (!cells.table) return;
            QTextCursor step = WPRichText->textCursor();
            step.beginEditBlock();
            change(cells);
            step.endEditBlock();
        };
    };
    AddItems(
        menu,
        {{"WstawTabele", "Wstaw &tabelę...", "", [this] { WstawTabele(); }},
         kLine,
         {"WierszPowyzej", "Wiersz &powyżej", "",
          inTable([](const Cells& c) { InsertRow(*c.table, c.row, c.row + 1); })},
         {"WierszPonizej", "Wiersz p&oniżej", "",
          inTable([](const Cells& c) { InsertRow(*c.table, c.row + c.rows, c.row + c.rows - 1); })},
         {"KolumnaPrzed", "Kolumna p&rzed", "",
          inTable([](const Cells& c) { KeepWidth(*c.table, [&] { c.table->insertColumns(c.column, 1); }); })},
         {"KolumnaPo", "Kolumna &za", "", inTable([](const Cells& c) {
              KeepWidth(*c.table, [&] { c.table->insertColumns(c.column + c.columns, 1); });
          })},
         kLine,
         {"UsunWiersze", "Usuń &wiersze", "", inTable([](const Cells& c) { RemoveRows(*c.table, c.row, c.rows); })},
         {"UsunKolumny", "Usuń &kolumny", "",
          inTable([](const Cells& c) { c.table->removeColumns(c.column, c.columns); })},
         {"PolaczKomorki", "Połą&cz komórki", "", inTable([](const Cells& c) {
              if (c.rows == 1) c.table->mergeCells(c.row, c.column, 1, c.columns);
          })},
         kLine,
         {"WierszNaglowka", "Powtarzaj &nagłówek do tego wiersza", "", inTable([](const Cells& c) {
              const int rows = c.row + c.rows;
              SetHeaderRows(*c.table, c.table->format().headerRowCount() == rows ? 0 : rows);
          })}});
}

void TFEdytor::ChangeLetters(const QTextCharFormat& change) {
    WPRichText->mergeCurrentCharFormat(change);
    WPRichText->setFocus();
}

void TFEdytor::Akapit() {
    QTextCursor cursor = WPRichText->textCursor();
    TDlgAkapit dialog(cursor.blockFormat(), this);
    if (dialog.ShowModal() == ModalResult::Ok) cursor.mergeBlockFormat(dialog.Format());
}

void TFEdytor::Ramka() {
    const RichTextView::Cells cells = WPRichText->SelectedCells();
    if (!cells.table) return platform::Prompts::The().Tell(u"Ustaw kursor w tabeli"_s);
    TDlgRamka dialog(cells.table->cellAt(cells.row, cells.column).format().toTableCellFormat(), this);
    if (dialog.ShowModal() != ModalResult::Ok) return;
    QTextCursor step = WPRichText->textCursor();
    step.beginEditBlock();
    for (int r = cells.row; r < cells.row + cells.rows; ++r)
        for (int c = cells.column; c < cells.column + cells.columns; ++c) {
            QTextTableCell cell = cells.table->cellAt(r, c);
            cell.setFormat(dialog.Apply(cell.format()));
        }
    step.endEditBlock();
}

void TFEdytor::Czcionka() {
    const QTextCharFormat now = WPRichText->currentCharFormat();
    const auto font = platform::ChooseFont(now.font(), u"Czcionka"_s);
    if (!font) return;
    QTextCharFormat change;
    change.setFontFamilies({font->family()});
    change.setFontPointSize(font->pointSizeF());
    change.setFontWeight(font->weight());
    change.setFontItalic(font->italic());
    change.setFontUnderline(font->underline());
    change.setFontStrikeOut(font->strikeOut());
    ChangeLetters(change);
}

void TFEdytor::Symbol() {
    TDlgSymbol dialog(WPRichText->currentFont(), this);
    if (dialog.ShowModal() == ModalResult::Ok) WPRichText->insertPlainText(dialog.Symbol());
}

void TFEdytor::Naglowek() {
    for (const QString& line : fSetup.RapNaglowek) WPRichText->InsertText(line + u'\n');
}

void TFEdytor::WstawTabele() {
    if (WPRichText->SelectedCells().table)
        return platform::Prompts::The().Tell(u"W tabeli nie można wstawić drugiej"_s);
    TDlgTabela dialog(this);
    if (dialog.ShowModal() != ModalResult::Ok) return;
    ReportTable table(fSetup, u',');
    const std::vector<int> columns(dialog.Columns(), 65);
    table.AddHeader(QStringList(dialog.Columns()), columns);
    for (int row = 1; row < dialog.Rows(); ++row)
        table.AddRow(std::vector<ReportTable::Text>(dialog.Columns()), row + 1 == dialog.Rows());
    WPRichText->Insert({table.Take()});
}

}  // namespace fieldor
