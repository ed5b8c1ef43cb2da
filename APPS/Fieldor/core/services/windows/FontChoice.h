#pragma once
#include <QFont>

#include "APPS/Fieldor/core/services/Setup.h"

namespace fieldor {

QFont FontOf(const FontSetup& font);

// The font dialog. False: cancelled, the font stays.
bool ChooseFont(FontSetup& font);

}  // namespace fieldor
