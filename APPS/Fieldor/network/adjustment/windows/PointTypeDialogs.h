#pragma once
#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/RadioGroup.h"

namespace fieldor {

class Session;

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

// For the points that the user then chooses. Without `ask` they become points to be adjusted. False: none were chosen.
bool ChangeAdjustmentPointType(Session& session, bool ask);

}  // namespace fieldor
