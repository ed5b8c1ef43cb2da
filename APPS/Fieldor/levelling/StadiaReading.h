#pragma once
#include <optional>

namespace fieldor {

// A staff read at the three hairs of the telescope, in millimetres.
struct StadiaReading {
    std::optional<double> upper, middle, lower;
    // Metres. Any two hairs tell it; 0: there is only one.
    double Distance() const;
};

}  // namespace fieldor
