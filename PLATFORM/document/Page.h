#pragma once

namespace platform {

// Formats of texts measure in Qt's pixels of 1/96 inch, pages and files in twips.
inline constexpr double kTwipsPerPixel = 15;
constexpr double FromTwips(double twips) { return twips / kTwipsPerPixel; }
inline constexpr int kDefaultTab = 720, kListIndent = 360;  // twips

// A sheet and its margins, in twips.
struct PageSetup {
    int width = 11906, height = 16838;
    int left = 1440, top = 1440, right = 1440, bottom = 1440;

    int TextWidth() const { return width - left - right; }
    int TextHeight() const { return height - top - bottom; }
    bool operator==(const PageSetup&) const = default;
};

// From the edge of the paper to a page's header or footer, which stands in the margin as long as it fits.
constexpr int HeaderDistance(int margin) { return margin < 720 ? margin : 720; }

}  // namespace platform
