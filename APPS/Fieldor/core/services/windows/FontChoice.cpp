#include "APPS/Fieldor/core/services/windows/FontChoice.h"

#include "PLATFORM/ui/GuiPrompts.h"

namespace fieldor {

QFont FontOf(const FontSetup& font) {
    QFont result(font.name, font.size, font.bold ? QFont::Bold : QFont::Normal, font.italic);
    result.setUnderline(font.underline);
    result.setStrikeOut(font.strikeout);
    return result;
}

bool ChooseFont(FontSetup& font) {
    const auto chosen = platform::ChooseFont(FontOf(font), QStringLiteral("Czcionka"));
    if (!chosen) return false;
    font = {chosen->family(), chosen->pointSize(), font.color,         chosen->bold(),
            chosen->italic(), chosen->underline(), chosen->strikeOut()};
    return true;
}

}  // namespace fieldor
