#pragma once
#include <QString>
#include <array>
#include <cstdint>
#include <span>

// Colours, line weights and linetypes as the AutoCAD family, MicroStation and DXF number them.
namespace cad {

// Red in the lowest byte, then green, then blue.
using TColor = std::uint32_t;
constexpr TColor Rgb(int red, int green, int blue) { return TColor(red | green << 8 | blue << 16); }
constexpr TColor SwapRedBlue(TColor c) { return (c & 0xFF) << 16 | (c & 0xFF00) | (c >> 16 & 0xFF); }

using Palette = std::array<TColor, 256>;
extern const Palette kAciPalette;   // 0 by block; 256, which has no colour here, is by layer
extern const Palette kUstnPalette;  // MicroStation

// The position of the nearest colour; of equally near ones the lowest.
int NearestPaletteIndex(TColor color, std::span<const TColor> palette);

// -1 is by layer and -2 by block in MicroStation; its colours from 16 on count as those from 0 to 15.
int UstnColorToAci(int color);
int AciToUstnColor(int aci);

// Between MicroStation's weights and hundredths of a millimetre; -1 is by layer in both.
int UstnWeightToLineweight(int weight);
int LineweightToUstnWeight(int lineweight);

// A number, "BYLAYER" (-1) or "BYBLOCK" (-2) in any letter case; -3 for anything else.
int ParseByLayerByBlockCode(const QString& text);
void LinetypeCodeToName(QString& linetype);  // "0", "-1" and "-2"; names stay

}  // namespace cad
