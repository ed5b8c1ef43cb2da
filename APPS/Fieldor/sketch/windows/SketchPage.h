#pragma once
#include <QPageLayout>

#include "APPS/Fieldor/sketch/model/Viewport.h"

namespace fieldor {

// The view of a printed page. The options correct the lengths in each direction of the printer, whichever way the page
// is turned.
T_Viewport ViewOfPage(const TSetup& setup, const QPageLayout& page, int dotsPerInch);

}  // namespace fieldor
