#pragma once
#include <functional>
#include <optional>

#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/model/ICadModel.h"

// The frame of every command that works in the host. Both objects close what they opened on every way out.
//
//     const HostCommand command(u"Szpaler"_s);
//     while (const auto line = PickElement(u"Wskaż linię"_s)) {
//         const HostBatch batch(HostBatch::Fill(u"Szpaler"_s));
//         CadPlaceCell(...);
//     }
namespace morvel {

// Throws with the reason when the host has gone, is busy, or shows another drawing than when the command began. For
// whatever could be taken for an empty drawing or for done.
void RequireHost();

// Throws when a sheet is open in the host. HostCommand asks for it unless the palette stays, and every HostBatch does.
void RequireModel();

// Connects, ends a command of the user that stands open in the host, sends the palette behind it and switches the
// program's commands off. Without a host the user is told and the constructor throws Abort. They nest; the outermost
// one does the work, and keeps it in the drawing that is open at its beginning.
class HostCommand {
public:
    enum Palette { kBehindHost, kPaletteStays };  // it stays for work that asks nothing in the host
    explicit HostCommand(QString title, Palette palette = kBehindHost);
    HostCommand(const HostCommand&) = delete;
    ~HostCommand();

    void Prompt(const QString& text) const;  // in the host's prompt line, under the title
    // All that the running command changes from now on is one step to undo. Batches begin it by themselves. False when
    // there is one already, or no host took it.
    static bool BeginUndoStep();
    // Before the command goes to another drawing: each has its own undo, and the next batch sets its mark there.
    void EndUndoStep();

private:
    friend class HostBatch;
    friend class AllOrNothing;
    static HostCommand& Outermost();
    static bool SetMark();  // false when the host takes none, which is tried once

    const QString fTitle;
    const cad::Connection fConnection;
    HostCommand* const fOuter;
    std::optional<cad::KeptDrawing> fDrawing;  // of the outermost
    bool fSentBack = false;
    bool fUndoBegun = false, fHasNoMarks = false, fLeavesHalf = false;  // of the outermost
};

// A run of drawing operations, without redraws. All batches of one HostCommand are one step to undo; a batch within a
// batch does nothing but for its group.
class HostBatch {
public:
    explicit HostBatch(std::optional<QString> group = {});  // the description of the group that its elements become
    HostBatch(const HostBatch&) = delete;
    ~HostBatch();

    static std::optional<QString> Fill(const QString& group);  // a group only with "Grupuj wypełnienia"

private:
    HostCommand fCommand;
    const std::optional<QString> fGroup;
    const bool fWasBatch;
};

// What the host does while it lives is taken back at the end, unless that reaches Keep(). The user is asked nothing
// meanwhile: what he draws would go too. He is told when the host takes nothing back.
class AllOrNothing {
public:
    AllOrNothing();
    AllOrNothing(const AllOrNothing&) = delete;
    ~AllOrNothing();
    void Keep() { fKept = true; }

private:
    const HostCommand fCommand;
    const bool fIsOfCommand, fHasMark;  // the step is the running command's first
    bool fKept = false;
};

// Picks, in the model's axes: x east, y north. Nothing when the user cancels.
std::optional<cad::TCadPoint3D> PickPoint(const QString& prompt);

// Runs one of the bridge's picks until it hits an element of the drawing. One of a reference is refused, and asked for
// again: its handle is that of some other element here. False when the user cancels.
bool PickOwn(const QString& prompt, const std::function<int(const QString& question)>& pick);

struct PickedElement {
    cad::Ref<cad::ICadModelEntity> Entity;
    cad::TCadPoint3D Point;
};
std::optional<PickedElement> PickElement(const QString& prompt);
cad::Ref<cad::ICadModelEntity> PickEntity(const QString& prompt);  // the same; null when the user cancels

// For the result of one of the bridge's own picks. Where the host has no such pick, the user is told and Abort is
// thrown.
bool WasPicked(int result);

// For a tool that changes single elements. Without an object model the user is told, and Abort is thrown.
void RequireObjects();

inline constexpr char kAttributesRefused[] =
    "Nie udało się zapisać atrybutów elementu. Sprawdź, czy jego warstwa nie jest zablokowana.";

// The attributes of what belongs to the element of that handle: a label to its object, a leader to its label.
QString LinkTo(const QString& handle);

// Lets the bridge or the user draw one element, which then belongs to the one of that handle.
void DrawLinkedTo(const QString& handle, const std::function<void()>& draw);

// Draws the entities in a batch, and tells the user if any did not arrive whole.
void DrawInHost(const cad::Ref<cad::ICadModelEntitiesCollection>& entities, std::optional<QString> group = {});

}  // namespace morvel
