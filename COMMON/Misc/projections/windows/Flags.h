#pragma once
#include <QIcon>

namespace misc {

// The flag with the number that the list of countries gives; empty for other numbers.
QIcon CountryFlag(int index);

}  // namespace misc
