#pragma once
#include "COMMON/CAD/geometry/BoxTree.h"
#include "COMMON/CAD/model/ICadModel.h"

// Texts that cover something go to the nearest free place.
namespace morvel {

using MovableTexts = std::vector<cad::Ref<cad::ICadModelTextEntity>>;

struct TextMove {
    cad::TCadPoint3D Shift;
    bool NeedsLeader = false;  // it went far, and among other texts of its layer
};

// All that a text may not cover. It follows the texts of the model as each makes the one move found for it.
class TextObstacles {
public:
    explicit TextObstacles(const cad::ICadModelEntitiesCollection& model);

    std::optional<TextMove> FindPlace(const cad::ICadModelTextEntity& text);  // none: it is free, or nothing near is

private:
    struct Obstacle {
        cad::Ref<cad::ICadModelTextEntity> text;
        cad::TCadPoint3DArray shape;  // without a text: a point, a segment or the box of a symbol
    };
    struct Near {
        const cad::ICadModelTextEntity* text;
        cad::TCadPoint3DArray shape;
        cad::Box box;
    };

    void Add(const cad::ICadModelEntitiesCollection& entities);
    std::vector<cad::Box> Reaches() const;
    void MarkEntitiesNearPoint(double radius, const cad::TCadPoint3D& centre, const cad::ICadModelTextEntity& except);
    bool TextOverlapsAny(cad::Vertices box) const;
    bool IsAmongOthers(const cad::ICadModelTextEntity& text, cad::Vertices box, double distance) const;

    std::vector<Obstacle> fObstacles;
    std::optional<cad::BoxTree> fTree;
    std::vector<Near> fMarked;
};

// Appends the texts, also those of symbols and of complex entities.
void TextAutoMoveCollect(const cad::ICadModelEntitiesCollection& source, MovableTexts& texts);
// Moves the texts, which are the model's, in it and in the host. What is done when the user stops it stays.
void TextAutoMoveResolve(const cad::ICadModelEntitiesCollection& model, const MovableTexts& items, bool addLeaders);
void TextAutoMoveRun(bool onlySelected, bool addLeaders);

}  // namespace morvel
