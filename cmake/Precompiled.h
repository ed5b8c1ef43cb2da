// What nearly every source needs, compiled once for the modules that compute and once for those with windows.
#ifdef QT_WIDGETS_LIB
#include <QtWidgets>
#else
#include <QtCore>
#endif
#include <cmath>
#include <expected>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>
