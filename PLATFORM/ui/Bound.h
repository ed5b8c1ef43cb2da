#pragma once
#include <QLineEdit>
#include <functional>

#include "PLATFORM/data/Table.h"

namespace platform {

// One field of a table, which may be gone before its control. Showing it never fails: what can't be read now is "?".
class FieldLink : public Table::Watcher {
public:
    FieldLink(Table& table, const QString& column) : fField(&table[column]) { Watch(table); }
    Field* Source() const { return Watched ? fField : nullptr; }
    bool Open() const { return Watched && Watched->IsOpen(); }
    bool MayChange() const { return Open() && !Source()->ReadOnly && Watched->CanModify(); }
    QString Shown() const;
    Value Stored() const;
    void Forget() { fTyped = false; }  // gives up what was typed

protected:
    // Called at every key: from the first one on the row is being edited, so that a table that moves on stores the text
    // in the row it was typed for. False: the table refuses.
    bool Typing();
    // Nothing was typed, or it was given up with the row's other changes.
    bool IsTyped();
    // Stores what was typed. A refused text stays, selected and with the focus, and the exception goes on.
    void Store(QLineEdit& typed);
    // The user leaves the control: `store` runs in the command guard. The click that was to lead away from a refused
    // text does nothing else, or it would be refused once more.
    static void Leave(const QFocusEvent& event, const std::function<void()>& store);

private:
    Field* fField;
    bool fTyped = false;
    // The focus goes back to a refused text. The control that had just got it is not being left, and must not refuse
    // too: the two would throw the focus to and fro for ever.
    static inline bool fReturning = false;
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
};

}  // namespace platform
