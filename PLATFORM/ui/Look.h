#pragma once
#include <QBoxLayout>
#include <QGridLayout>
#include <initializer_list>

namespace platform {

// How all programs look: dense forms in the colours of the desktop, with Polish texts in Qt's own dialogs too. Once, at
// the start.
void UseClassicLook();

// Captions and controls in aligned columns; a row may hold several pairs side by side.
//
//     auto& base = AddGroup(*column, "Prosta podstawowa");
//     base.Row({{"&Początek", start}, {"&Koniec", end}}).Row({{"Przesunięcie", offset}});
class FieldRows : public QGridLayout {
    Q_OBJECT
public:
    struct Pair {
        QString caption;
        QWidget* control;
    };
    explicit FieldRows(QWidget* parent = nullptr);
    FieldRows& Row(std::initializer_list<Pair> pairs);
    FieldRows& Wide(QWidget* control);  // over all columns
};

// A frame with a title and rows in it, below what the layout holds so far.
FieldRows& AddGroup(QBoxLayout& to, const QString& title);

// Multiplies font, fixed sizes and window size; below 0.1 and at 1 nothing happens.
void ScaleForm(QWidget& form, double factor);

// Tab goes through the controls as they stand in the layouts: row by row, each frame as a whole.
void SetTabOrderAsLaidOut(QWidget& form);
QList<QWidget*> ControlsAsLaidOut(QWidget& form);  // those that take the focus, in that order

// Restores the window's place and size when it is first shown and keeps them, for this user, when it closes.
void RememberPlacement(QWidget& window, const QString& name);

}  // namespace platform
