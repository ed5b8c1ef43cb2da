#pragma once
#include <QStringList>
#include <QWidget>
#include <functional>
#include <vector>

class QBoxLayout;
class QMenu;

namespace platform {

// Things to choose from on the left ("SrcList"), the chosen ones on the right ("DstList") in an order that the user
// can change by dragging, and the buttons that move them. It knows their texts only: an entry is its place in what was
// offered, by which the owner finds the thing itself. No command takes more than a pass over the lists.
class TwoLists : public QWidget {
    Q_OBJECT
public:
    using Entries = std::vector<int>;
    using Test = std::function<bool(int entry)>;
    enum Side { Source, Chosen };

    struct Description {
        const char *source, *chosen;                    // titles
        std::function<bool(int a, int b)> before = {};  // with it each list has a button "Sortuj"
        bool sourceKeepsOrder = false;                  // what is given back returns to its place, not to the end
        bool lastFirst = false;                         // marked entries move from the last one up
    };
    struct Button {
        const char *name, *caption, *hint;
        std::function<void()> command;
        bool needsSource = false;  // disabled while nothing is left to choose
    };

    explicit TwoLists(Description what);
    void AddButtons(std::initializer_list<Button> group);  // below the others

    // What was chosen before stays chosen, as far as its text is still offered.
    void Offer(QStringList texts);
    const Entries& In(Side side) const;
    QStringList Texts(Side side) const;
    // Throws DataError while nothing is chosen: what is only marked on the left isn't. For a dialog that takes OK.
    void NeedChosen() const;
    void Propose();               // what is chosen now, from an earlier time
    QStringList LeftOut() const;  // by a user who has taken the proposal as it was
    QStringList AddedTo()
        const;  // the proposal, where the user has only chosen more. They may be all: then there is none

    // Whatever moves, moves to the end of the other list.
    void MoveMarked(Side from);
    void MoveAll(Side from);
    void Choose(const QStringList& texts);  // in this order; those that aren't on the left are passed over
    void ChooseIf(const Test& wanted);
    void Add(const QString& text);  // chosen, though it was not offered
    void Keep(const Test& stays);   // in both lists

    void SetMenu(QMenu* menu);  // of the right button; its shortcuts work in the whole window

private:
    class List;
    QBoxLayout* MakeList(Side side, const char* name, const char* title);
    void Change(const std::function<void()>& change);
    void Move(Side from, const Test& moves, bool lastFirst = false);
    void MarkNext(Side side, int row);

    const Description fWhat;
    QStringList fTexts;
    List* fLists[2];
    Entries fProposed;
    QBoxLayout* fButtons;
};

}  // namespace platform
