#pragma once
#include <QListWidget>
#include <QToolButton>
#include <functional>

namespace platform {

class Form;

// Shown beside the pointer, and in the hint line of the main window: "short" for both, or "short|long".
void SetHint(QWidget* control, const QString& hint);

// A button that takes no focus: what is being typed stays where it is until its command has stored it.
class SpeedButton : public QToolButton {
    Q_OBJECT
public:
    SpeedButton(const QString& name, const QString& caption, const QString& hint, std::function<void()> command = {},
                QWidget* parent = nullptr);
    // One of several, of which one is down. `parent` holds the group.
    SpeedButton& Switch(bool down = false);
};

// "Zamknij", at the end of a window's tool bar.
SpeedButton* ClosingButton(Form& form);

// A list whose lines can be marked with Ctrl and Shift and dragged to another place.
class ListBox : public QListWidget {
    Q_OBJECT
public:
    explicit ListBox(QWidget* parent = nullptr, bool reorder = true);
    void SetLines(const QStringList& lines);
    QStringList Lines() const;
    QStringList Marked() const;
    void MoveMarked(int by);  // up (-1) or down (1), together
};

// Draws above another widget without touching it: rubber lines, a frame being drawn, a cross.
class Overlay : public QWidget {
    Q_OBJECT
public:
    explicit Overlay(QWidget* over);
    void Draw(std::function<void(QPainter&)> draw);  // nothing: cleared

protected:
    void paintEvent(QPaintEvent* event) override;
    bool eventFilter(QObject* object, QEvent* event) override;

private:
    std::function<void(QPainter&)> fDraw;
};

}  // namespace platform
