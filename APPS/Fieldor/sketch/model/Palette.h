#pragma once
#include <QColor>
#include <QString>
#include <array>

// What the sketch offers for its lines and texts. Colours are 0xBBGGRR.
namespace fieldor {

struct SketchColor {
    QStringView name;
    int value;
};

inline constexpr std::array SketchColors{
    SketchColor{u"Czarny", 0x000000},     SketchColor{u"Czerwony", 0x0000FF},    SketchColor{u"Niebieski", 0xFF0000},
    SketchColor{u"Zielony", 0x008000},    SketchColor{u"Żółty", 0x00FFFF},       SketchColor{u"Kasztanowy", 0x000080},
    SketchColor{u"Oliwkowy", 0x008080},   SketchColor{u"Granatowy", 0x800000},   SketchColor{u"Szary", 0x808080},
    SketchColor{u"Różowy", 0xFF00FF},     SketchColor{u"Błękitny", 0xFFFF00},    SketchColor{u"Biały", 0xFFFFFF},
    SketchColor{u"Pomarańcz", 0x24A0FD},  SketchColor{u"Fiolet", 0xE81CBF},      SketchColor{u"Sepia", 0x004080},
    SketchColor{u"Jasny brąz", 0x4A88BF}, SketchColor{u"Ciemny brąz", 0x456A94},
};

// Tenths of a millimetre on paper.
inline constexpr double kThinLine = 1.3;
inline constexpr std::array SketchLineWidths{kThinLine, 1.8, 2.5, 3.5, 5.0, 7.0, 10.0, 20.0};

inline QColor ToQColor(int color) { return QColor(color & 0xFF, color >> 8 & 0xFF, color >> 16 & 0xFF); }

}  // namespace fieldor
