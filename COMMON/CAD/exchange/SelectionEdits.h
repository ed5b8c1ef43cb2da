#pragma once

// Changes the elements that the user has selected in the host, on MicroStation else those of the fence. Macros are not
// waited for. The result is -100 on a host that has no way to do it.
namespace cad {

// A combination of the bits; none means every element that has an origin.
enum OriginKind { kAnyWithOrigin = 0, kTextsOnly = 1, kSymbolsOnly = 2, kTextsAndSymbols = 3 };

// Each about its own origin. On MicroStation a factor that is not positive stands for the active scale.
int CadScaleElementsAboutOrigin(int kind, double factor);
// Degrees, clockwise. `absolute`, which only MicroStation knows: to that angle instead of by it.
int CadRotateElementsAboutOrigin(int kind, bool absolute, double angle);

int UstnSetTextWidthFromHeight(double ratio);  // the characters become `ratio` times as wide as they are high
int UstnSetCellsViewDependency(bool toIndependent, bool texts, bool cells);

int UstnSetTextEditorPreference(bool dialogBox);

}  // namespace cad
