#include "APPS/Fieldor/sketch/model/Scene.h"

#include <ranges>

#include "APPS/Fieldor/sketch/model/Viewport.h"

namespace fieldor {
namespace {

constexpr float kReach = 5;  // pixels

// The parts of a canvas on which texts stand.
class TakenPlaces {
public:
    explicit TakenPlaces(const T_Viewport& view)
        : fCell(view.MToPixelX(0.0005)),
          fColumns(int(view.Canvas().width() / fCell) + 1),
          fRows(int(view.Canvas().height() / fCell) + 1),
          fTaken(size_t(fColumns) * fRows) {}

    // False: a part of it is taken already.
    bool Take(const QRectF& box) {
        constexpr int kBlank = 3;  // cells behind a text, so that two numbers aren't read as one
        const QRectF place = box.adjusted(0, 0, kBlank * fCell, 0);
        if (!IsFree(place)) return false;
        Mark(place);
        return true;
    }

    // Letter by letter: the box of a slanting text is mostly empty.
    bool TakeAlong(const QPolygonF& frame) {
        const QLineF middle((frame[0] + frame[3]) / 2, (frame[1] + frame[2]) / 2);
        const double side = QLineF(frame[0], frame[3]).length() / 2;
        const int steps = int(middle.length() / side) + 1;
        const auto letter = [&](int step) {
            return QRectF(middle.pointAt(double(step) / steps) - QPointF(side, side) / 2, QSizeF(side, side));
        };
        for (int step = 0; step <= steps; ++step)
            if (!IsFree(letter(step))) return false;
        for (int step = 0; step <= steps; ++step) Mark(letter(step));
        return true;
    }

private:
    auto RowsOf(const QRectF& box) {
        const int left = Cell(box.left(), fColumns), width = Cell(box.right(), fColumns) - left + 1;
        return std::views::iota(Cell(box.top(), fRows), Cell(box.bottom(), fRows) + 1) |
               std::views::transform(
                   [=, this](int row) { return std::span(fTaken).subspan(size_t(row) * fColumns + left, width); });
    }
    bool IsFree(const QRectF& box) {
        return std::ranges::none_of(RowsOf(box),
                                    [](auto cells) { return std::ranges::any_of(cells, std::identity()); });
    }
    void Mark(const QRectF& box) {
        for (const auto cells : RowsOf(box)) std::ranges::fill(cells, true);
    }
    int Cell(double pixel, int cells) const { return int(std::clamp(pixel / fCell, 0.0, cells - 1.0)); }

    double fCell;  // pixels
    int fColumns, fRows;
    std::vector<char> fTaken;
};

// Unlike QRectF::intersects, also for a box without width or height. Never for one with NaN.
bool Meets(const QRectF& box, const QRectF& canvas) {
    return box.left() <= canvas.right() && box.right() >= canvas.left() && box.top() <= canvas.bottom() &&
           box.bottom() >= canvas.top();
}

}  // namespace

Scene::Scene(std::span<const std::unique_ptr<T_Node>> list, const T_Viewport& view) : fKey(KeyOf(view)) {
    const double beyond = kReach + view.MToPixelX(0.001);  // half of the widest line
    const QRectF canvas = QRectF(QPointF(), view.Canvas()).adjusted(-beyond, -beyond, beyond, beyond);
    std::optional<TakenPlaces> places;
    if (view.Enlargement() > 1) places.emplace(view);

    for (int index = 0; index < int(list.size()); ++index) {
        const T_Node& node = *list[index];
        if (!node.Showed(view)) continue;
        const auto* text = node.kind == T_Node::Kind::Text ? static_cast<const T_Text*>(&node) : nullptr;
        if (text && !text->Drawable(view)) continue;
        const QRectF box = node.Box(view);
        if (!Meets(box, canvas)) continue;
        if (text && text->HideBackground == T_Text::Background::FixedSize && places && !places->Take(box)) continue;
        fItems.push_back({index, float(box.left()), float(box.top()), float(box.right()), float(box.bottom())});
    }
    if (!places || !view.OpisyOn) return;
    std::erase_if(fItems, [&](const Item& item) {
        if (list[item.index]->kind != T_Node::Kind::Text) return false;
        const auto& text = static_cast<const T_Text&>(*list[item.index]);
        return text.IsDescription() && !places->TakeAlong(text.Frame(view));
    });
}

Scene::Key Scene::KeyOf(const T_Viewport& view) {
    return {view.minxw(),  view.minyw(), view.maxxw(),
            view.maxyw(),  view.Scale(), view.Canvas(),
            view.NumeryOn, view.OpisyOn, view.Setup().MirrorRows()};
}

std::vector<int> Scene::Near(QPointF position) const {
    const float left = position.x() - kReach, right = position.x() + kReach;
    const float top = position.y() - kReach, bottom = position.y() + kReach;
    std::vector<int> near;
    // With "&": branches that can't be foreseen would cost more than the comparisons.
    for (const Item& item : fItems)
        if ((item.left <= right) & (item.right >= left) & (item.top <= bottom) & (item.bottom >= top))
            near.push_back(item.index);
    return near;
}

}  // namespace fieldor
