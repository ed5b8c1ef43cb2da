#pragma once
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

// Connects, sends the palette behind the host and switches the program's commands off. Without a host the user is told
// and the constructor throws Abort. They nest; the outermost one does the work.
class HostCommand {
public:
    enum Palette { kBehindHost, kPaletteStays };  // it stays for work that asks nothing in the host
    explicit HostCommand(QString title, Palette palette = kBehindHost);
    HostCommand(const HostCommand&) = delete;
    ~HostCommand();

    void Prompt(const QString& text) const;  // in the host's prompt line, under the title
    // Before the host goes to another drawing: each has its own undo, and the next batch sets its mark there.
    void EndUndoStep();

private:
    friend class HostBatch;

    const QString fTitle;
    const cad::Connection fConnection;
    HostCommand* const fOuter;
    bool fSentBack = false;
    bool fUndoBegun = false;  // of the outermost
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

// Picks, in the model's axes: x east, y north. Nothing when the user cancels.
std::optional<cad::TCadPoint3D> PickPoint(const QString& prompt);

struct PickedElement {
    cad::Ref<cad::ICadModelEntity> Entity;
    cad::TCadPoint3D Point;
};
std::optional<PickedElement> PickElement(const QString& prompt);

// For the result of one of the bridge's own picks. Where the host has no such pick, the user is told and Abort is
// thrown.
bool WasPicked(int result);

// Draws the entities in a batch, and tells the user if any did not arrive whole.
void DrawInHost(const cad::Ref<cad::ICadModelEntitiesCollection>& entities, std::optional<QString> group = {});

}  // namespace morvel
