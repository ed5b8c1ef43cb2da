#pragma once
#include <array>

#include "APPS/Fieldor/core/points/Punkt.h"
#include "PLATFORM/ui/Form.h"

class QBoxLayout;
class QGridLayout;
class QLineEdit;

namespace fieldor {

class Session;
struct TSetup;

// A point with the digits that the options show.
Punkt Shown(Punkt point, const TSetup& setup);

// "Kolizja numeracji - ręczny dobór danych": the result is put together value by value. What is taken over from one of
// the points keeps all its digits.
class TDlgKolizjaEx : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgKolizjaEx(Session& session);

    // `NewPkt` becomes the result; false: cancelled, it stays.
    bool Execute(const Punkt& OldPkt, Punkt& NewPkt);

private:
    struct Group {
        QGridLayout* grid;
        std::array<QLineEdit*, 4> edits;  // X, Y, H, code
    };
    Group AddGroup(QBoxLayout& layout, const QString& title, const std::array<const char*, 4>& names);
    struct Choice;
    static const Choice kChoices[];
    void AddChoice(const Choice& choice);
    void Show(const Group& group, const Punkt& point);
    void Print();

    Session& fSession;
    Punkt fOld, fNew, fResult;
    Group Old, New, Result;
};

}  // namespace fieldor
