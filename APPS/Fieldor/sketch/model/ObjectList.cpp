#include "APPS/Fieldor/sketch/model/ObjectList.h"

#include <new>

#include "APPS/Fieldor/sketch/model/Viewport.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace fieldor {

bool T_Object_List::SthSelected() const {
    return std::ranges::any_of(fList, [](const auto& node) { return node->Selected; });
}

void T_Object_List::Append(std::unique_ptr<T_Node> item) {
    Changed();
    item->UndoLevel = fState == State::Inactive ? 0 : fUndoLevel;
    if (fState != State::Inactive) EndOfChange();
    fList.push_back(std::move(item));
}

void T_Object_List::BeforeChange(T_Node& item) {
    Changed();
    if (fState == State::Inactive) return;
    if (!RecordedInThisStep(item)) {
        try {
            Keep(item.Duplicate());
        } catch (const std::bad_alloc&) {
            ClearUndo();
            platform::Prompts::The().Tell(u"Brak pamięci, nie będziesz mógł cofnąć tej operacji"_s,
                                          platform::Prompts::Icon::Warning);
            return;
        }
        item.UndoLevel = fUndoLevel;
    }
    EndOfChange();
}

std::unique_ptr<T_Node> T_Object_List::Remove(const T_Node& item) {
    const auto at = std::ranges::find(fList, &item, [](const auto& node) { return node.get(); });
    BeforeChange(**at);
    std::unique_ptr<T_Node> removed = std::move(*at);
    fList.erase(at);
    return removed;
}

int T_Object_List::RemoveWhere(const std::function<bool(const T_Node&)>& which) {
    const UndoStep step(*this);
    const auto removed = std::stable_partition(fList.begin(), fList.end(), [&](const auto& n) { return !which(*n); });
    const int count = int(fList.end() - removed);
    for (auto node = removed; node != fList.end(); ++node) {
        Changed();
        if (fState == State::Inactive) continue;
        if (!RecordedInThisStep(**node)) Keep(std::move(*node));
        EndOfChange();
    }
    fList.erase(removed, fList.end());
    return count;
}

int T_Object_List::RemoveSelectedNode() {
    return RemoveWhere([](const T_Node& node) { return node.Selected; });
}

void T_Object_List::Replace(Nodes list) {
    fList = std::move(list);
    ClearUndo();
    Changed();
    Modified = false;
}

void T_Object_List::Changed() {
    Modified = true;
    ++fRevision;
}

// Such an object was inserted in this step, or its former state is kept already.
bool T_Object_List::RecordedInThisStep(const T_Node& item) const { return item.UndoLevel == fUndoLevel; }

void T_Object_List::Keep(std::unique_ptr<T_Node> copy) {
    copy->PrevUndoLevel = std::exchange(copy->UndoLevel, fUndoLevel);
    fUndone.push_back(std::move(copy));
}

void T_Object_List::EndOfChange() {
    if (fState == State::Normal) ++fUndoLevel;
    fAdded = true;
}

void T_Object_List::Undo() {
    if (!CanUndo()) return;
    --fUndoLevel;
    const auto ofThisStep = [this](const auto& node) { return node->UndoLevel == fUndoLevel; };
    std::erase_if(fList, ofThisStep);
    const auto returning = std::stable_partition(fUndone.begin(), fUndone.end(), std::not_fn(ofThisStep));
    for (auto node = returning; node != fUndone.end(); ++node) {
        (*node)->UndoLevel = std::exchange((*node)->PrevUndoLevel, 0);
        fList.push_back(std::move(*node));
    }
    fUndone.erase(returning, fUndone.end());
    Changed();
}

void T_Object_List::ClearUndo() {
    fUndone.clear();
    fUndoLevel = 1;
    fAdded = false;
    for (const auto& node : fList) node->UndoLevel = 0;
}

void T_Object_List::DrawObjects(QPainter& canvas, const T_Viewport& view) const {
    canvas.save();
    canvas.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing);
    std::array<std::vector<const T_Node*>, 4> kinds;
    for (const auto& node : fList)
        if (node->Showed(view)) kinds[int(node->kind)].push_back(node.get());
    for (const auto& nodes : kinds)
        for (const T_Node* node : nodes) node->Draw(canvas, view);
    canvas.restore();
}

T_Free_Point* T_Object_List::FindPoint(const QString& Number) const {
    for (T_Free_Point* point : All<T_Free_Point>())
        if (point->Number == Number) return point;
    return nullptr;
}

T_Free_Point* T_Object_List::Snap_Free_Point(const T_Viewport& view, QPointF position) const {
    constexpr double kReach = 4;
    T_Free_Point* nearest = nullptr;
    double least = 2 * kReach * kReach;
    for (T_Free_Point* point : All<T_Free_Point>()) {
        const QPointF off = view.ToCanvas(point->X, point->Y) - position;
        const double distance = QPointF::dotProduct(off, off);
        if (std::abs(off.x()) < kReach && std::abs(off.y()) < kReach && distance < least)
            nearest = point, least = distance;
    }
    return nearest;
}

UndoStep::UndoStep(T_Object_List& list) : fList(list), fOutermost(list.fState == T_Object_List::State::Normal) {
    if (!fOutermost) return;
    fList.fState = T_Object_List::State::Batch;
    fList.fAdded = false;
}

UndoStep::~UndoStep() {
    if (!fOutermost) return;
    fList.fState = T_Object_List::State::Normal;
    if (std::exchange(fList.fAdded, false)) ++fList.fUndoLevel;
}

UndoOff::UndoOff(T_Object_List& list)
    : fList(list), fBefore(std::exchange(list.fState, T_Object_List::State::Inactive)) {}
UndoOff::~UndoOff() { fList.fState = fBefore; }

}  // namespace fieldor
