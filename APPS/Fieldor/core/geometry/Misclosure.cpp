#include "APPS/Fieldor/core/geometry/Misclosure.h"

#include <algorithm>
#include <cmath>

#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr double kUnit = 0.0001;

constexpr double kMostUnits = 1e9;  // more is no misclosure, but a coordinate that was typed as a height

// 0.0003 / 0.0001 is a hair below 3.
int WholeUnits(double value) { return int(std::min(kMostUnits, std::floor(std::abs(value) / kUnit + 1e-6))); }

struct Section {
    int units = 0;
    bool marked = false;
};

// One step to the middle, half of the others to each side. Returns how many found no section.
int Halve(std::vector<Section>& sections, int low, int high, int steps, int unitsOfStep) {
    if (steps == 0 || low > high) return steps;
    const int middle = (low + high) / 2;
    sections[middle].units += unitsOfStep;
    sections[middle].marked = true;
    const int below = (steps - 1) / 2;
    return Halve(sections, low, middle - 1, below, unitsOfStep) +
           Halve(sections, middle + 1, high, steps - 1 - below, unitsOfStep);
}

}  // namespace

double SplitCorrectionH(int n, double total, int ndigh) {
    if (std::abs(total) < kUnit || n < 2) return total;
    double share = 0;
    for (; n >= 1 && share == 0; --n) share = platform::RoundAsShown(total / n, ndigh);
    return share;
}

std::vector<double> DistributeMisclosure(int n, double misclosure, double step) {
    std::vector<double> corrections(std::max(n, 0));
    int left = WholeUnits(misclosure);
    if (n < 1 || left < 1) return corrections;
    const double unit = std::copysign(kUnit, misclosure);
    const double rest = misclosure - left * unit;
    const int unitsOfStep = std::max(1, WholeUnits(step));

    std::vector<Section> sections(n);
    const int each = left / unitsOfStep / n * unitsOfStep;
    for (Section& s : sections) s.units = each;
    left -= each * n;
    const int unplaced = Halve(sections, 0, n - 1, left / unitsOfStep, unitsOfStep);
    left = left % unitsOfStep + unplaced * unitsOfStep;

    const int middle = (n - 1) / 2;
    auto last = sections.begin() + middle;
    if (last->marked) last = std::ranges::find(sections, false, &Section::marked);
    if (last == sections.end()) last = sections.begin() + middle;
    last->units += left;

    std::ranges::transform(sections, corrections.begin(), [&](const Section& s) { return s.units * unit; });
    corrections[middle] += rest;
    return corrections;
}

}  // namespace fieldor
