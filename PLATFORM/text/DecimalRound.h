#pragma once

namespace platform {

// `value` rounded to `decimals` digits after the point (below 0: to tens, hundreds, ...), ties to the even digit.
// A value counts as a tie when it lies within the error that its binary form may have: 2.135 gives 2.14.
double DecimalRound(int decimals, double value);

}  // namespace platform
