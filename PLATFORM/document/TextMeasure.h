#pragma once
#include <QPaintDevice>
#include <QTextBlock>
#include <array>
#include <optional>
#include <unordered_map>

namespace platform {

// Gives fonts and lines the resolution that a text is laid out for; nothing is drawn on it.
class Resolution : public QPaintDevice {
public:
    explicit Resolution(double dpi) : Dpi(dpi) {}
    QPaintEngine* paintEngine() const override { return nullptr; }
    double Dpi;

protected:
    int metric(PaintDeviceMetric metric) const override;
};

// Sizes of texts in twips, the same for every screen and printer, so that lines and pages break alike everywhere.
// Most cells of a report hold one short line: they are measured by adding up letters, without laying them out.
class TextMeasure {
public:
    double LineHeight(const QTextCharFormat& format, int formatIndex) const;
    // Nothing when the text must be laid out to know: tabs, rare letters, pictures.
    std::optional<double> Width(QStringView text, const QTextCharFormat& format, int formatIndex) const;
    void Forget() { fFonts.clear(); }

private:
    struct Font {
        QFont font;
        double height;
        std::array<float, 0x180> widths;  // 0: not measured yet; below: not in the font
    };
    Font& FontOf(const QTextCharFormat& format, int formatIndex) const;

    mutable Resolution fTwips{1440};
    mutable std::unordered_map<int, Font> fFonts;  // by the index that the document gives a format
};

}  // namespace platform
