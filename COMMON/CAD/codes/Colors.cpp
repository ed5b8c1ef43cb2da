#include "COMMON/CAD/codes/Colors.h"

#include <algorithm>

#include "PLATFORM/text/Numbers.h"

namespace cad {
namespace {

constexpr int kByBlock = 0, kByLayer = 256, kUstnByLayer = -1, kUstnByBlock = -2;

// A colour of one of 24 hues: `high` is its largest component, `low` its smallest.
constexpr TColor Hue(int hue, int high, int low) {
    const int part = (high - low) * (hue % 4), rising = low + part / 4, falling = low + ((high - low) * 4 - part) / 4;
    switch (hue / 4) {
        case 0:
            return Rgb(high, rising, low);
        case 1:
            return Rgb(falling, high, low);
        case 2:
            return Rgb(low, high, rising);
        case 3:
            return Rgb(low, falling, high);
        case 4:
            return Rgb(rising, low, high);
        default:
            return Rgb(high, low, falling);
    }
}

constexpr Palette MakeAciPalette() {
    constexpr std::array kFirst = {Rgb(0, 0, 0),       Rgb(255, 0, 0),    Rgb(255, 255, 0), Rgb(0, 255, 0),
                                   Rgb(0, 255, 255),   Rgb(0, 0, 255),    Rgb(255, 0, 255), Rgb(0, 0, 0),
                                   Rgb(162, 162, 162), Rgb(239, 239, 239)};
    constexpr std::array kHigh = {255, 237, 216, 193, 164}, kPaleLow = {191, 161, 130, 98, 82};
    constexpr std::array kGreys = {93, 162, 210, 239, 252, 255};
    Palette palette{};
    std::ranges::copy(kFirst, palette.begin());
    for (int i = 10; i < 250; ++i) {
        const int shade = i % 10 / 2;
        palette[i] = Hue((i - 10) / 10, kHigh[shade], i % 2 == 0 ? 0 : kPaleLow[shade]);
    }
    for (int i = 250; i < 256; ++i) palette[i] = Rgb(kGreys[i - 250], kGreys[i - 250], kGreys[i - 250]);
    return palette;
}

constexpr TColor UstnShade(int position, int v) {
    switch (position % 8) {
        case 0:
            return Rgb(v, v, v);
        case 1:
            return Rgb(0, 0, v);
        case 2:
            return Rgb(0, v, 0);
        case 3:
            return Rgb(v, 0, 0);
        case 4:
            return Rgb(v, v, 0);
        case 5:
            return Rgb(v, 0, v);
        case 6:
            return Rgb(v, v / 3 + 42, 0);
        default:
            return position == 7 ? Rgb(0, v, v) : Rgb(0, v - 15, v - 15);
    }
}

constexpr Palette MakeUstnPalette() {
    constexpr std::array kFirst = {Rgb(255, 255, 255), Rgb(0, 0, 255),     Rgb(0, 255, 0),     Rgb(255, 0, 0),
                                   Rgb(255, 255, 0),   Rgb(255, 0, 255),   Rgb(255, 127, 0),   Rgb(0, 255, 255),
                                   Rgb(64, 64, 64),    Rgb(192, 192, 192), Rgb(254, 0, 96),    Rgb(160, 224, 0),
                                   Rgb(0, 254, 160),   Rgb(128, 0, 160),   Rgb(176, 176, 176), Rgb(0, 240, 240)};
    Palette palette{};
    std::ranges::copy(kFirst, palette.begin());
    for (int i = 16; i < 254; ++i) palette[i] = UstnShade((i - 16) % 16, 240 - 15 * ((i - 16) / 16));
    palette[254] = Rgb(192, 192, 192);
    palette[255] = Rgb(28, 0, 100);
    return palette;
}

// The fixed pairs: the AutoCAD index of MicroStation's colours 0 to 14. The next one goes by the nearest colour.
constexpr std::array kAciOfUstn = {7, 5, 3, 1, 2, 6, 30, 36, 31, 142, 240, 70, 130, 190, 9};

struct Weight {
    int ustn, lineweight;
    std::array<int, 2> alsoReadAs;  // other line weights that hosts use for it
};
constexpr std::array<Weight, 12> kWeights = {{{0, 15},
                                              {1, 18, {20}},
                                              {2, 25, {30}},
                                              {3, 35, {40}},
                                              {4, 50, {53, 60}},
                                              {5, 70, {80}},
                                              {6, 100, {90, 106}},
                                              {7, 120},
                                              {8, 140},
                                              {9, 158},
                                              {14, 200},
                                              {15, 211}}};

int Component(TColor color, int byte) { return int(color >> 8 * byte & 0xFF); }

int SquaredDistance(TColor a, TColor b) {
    int sum = 0;
    for (int byte = 0; byte < 3; ++byte) {
        const int difference = Component(a, byte) - Component(b, byte);
        sum += difference * difference;
    }
    return sum;
}

}  // namespace

constinit const Palette kAciPalette = MakeAciPalette();
constinit const Palette kUstnPalette = MakeUstnPalette();

int NearestPaletteIndex(TColor color, std::span<const TColor> palette) {
    return int(std::ranges::min_element(palette, {}, [&](TColor c) { return SquaredDistance(c, color); }) -
               palette.begin());
}

int UstnColorToAci(int color) {
    if (color < 0) return color % 16 == kUstnByBlock ? kByBlock : kByLayer;
    const size_t folded = color % 16;
    return folded < kAciOfUstn.size() ? kAciOfUstn[folded] : NearestPaletteIndex(kUstnPalette[folded], kAciPalette);
}

int AciToUstnColor(int aci) {
    if (aci == kByBlock || aci == kUstnByBlock) return kUstnByBlock;
    if (aci == kByLayer || aci == kUstnByLayer) return kUstnByLayer;
    if (aci < 0 || aci > kByLayer) return 0;
    const auto fixed = std::ranges::find(kAciOfUstn, aci);
    return fixed != kAciOfUstn.end() ? int(fixed - kAciOfUstn.begin())
                                     : NearestPaletteIndex(kAciPalette[aci], kUstnPalette);
}

int UstnWeightToLineweight(int weight) {
    if (weight == -1) return -1;
    if (weight < 0) return kWeights.back().lineweight;
    return std::prev(std::ranges::upper_bound(kWeights, weight, {}, &Weight::ustn))->lineweight;
}

int LineweightToUstnWeight(int lineweight) {
    if (lineweight == -1) return -1;
    const auto row = std::ranges::find_if(kWeights, [&](const Weight& w) {
        return w.lineweight == lineweight || (lineweight > 0 && std::ranges::count(w.alsoReadAs, lineweight) > 0);
    });
    return row == kWeights.end() ? 0 : row->ustn;
}

int ParseByLayerByBlockCode(const QString& text) {
    if (const auto code = platform::ReadInt(text); code && *code != -4) return *code;
    const QString name = text.toUpper();
    return name == u"BYLAYER"_qs ? -1 : name == u"BYBLOCK"_qs ? -2 : -3;
}

void LinetypeCodeToName(QString& linetype) {
    if (linetype == u"0"_qs)
        linetype = u"CONTINUOUS"_qs;
    else if (linetype == u"-1"_qs)
        linetype = u"BYLAYER"_qs;
    else if (linetype == u"-2"_qs)
        linetype = u"BYBLOCK"_qs;
}

}  // namespace cad
