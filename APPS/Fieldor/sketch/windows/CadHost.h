#pragma once
#include "COMMON/CAD/model/ICadModel.h"

namespace fieldor {

// The CAD program on the desktop, reached through the library Quillon beside this program.
bool HasCadHost();  // the library is there

// False: the user has chosen no CAD program, or it doesn't answer; the library has told it.
bool GetCadModelApplication(cad::Ref<cad::ICadModelApplication>& App);

}  // namespace fieldor
