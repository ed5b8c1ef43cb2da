/*
 * Forms that ask for the layout and the extras of a text. The caller passes the present format or
 * page where there is one, shows the form and, if it ends with Ok, reads the choice from its
 * public methods. The forms only hand back values; applying them to the text is left to the
 * caller.
 */
#pragma once
#include <QCheckBox>
#include <QComboBox>
#include <QDoubleSpinBox>
#include <QLineEdit>
#include <QListWidget>
#include <optional>

#include "PLATFORM/document/Page.h"
#include "PLATFORM/document/RichText.h"
#include "PLATFORM/ui/Form.h"

namespace fieldor {

// "Rozmiar strony, marginesy". Lengths are shown in centimetres.
class TDlgStrona : public platform::Form {
    Q_OBJECT
public:
    TDlgStrona(const platform::PageSetup& page, QWidget* owner);
    // In twips, read from the boxes and not from the chosen sheet; a size very near a known sheet
    // becomes that sheet.
    platform::PageSetup Page() const;

private:
    void SizeChosen();
    QComboBox* Format;
    QDoubleSpinBox *Szerokosc, *Wysokosc, *Lewy, *Prawy, *Gorny, *Dolny;
};

// "Akapit"
class TDlgAkapit : public platform::Form {
    Q_OBJECT
public:
    TDlgAkapit(const QTextBlockFormat& format, QWidget* owner);
    QTextBlockFormat Format() const;

private:
    QComboBox *Wyrownanie, *Interlinia;
    QDoubleSpinBox *Lewe, *Prawe, *Pierwszy, *Przed, *Po;
    QCheckBox* NowaStrona;
};

// "Ramka": the frame lines of table cells.
class TDlgRamka : public platform::Form {
    Q_OBJECT
public:
    TDlgRamka(const QTextTableCellFormat& format, QWidget* owner);
    // `format` with the chosen lines.
    QTextCharFormat Apply(const QTextCharFormat& format) const;

private:
    QCheckBox *Lewa, *Gorna, *Prawa, *Dolna;
    QComboBox* Linia;
    QDoubleSpinBox* Grubosc;
};

// "Symbol": a letter that the keyboard lacks.
class TDlgSymbol : public platform::Form {
    Q_OBJECT
public:
    TDlgSymbol(const QFont& font, QWidget* owner);
    // Empty when no symbol is selected.
    QString Symbol() const;

private:
    QListWidget* Znaki;
};

// "Wstaw tabelę"
class TDlgTabela : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgTabela(QWidget* owner);
    // The box has no decimals and begins at 1, so there is at least one row.
    int Rows() const { return int(Wiersze->value()); }
    int Columns() const { return int(Kolumny->value()); }

private:
    QDoubleSpinBox *Wiersze, *Kolumny;
};

}  // namespace fieldor
