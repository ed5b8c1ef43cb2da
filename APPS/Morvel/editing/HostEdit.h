#pragma once
#include <QStringList>

#include "COMMON/CAD/bridge/Connection.h"
#include "COMMON/CAD/model/ICadModel.h"

// What the editing tools do alike.
namespace morvel {

// A change of elements that are in the drawing already: one step to undo, and taken back unless it reaches Keep().
// What the host doesn't do throws std::runtime_error with a text for the user.
class HostEdit {
public:
    HostEdit();
    HostEdit(const HostEdit&) = delete;
    ~HostEdit();
    void Keep() { fKept = true; }

    // Each line takes the handle of its new element. Its holes become elements of their own that are linked to it.
    void Create(const std::vector<cad::Ref<cad::ICadModelPolylineEntity>>& lines);
    void Delete(const QStringList& handles);
    void WriteAttributes(const std::vector<cad::Ref<cad::ICadModelEntity>>& entities);
    // Whatever refers to one of the old elements refers to the new one in the same place of the list.
    void Redirect(const QStringList& oldHandles, const QStringList& newHandles);
    static void Expect(bool isDone);  // for other operations of the host

private:
    const cad::Connection fConnection;
    const bool fHasMark;
    bool fKept = false;
};

namespace editing {

void Prompt(const QString& text);                           // in the host's prompt line, without a title
void PromptAndWait(const QString& text, int milliseconds);  // before the next question takes its place
void ShowError(const QString& text);
bool Confirm(const QString& question);

// Selects them in the host and tells how many `count` are.
void SelectFound(const QStringList& handles, qsizetype count);

// The selected elements or all; empty rather than null. The user is told of objects of the map that can't be read.
cad::Ref<cad::ICadModelEntities> ReadDrawing(bool onlySelected = false);
cad::ICadModelEntities& FreshCache();  // the workspace's, read anew

}  // namespace editing
}  // namespace morvel
