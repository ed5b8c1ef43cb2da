#pragma once
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

class Session;
enum class NetworkKind;

// "Typ punktów": what adjusted points are stored as.
class TDlgTypWyrPkt : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgTypWyrPkt(Session&);
    std::optional<int> Ask();  // the type; nothing: cancelled

private:
    platform::RadioGroup* Typ;
};

// "Zmiana typu punktów": which points stand fixed, and which are adjusted.
class TDlgWyrPkt : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgWyrPkt(Session&);
    std::optional<int> Ask();

private:
    platform::RadioGroup* RBTyp;
};

// For the points that the user then chooses. Without `ask` they become points to be adjusted.
void ChangeAdjustmentPointType(Session& session, bool ask);
// They are adjusted in this network, and stay what they are in the other one. False: none were chosen.
bool ChoosePointsToAdjust(Session& session, NetworkKind network);

}  // namespace fieldor
