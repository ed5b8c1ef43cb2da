/*
 * Gives line heights and text widths from cached fonts that are made for 1440 dots to the inch, so
 * that one unit is one twip. Width adds up the advances of single letters and gives up at the
 * first one it can't count. A font is found by its format index alone, so Forget is needed once an
 * index may stand for another format.
 */
#include "PLATFORM/document/TextMeasure.h"

#include <QFontMetricsF>

namespace platform {

int Resolution::metric(PaintDeviceMetric metric) const {
    switch (metric) {
        case PdmDpiX:
        case PdmDpiY:
        case PdmPhysicalDpiX:
        case PdmPhysicalDpiY:
            return qRound(Dpi);
        case PdmDevicePixelRatio:
            return 1;
        case PdmDevicePixelRatioScaled:
            return int(devicePixelRatioFScale());
        default:
            return 0;
    }
}

TextMeasure::Font& TextMeasure::FontOf(const QTextCharFormat& format, int formatIndex) const {
    const auto found = fFonts.find(formatIndex);
    if (found != fFonts.end()) return found->second;
    const QFont font(format.font(), &fTwips);
    // The empty braces set all widths to 0. References into this map stay valid while it grows.
    return fFonts.emplace(formatIndex, Font{font, QFontMetricsF(font).height(), {}}).first->second;
}

double TextMeasure::LineHeight(const QTextCharFormat& format, int formatIndex) const {
    return FontOf(format, formatIndex).height;
}

std::optional<double> TextMeasure::Width(QStringView text, const QTextCharFormat& format, int formatIndex) const {
    if (format.verticalAlignment() != QTextCharFormat::AlignNormal) return {};
    Font& font = FontOf(format, formatIndex);
    double width = 0;
    for (const QChar c : text) {
        if (c < u' ' || c.unicode() >= font.widths.size()) return {};
        float& known = font.widths[c.unicode()];
        if (known == 0) {
            const QFontMetricsF metrics(font.font);
            known = metrics.inFont(c) ? float(metrics.horizontalAdvance(c)) : -1;
        }
        if (known < 0) return {};
        width += known;
    }
    return width;
}

}  // namespace platform
