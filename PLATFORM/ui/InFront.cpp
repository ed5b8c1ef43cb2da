#include "PLATFORM/ui/InFront.h"

#include <QPointer>

#include "PLATFORM/system/Prompts.h"

namespace platform {

InFront::InFront(Form& form) : fPlace(std::ssize(Prompts::Listeners())) {
    Prompts::Listeners().push_back([this, form = QPointer(&form)] {
        if (!std::exchange(fHasSpoken, true) && form) form->Show();
    });
}

InFront::~InFront() { Prompts::Listeners().erase(Prompts::Listeners().begin() + fPlace); }

}  // namespace platform
