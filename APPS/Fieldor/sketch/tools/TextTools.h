#pragma once
#include "APPS/Fieldor/sketch/tools/SketchPaper.h"

namespace fieldor {

// Places one text by its upper left corner.
class StraightTextTool : public SketchTool {
public:
    // `text`: as it will be, but for its place.
    StraightTextTool(SketchPaper& paper, const T_Text& text) : SketchTool(paper), fText(text) {}
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void DrawRubber(QPainter& canvas) const override;

private:
    T_Text fText;
    bool fSeen = false, fPlaced = false;
};

// Places one text by its corner and its direction.
class ObliqueTextTool : public SketchTool {
public:
    // `turned`: a text of the drawing whose place this one takes. It stays where it is and is only turned.
    ObliqueTextTool(SketchPaper& paper, const T_Text& text, const T_Text* turned = nullptr);
    void Press(const Mouse& mouse) override;
    void Move(const Mouse& mouse) override;
    void DrawRubber(QPainter& canvas) const override;

private:
    T_Text fText;
    const T_Text* fTurned;
    bool fSeen = false, Pointed;
};

}  // namespace fieldor
