#pragma once
#include <QLineEdit>
#include <functional>

#include "PLATFORM/data/Table.h"

namespace platform {

// What a control and a grid cell have in common: one field of a table, which may be gone before its control.
class FieldLink : public Table::Watcher {
public:
    FieldLink(Table& table, const QString& column) : fField(&table[column]) { Watch(table); }
    Field* Source() const { return Watched ? fField : nullptr; }
    bool Open() const { return Watched && Watched->IsOpen(); }

private:
    Field* fField;
};

// Shows a field and stores what is typed when the edit is left, or when a command starts. A text that can't be
// stored stays, and so does the focus; Esc brings back the stored one. Without a name of its own it is called "Edit"
// and its column.
class BoundEdit : public QLineEdit, public FieldLink {
    Q_OBJECT
public:
    BoundEdit(Table& table, const QString& column, QWidget* parent = nullptr);
    void Flush() override;
    void Changed() override;

    // Run in the command guard.
    std::function<void()> OnEnter, OnExit, OnDblClick;

protected:
    void focusInEvent(QFocusEvent* event) override;
    void focusOutEvent(QFocusEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void Typing();
    bool fTyped = false;
};

}  // namespace platform
