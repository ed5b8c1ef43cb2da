#pragma once
#include "COMMON/CAD/bridge/Code.h"

namespace cad {

// Defines the command CookieCutter2, which cuts the drawing along a closed boundary that the user picks.
Lisp CookieCutterProgram();

}  // namespace cad
