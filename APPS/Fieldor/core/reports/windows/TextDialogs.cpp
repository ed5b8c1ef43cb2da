/*
 * Builds the forms that ask for page size, paragraph format, cell borders, a symbol and the size
 * of a new table. A constructor copies the present values into the controls, and a const method
 * turns the controls back into a value once the form is closed; no document is changed here.
 * Lengths pass through twips on both ways: LengthBox divides them into the unit shown, Twips
 * multiplies them back. The choices in lists are indexes into the constant arrays below, so the
 * order of an array and of its captions belong together.
 */
#include "APPS/Fieldor/core/reports/windows/TextDialogs.h"

#include <QBoxLayout>
#include <array>

#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/ui/Look.h"

using namespace Qt::StringLiterals;
using platform::FromTwips;
using platform::kTwipsPerPixel;
using platform::ModalResult;

namespace fieldor {
namespace {

// An inch has 1440 twips, so a centimetre has about 566.93 and a point, a 72nd of an inch, has 20.
constexpr double kCentimetre = 1440 / 2.54, kPoint = 20;  // twips

struct Unit {
    double twips;
    QString name;
    int decimals;
    double step;
};
const Unit kInCentimetres{kCentimetre, u" cm"_s, 2, 0.1}, kInPoints{kPoint, u" pkt"_s, 2, 1};

// The value comes in twips, but the range in the unit shown. Decimals and range must be set before
// the value, because the box rounds and clips what it is given: its default range ends at 99.99,
// which would cut a sheet of 110 cm. 11906 twips show as 21.00 cm.
QDoubleSpinBox* LengthBox(const QString& name, double twips, const Unit& unit, double from, double to) {
    auto* box = new QDoubleSpinBox;
    box->setObjectName(name);
    box->setDecimals(unit.decimals);
    box->setSingleStep(unit.step);
    box->setRange(from, to);
    box->setSuffix(unit.name);
    box->setValue(twips / unit.twips);
    return box;
}

// The way back from LengthBox, to whole twips: 21.00 cm are 11905.51, so 11906. The unit must be
// the one the box was made with.
int Twips(const QDoubleSpinBox* box, const Unit& unit) { return qRound(box->value() * unit.twips); }

template <class Box>
Box* Named(const QString& name, Box* box) {
    box->setObjectName(name);
    return box;
}

// An index of -1, as IndexIn gives for an unknown value, selects the first item, so the index read
// back later is valid for the array.
QComboBox* Choice(const QString& name, const QStringList& items, int chosen) {
    auto* box = Named(name, new QComboBox);
    box->addItems(items);
    box->setCurrentIndex(std::max(0, chosen));
    return box;
}

// The form is the parent of the layout and deletes it, so the reference holds as long as the form.
QVBoxLayout& Begin(platform::Form& form, const QString& name, const QString& title) {
    form.setObjectName(name);
    form.setWindowTitle(title);
    return *new QVBoxLayout(&form);
}

void End(platform::Form& form, QVBoxLayout& rows) {
    form.AddButtons(rows, {{u"OK"_s, ModalResult::Ok}, {u"Anuluj"_s, ModalResult::Cancel}});
}

struct Sheet {
    QString name;
    int width, height;  // twips
};
// The entry without a size must stay last: the constructor of TDlgStrona falls back to the last
// index for an unknown size, and SizeChosen takes a width of 0 as nothing to fill in.
const std::array<Sheet, 7> kSheets{{{u"A4"_s, 11906, 16838},
                                    {u"A4 poziomo"_s, 16838, 11906},
                                    {u"A3"_s, 16838, 23811},
                                    {u"A3 poziomo"_s, 23811, 16838},
                                    {u"A5"_s, 8391, 11906},
                                    {u"A5 poziomo"_s, 11906, 8391},
                                    {u"Inny"_s, 0, 0}}};

// These three stand in the order of the captions in TDlgAkapit and TDlgRamka; a value added or
// moved here needs the same there.
constexpr std::array kAlignments{Qt::AlignLeft, Qt::AlignHCenter, Qt::AlignRight, Qt::AlignJustify};
constexpr std::array kSpacings{100, 150, 200};
constexpr std::array kLines{QTextFrameFormat::BorderStyle_Solid, QTextFrameFormat::BorderStyle_Dotted,
                            QTextFrameFormat::BorderStyle_Dashed};

// Western and Greek letters, punctuation, currencies, letter-like signs, arrows, mathematics, shapes.
constexpr std::pair<char16_t, char16_t> kSymbols[] = {{0xa1, 0xac},     {0xae, 0x17f},    {0x391, 0x3c9},
                                                      {0x2010, 0x2044}, {0x20a0, 0x20ac}, {0x2103, 0x2122},
                                                      {0x2190, 0x2195}, {0x2200, 0x2265}, {0x25a0, 0x25d7}};

// Gives -1 for a value that is not in the list, which Choice turns into the first item.
template <class Values, class Value>
int IndexIn(const Values& values, Value value) {
    const auto found = std::ranges::find(values, value);
    return found == values.end() ? -1 : int(found - values.begin());
}

}  // namespace

TDlgStrona::TDlgStrona(const platform::PageSetup& page, QWidget* owner) : Form(owner) {
    QVBoxLayout& rows = Begin(*this, u"DlgStrona"_s, u"Rozmiar strony, marginesy"_s);
    QStringList names;
    for (const Sheet& sheet : kSheets) names << sheet.name;
    const auto same =
        std::ranges::find_if(kSheets, [&](const Sheet& s) { return s.width == page.width && s.height == page.height; });
    // When no sheet fits, the search ends at 7, one past the last, and the minimum makes it 6, the
    // entry for other sizes.
    Format = Choice(u"Format"_s, names, int(std::min<std::size_t>(same - kSheets.begin(), kSheets.size() - 1)));
    Szerokosc = LengthBox(u"Szerokosc"_s, page.width, kInCentimetres, 5, 120);
    Wysokosc = LengthBox(u"Wysokosc"_s, page.height, kInCentimetres, 5, 120);
    Lewy = LengthBox(u"Lewy"_s, page.left, kInCentimetres, 0, 50);
    Prawy = LengthBox(u"Prawy"_s, page.right, kInCentimetres, 0, 50);
    Gorny = LengthBox(u"Gorny"_s, page.top, kInCentimetres, 0, 50);
    Dolny = LengthBox(u"Dolny"_s, page.bottom, kInCentimetres, 0, 50);
    platform::AddGroup(rows, u"Papier"_s)
        .Row({{u"&Format"_s, Format}})
        .Row({{u"&Szerokość"_s, Szerokosc}, {u"&Wysokość"_s, Wysokosc}});
    platform::AddGroup(rows, u"Marginesy"_s)
        .Row({{u"&Lewy"_s, Lewy}, {u"&Prawy"_s, Prawy}})
        .Row({{u"&Górny"_s, Gorny}, {u"&Dolny"_s, Dolny}});
    End(*this, rows);
    // This signal comes only when the user picks an item, so opening the form does not overwrite
    // the size it was given.
    connect(Format, &QComboBox::activated, this, &TDlgStrona::SizeChosen);
    // Half of the paper stays for the text.
    OnCloseQuery = [this] {
        // The margins matter only for OK; with another result the form may close whatever the
        // boxes hold.
        if (Result() != ModalResult::Ok) return true;
        const platform::PageSetup chosen = Page();
        if (chosen.TextWidth() >= chosen.width / 4 && chosen.height - chosen.top - chosen.bottom >= chosen.height / 4)
            return true;
        platform::Prompts::The().Tell(u"Marginesy są za duże dla tej strony"_s, platform::Prompts::Icon::Error);
        return false;
    };
}

void TDlgStrona::SizeChosen() {
    const Sheet& sheet = kSheets.at(Format->currentIndex());
    if (!sheet.width) return;
    // The box rounds this to hundredths; Page finds the exact size again.
    Szerokosc->setValue(sheet.width / kCentimetre);
    Wysokosc->setValue(sheet.height / kCentimetre);
}

// A known sheet keeps its exact size: the boxes show hundredths of a centimetre only.
platform::PageSetup TDlgStrona::Page() const {
    // The fields go in the order width, height, left, top, right, bottom, which is not the order
    // of the boxes on the form.
    platform::PageSetup page{Twips(Szerokosc, kInCentimetres), Twips(Wysokosc, kInCentimetres),
                             Twips(Lewy, kInCentimetres),      Twips(Gorny, kInCentimetres),
                             Twips(Prawy, kInCentimetres),     Twips(Dolny, kInCentimetres)};
    // Showing two decimals shifts a length by up to 3 twips, and a hundredth of a centimetre is
    // 5.67. So 21.01 cm, 11911 twips, still becomes the 11906 of A4, while 21.02 cm, 11917, stays
    // as typed. The entry of size 0 never fits, as the boxes begin at 5 cm.
    for (const Sheet& sheet : kSheets)
        if (std::abs(page.width - sheet.width) < 6 && std::abs(page.height - sheet.height) < 6)
            page.width = sheet.width, page.height = sheet.height;
    return page;
}

TDlgAkapit::TDlgAkapit(const QTextBlockFormat& format, QWidget* owner) : Form(owner) {
    QVBoxLayout& rows = Begin(*this, u"DlgAkapit"_s, u"Akapit"_s);
    // The vertical flags are masked out, since the lookup compares whole values.
    const auto alignment = Qt::AlignmentFlag(int(format.alignment() & Qt::AlignHorizontal_Mask));
    Wyrownanie = Choice(u"Wyrownanie"_s, {u"Do lewej"_s, u"Do środka"_s, u"Do prawej"_s, u"Obustronnie"_s},
                        IndexIn(kAlignments, alignment));
    // The height is a percentage only for this type; for others it may be a length, so they count
    // as 100. A height of 150 selects the second item, and one that is not listed shows as the
    // first.
    const int spacing =
        format.lineHeightType() == QTextBlockFormat::ProportionalHeight ? int(format.lineHeight()) : 100;
    Interlinia =
        Choice(u"Interlinia"_s, {u"Pojedyncza"_s, u"1,5 wiersza"_s, u"Podwójna"_s}, IndexIn(kSpacings, spacing));
    // Formats hold lengths in pixels, so they are brought to twips for the box; Format goes the
    // opposite way with FromTwips.
    Lewe = LengthBox(u"Lewe"_s, format.leftMargin() * kTwipsPerPixel, kInCentimetres, 0, 30);
    Prawe = LengthBox(u"Prawe"_s, format.rightMargin() * kTwipsPerPixel, kInCentimetres, 0, 30);
    // A negative indent lets the first line hang out to the left of the others.
    Pierwszy = LengthBox(u"Pierwszy"_s, format.textIndent() * kTwipsPerPixel, kInCentimetres, -30, 30);
    Przed = LengthBox(u"Przed"_s, format.topMargin() * kTwipsPerPixel, kInPoints, 0, 500);
    Po = LengthBox(u"Po"_s, format.bottomMargin() * kTwipsPerPixel, kInPoints, 0, 500);
    NowaStrona = Named(u"NowaStrona"_s, new QCheckBox(u"Od &nowej strony"_s));
    // Tests the one bit, because the policy is a set of flags that may also ask for a break after
    // the paragraph.
    NowaStrona->setChecked(format.pageBreakPolicy() & QTextFormat::PageBreak_AlwaysBefore);
    platform::AddGroup(rows, u"Układ"_s).Row({{u"&Wyrównanie"_s, Wyrownanie}, {u"&Interlinia"_s, Interlinia}});
    platform::AddGroup(rows, u"Wcięcia"_s)
        .Row({{u"&Lewe"_s, Lewe}, {u"&Prawe"_s, Prawe}})
        .Row({{u"Pierwszy &wiersz"_s, Pierwszy}});
    platform::AddGroup(rows, u"Odstępy"_s).Row({{u"P&rzed"_s, Przed}, {u"P&o"_s, Po}}).Wide(NowaStrona);
    End(*this, rows);
}

// Begins with an empty format, so it holds just the properties of this form, and merging it leaves
// the others of a paragraph alone. The page break is set also when unchecked, so that merging
// takes away an earlier one.
QTextBlockFormat TDlgAkapit::Format() const {
    QTextBlockFormat format;
    format.setAlignment(kAlignments.at(Wyrownanie->currentIndex()));
    format.setLineHeight(kSpacings.at(Interlinia->currentIndex()), QTextBlockFormat::ProportionalHeight);
    format.setLeftMargin(FromTwips(Twips(Lewe, kInCentimetres)));
    format.setRightMargin(FromTwips(Twips(Prawe, kInCentimetres)));
    format.setTextIndent(FromTwips(Twips(Pierwszy, kInCentimetres)));
    format.setTopMargin(FromTwips(Twips(Przed, kInPoints)));
    format.setBottomMargin(FromTwips(Twips(Po, kInPoints)));
    format.setPageBreakPolicy(NowaStrona->isChecked() ? QTextFormat::PageBreak_AlwaysBefore
                                                      : QTextFormat::PageBreak_Auto);
    return format;
}

TDlgRamka::TDlgRamka(const QTextTableCellFormat& format, QWidget* owner) : Form(owner) {
    QVBoxLayout& rows = Begin(*this, u"DlgRamka"_s, u"Ramka"_s);
    const auto side = [](const QString& name, const QString& caption, double width) {
        auto* box = Named(name, new QCheckBox(caption));
        box->setChecked(width > 0);
        return box;
    };
    Lewa = side(u"Lewa"_s, u"&Lewa"_s, format.leftBorder());
    Gorna = side(u"Gorna"_s, u"&Górna"_s, format.topBorder());
    Prawa = side(u"Prawa"_s, u"&Prawa"_s, format.rightBorder());
    Dolna = side(u"Dolna"_s, u"&Dolna"_s, format.bottomBorder());
    // The form has one width for all four sides: with lines of 0.5 and 1 point it shows 1. A cell
    // without lines is offered 5 twips, which is 0.25 point, the least the box allows.
    const double width =
        std::max({format.leftBorder(), format.topBorder(), format.rightBorder(), format.bottomBorder()});
    const auto line = format.bottomBorder() > 0 ? format.bottomBorderStyle() : format.rightBorderStyle();
    Linia = Choice(u"Linia"_s, {u"Ciągła"_s, u"Kropkowana"_s, u"Kreskowana"_s}, IndexIn(kLines, line));
    Grubosc = LengthBox(u"Grubosc"_s, width > 0 ? width * kTwipsPerPixel : 5, kInPoints, 0.25, 10);
    // The step of the unit, a whole point, would be too coarse for lines this thin.
    Grubosc->setSingleStep(0.25);
    platform::AddGroup(rows, u"Linie komórek"_s).Row({{{}, Lewa}, {{}, Prawa}}).Row({{{}, Gorna}, {{}, Dolna}});
    platform::AddGroup(rows, u"Rodzaj"_s).Row({{u"L&inia"_s, Linia}, {u"G&rubość"_s, Grubosc}});
    End(*this, rows);
}

QTextCharFormat TDlgRamka::Apply(const QTextCharFormat& format) const {
    QTextCharFormat framed = format;
    const double width = FromTwips(Twips(Grubosc, kInPoints));
    const struct {
        const QCheckBox* box;
        int border, style;
    } sides[] = {{Lewa, QTextFormat::TableCellLeftBorder, QTextFormat::TableCellLeftBorderStyle},
                 {Gorna, QTextFormat::TableCellTopBorder, QTextFormat::TableCellTopBorderStyle},
                 {Prawa, QTextFormat::TableCellRightBorder, QTextFormat::TableCellRightBorderStyle},
                 {Dolna, QTextFormat::TableCellBottomBorder, QTextFormat::TableCellBottomBorderStyle}};
    // An unchecked side gets a width of 0 instead of being left out, so that a line it had before
    // disappears. Everything else in the given format is kept.
    for (const auto& side : sides) {
        framed.setProperty(side.border, side.box->isChecked() ? width : 0.0);
        framed.setProperty(side.style, int(kLines.at(Linia->currentIndex())));
    }
    return framed;
}

TDlgSymbol::TDlgSymbol(const QFont& font, QWidget* owner) : Form(owner) {
    QVBoxLayout& rows = Begin(*this, u"DlgSymbol"_s, u"Symbol"_s);
    Znaki = Named(u"Znaki"_s, new QListWidget);
    Znaki->setViewMode(QListView::IconMode);
    Znaki->setMovement(QListView::Static);
    Znaki->setResizeMode(QListView::Adjust);
    Znaki->setUniformItemSizes(true);
    Znaki->setFont(QFont(font.family(), 14));
    Znaki->setGridSize({34, 34});
    // Must be taken after the font of the list is set, as it decides which symbols are offered:
    // those the font lacks are left out.
    const QFontMetrics metrics(Znaki->font());
    for (const auto& [first, last] : kSymbols)
        for (char16_t c = first; c <= last; ++c)
            if (QChar(c).isPrint() && metrics.inFont(QChar(c))) Znaki->addItem(QString(QChar(c)));
    // Lets OK give a symbol at once, without a click. If the font has none of them, the list stays
    // empty and Symbol gives an empty string.
    Znaki->setCurrentRow(0);
    Znaki->setMinimumSize(580, 320);
    rows.addWidget(Znaki);
    End(*this, rows);
    // Activating a symbol, such as by a double click, chooses it and accepts the form in one step.
    connect(Znaki, &QListWidget::itemActivated, this, [this] { SetResult(ModalResult::Ok); });
}

QString TDlgSymbol::Symbol() const { return Znaki->currentItem() ? Znaki->currentItem()->text() : QString(); }

TDlgTabela::TDlgTabela(QWidget* owner) : Form(owner) {
    QVBoxLayout& rows = Begin(*this, u"DlgTabela"_s, u"Wstaw tabelę"_s);
    // A plain number: factor 1, no suffix and no decimals, so the boxes hold whole values and the
    // casts in Rows and Columns lose nothing.
    const Unit count{1, {}, 0, 1};
    Wiersze = LengthBox(u"Wiersze"_s, 3, count, 1, 1000);
    Kolumny = LengthBox(u"Kolumny"_s, 3, count, 1, 30);
    platform::AddGroup(rows, u"Tabela"_s).Row({{u"&Wiersze"_s, Wiersze}, {u"&Kolumny"_s, Kolumny}});
    End(*this, rows);
}

}  // namespace fieldor
