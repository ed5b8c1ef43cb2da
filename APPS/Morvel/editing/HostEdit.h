#pragma once
#include <QStringList>

#include "APPS/Morvel/base/HostCommand.h"
#include "COMMON/CAD/objects/Identifiers.h"

// What the editing tools do alike.
namespace morvel {

// A change of elements that are in the drawing already, in one step to undo. What the host doesn't do throws
// std::runtime_error with a text for the user.
class HostEdit : public AllOrNothing {
public:
    using Lines = std::vector<cad::Ref<cad::ICadModelPolylineEntity>>;

    // Each line takes the handle of its new element. Its holes become elements of their own that are linked to it.
    void Create(const Lines& lines);
    // Lets the user look at the new elements while he is asked, and deletes them unless he wants them. The handles of
    // all that stay.
    static std::optional<QStringList> CreateIfWanted(const Lines& lines, const std::function<bool()>& isWanted);
    void Delete(const QStringList& handles);
    void WriteAttributes(const std::vector<cad::Ref<cad::ICadModelEntity>>& entities);
    // As ReadMapToChange(), and what was copied with an object names the copy. It must be read before the object is
    // deleted, by whose place that is told.
    const cad::ICadModelEntities& MapToChange();
    // Whatever refers to one of the old elements refers to the new one in the same place of the list.
    void Redirect(const QStringList& oldHandles, const QStringList& newHandles);
    static void Expect(bool isDone);  // for other operations of the host

private:
    void CreateWithoutHoles(const std::vector<cad::Ref<cad::ICadModelEntity>>& lines);
    void LeaveOutOfMap(const QStringList& deleted);

    QStringList fCreated;
    cad::Ref<cad::ICadModelEntities> fMap;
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
