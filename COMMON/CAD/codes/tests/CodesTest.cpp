#include <gtest/gtest.h>

#include "COMMON/CAD/codes/Colors.h"
#include "COMMON/CAD/codes/TextAlignment.h"

namespace cad {
namespace {

TEST(Colors, HaveTheirPlaceInThePalettes) {
    const std::pair<int, TColor> aci[] = {{1, Rgb(255, 0, 0)},      {9, Rgb(239, 239, 239)}, {20, Rgb(255, 63, 0)},
                                          {21, Rgb(255, 207, 191)}, {39, Rgb(164, 123, 82)}, {170, Rgb(0, 0, 255)},
                                          {255, Rgb(255, 255, 255)}};
    for (const auto& [index, color] : aci) EXPECT_EQ(kAciPalette[index], color) << index;
    const std::pair<int, TColor> ustn[] = {{10, Rgb(254, 0, 96)},  {16, Rgb(240, 240, 240)}, {22, Rgb(240, 122, 0)},
                                           {23, Rgb(0, 240, 240)}, {31, Rgb(0, 225, 225)},   {253, Rgb(30, 0, 30)},
                                           {255, Rgb(28, 0, 100)}};
    for (const auto& [index, color] : ustn) EXPECT_EQ(kUstnPalette[index], color) << index;
    EXPECT_EQ(SwapRedBlue(0x0000FF), 0xFF0000u);
    EXPECT_EQ(NearestPaletteIndex(Rgb(0, 0, 0), kAciPalette), 0);  // and not its twin 7
}

TEST(Colors, GoFromHostToHost) {
    for (int color = -2; color < 15; ++color) EXPECT_EQ(AciToUstnColor(UstnColorToAci(color)), color);
    const std::pair<int, int> toAci[] = {{0, 7}, {9, 142}, {14, 9}, {16, 7}, {17, 5}, {-1, 256}, {-2, 0}, {-17, 256}};
    for (const auto& [ustn, aci] : toAci) EXPECT_EQ(UstnColorToAci(ustn), aci) << ustn;
    const std::pair<int, int> toUstn[] = {{0, -2}, {256, -1}, {-1, -1}, {7, 0}, {240, 10}, {300, 0}, {4, 7}, {10, 3}};
    for (const auto& [aci, ustn] : toUstn) EXPECT_EQ(AciToUstnColor(aci), ustn) << aci;
}

TEST(LineWeights, GoFromHostToHost) {
    const std::pair<int, int> toLineweight[] = {{0, 15},   {2, 25},   {8, 140},  {9, 158}, {11, 158}, {13, 158},
                                                {14, 200}, {15, 211}, {99, 211}, {-1, -1}, {-5, 211}};
    for (const auto& [weight, lineweight] : toLineweight)
        EXPECT_EQ(UstnWeightToLineweight(weight), lineweight) << weight;
    const std::pair<int, int> toWeight[] = {{20, 1},   {53, 4},  {60, 4}, {106, 6}, {158, 9}, {200, 14},
                                            {211, 15}, {-1, -1}, {0, 0},  {15, 0},  {13, 0}};
    for (const auto& [lineweight, weight] : toWeight)
        EXPECT_EQ(LineweightToUstnWeight(lineweight), weight) << lineweight;
    const std::pair<const char*, int> codes[] = {
        {"bylayer", -1}, {"BYBLOCK", -2}, {"12", 12}, {"-4", -3}, {"gruba", -3}};
    for (const auto& [text, code] : codes) EXPECT_EQ(ParseByLayerByBlockCode(text), code) << text;
    for (const auto& [code, name] : {std::pair{"0", "CONTINUOUS"}, {"-1", "BYLAYER"}, {"-2", "BYBLOCK"}, {"3", "3"}}) {
        QString linetype = code;
        LinetypeCodeToName(linetype);
        EXPECT_EQ(linetype, name);
    }
}

TEST(TextAlignment, GoesFromHostToHost) {
    for (const int code : {0, 1, 2, 6, 7, 8, 9, 10, 11, 12, 13, 14}) {
        EXPECT_EQ(UstnJustificationToAlignment(AlignmentToUstnJustification(code)), code);
        EXPECT_EQ(AlignmentFromText(AlignmentToCode(code)), code);
        EXPECT_EQ(AlignmentFromText(AlignmentToPolishCode(code)), code);
        EXPECT_EQ(AlignmentFromText(QString::number(AlignmentToUstnJustification(code))), code);
        // Both AutoCAD columns say the same: counted from the top left, row by row.
        const TextAlignment* row = FindTextAlignment(code);
        const int fromTop = row->VerticalAlignment == 0 ? 2 : 3 - row->VerticalAlignment;
        EXPECT_EQ(row->AttachmentPoint, 3 * fromTop + row->HorizontalAlignment + 1) << code;
    }
    const std::pair<int, int> paragraphs[] = {{3, 6}, {4, 9}, {9, 8}, {10, 11}, {11, 2}, {5, 0}, {-1, 0}};
    for (const auto& [justification, code] : paragraphs) EXPECT_EQ(UstnJustificationToAlignment(justification), code);
    EXPECT_EQ(AlignmentToVerticalFirstCode(8), u"TR"_qs);
    EXPECT_EQ(AlignmentToCode(4), u"LB"_qs);
    EXPECT_EQ(AlignmentToPolishCode(4), u"LD"_qs);
    EXPECT_EQ(AlignmentToVerticalFirstCode(4), u"L"_qs);
    EXPECT_EQ(AlignmentToUstnJustification(4), 0);
    EXPECT_EQ(AlignmentFromText(u"lb"_qs), kUnknownAlignment);
}

}  // namespace
}  // namespace cad
