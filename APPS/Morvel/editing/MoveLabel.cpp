// A label is moved with its leader, whose tip stays on the object.
#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/Workspace.h"
#include "APPS/Morvel/editing/ElementLabels.h"
#include "APPS/Morvel/editing/HostEdit.h"
#include "COMMON/CAD/bridge/Dialogues.h"
#include "COMMON/CAD/bridge/ElementEdits.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/bridge/Picks.h"
#include "COMMON/CAD/bridge/Senders.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/geometry/Segments.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;
using namespace cad;

namespace morvel {
namespace {

struct StackedLabel {
    std::vector<Ref<ICadModelTextEntity>> texts;
    bool areOfSymbol = false;  // the host can't select these
    Ref<ICadModelPolylineEntity> leader;
};

StackedLabel LabelAround(const Ref<ICadModelEntity>& picked, const ICadModelEntities& drawing) {
    StackedLabel label;
    if (const auto text = As<ICadModelTextEntity>(picked)) {
        const QString link = misc::GetXDataValue(text->Get_XDataString(), u"LINK");
        if (const auto object = FindEntityByHandle(drawing, link, true)) label.texts = Morvel().MrvFindLabels(*object);
        if (label.texts.empty()) label.texts = {text};
    } else if (const auto symbol = As<ICadModelSymbolEntity>(picked); symbol && Bridge().HasAcadObjects()) {
        const Ref<ICadModelTextEntities> attributes = symbol->GetAttributes();
        for (const Ref<ICadModelEntity>& own : *attributes) label.texts.push_back(As<ICadModelTextEntity>(own));
        label.areOfSymbol = true;
    }
    for (const auto& text : label.texts)
        if (!label.leader) label.leader = text->Get_Leader() ? text->Get_Leader() : FindTextLinkTarget(*text, drawing);
    return label;
}

void LetUserMoveSelection(const TCadPoint3D& base) {
    if (Bridge().HasUstnObjects()) {
        ustn::SendCommand(Keyins("MOVE EXTENDED;xy={6}", base));
        if (const auto target = ustn::AwaitDataPoint()) ustn::SendDataPoint(*target);
        ustn::StartDefaultCommand();
    } else if (Bridge().IsAcadFamily()) {
        CadSendCommandEx(CommandLine("_MOVE {6z}\r", base), true);
    }
}

TCadPoint3DArray VerticesInHost(const QString& handle) {
    const auto line = As<ICadModelPolylineEntity>(CadReadElementByHandle(handle));
    HostEdit::Expect(line && line->CoordinatesCount() >= 2);
    return {line->Coordinates().begin(), line->Coordinates().end()};
}

// The label has been moved by `shift`, with the whole leader.
void PutTipBack(const StackedLabel& label, const TCadPoint3D& shift, bool runsBackwards) {
    HostEdit edit;
    for (const auto& text : label.texts) {
        text->Move(shift);
        if (label.areOfSymbol) HostEdit::Expect(CadMoveElement(CadGetElementByHandle(text->Get_Handle()), shift) == 1);
    }
    TPointList& leader = label.leader->Coordinates();
    leader.Assign(MovedLeader(leader, shift));
    if (const int count = leader.Count(); count >= 3) {
        const HostValue element = CadGetElementByHandle(label.leader->Get_Handle());
        for (const int i : {0, 1, count - 1})
            HostEdit::Expect(CadSetVertex(element, runsBackwards ? count - i : i + 1, leader[i]) == 1);
    }
    edit.Keep();
}

void Move(const StackedLabel& label) {
    const QString handle = label.leader->Get_Handle();
    const TCadPoint3DArray before = VerticesInHost(handle);
    const TPointList& leader = label.leader->Coordinates();
    // The model has the shelf first, whichever way the leader was drawn.
    const bool runsBackwards = leader[0].DistanceHorizontal(before.back()) < leader[0].DistanceHorizontal(before[0]);

    QStringList handles{handle};
    for (const auto& text : label.texts)
        if (!label.areOfSymbol) handles << text->Get_Handle();
    HostEdit::Expect(CadSelectElementsByHandles(handles) > 0);
    LetUserMoveSelection(MidPoint(leader[0], leader[1]));
    const TCadPoint3D shift = VerticesInHost(handle)[1].Subtract(before[1]);
    if (SameXY(shift.X, shift.Y, 0, 0)) return;

    try {
        PutTipBack(label, shift, runsBackwards);
    } catch (const std::exception&) {  // the user's own step is no part of what was taken back
        for (const QString& moved : handles)
            CadMoveElement(CadGetElementByHandle(moved), TCadPoint3D(shift).ScaleBy(-1));
        throw;
    }
}

}  // namespace

TCadPoint3DArray MovedLeader(Vertices leader, const TCadPoint3D& shift) {
    TCadPoint3DArray moved(leader.begin(), leader.end());
    for (TCadPoint3D& p : moved) p.Add(shift);
    if (moved.size() < 3) return moved;
    const TCadPoint3D& tip = moved.back() = leader.back();
    if (tip.DistanceHorizontal(moved[1]) > tip.DistanceHorizontal(moved[0])) std::swap(moved[0], moved[1]);
    return moved;
}

void MoveMultiLevelLabelWithLeader() {
    const HostCommand command(u"Przesuń opis z odnośnikiem"_s);
    RequireObjects();
    const ICadModelEntities& drawing = editing::FreshCache();
    CadDetectIndexBase();
    for (;;) {
        CadClearSelection();
        QString handle;
        PickOwn(u"Wskaż element opisu piętrowego"_s, [&](const QString& question) {
            CadPickElementHandle(question, handle);
            return int(!handle.isEmpty());
        });
        const Ref<ICadModelEntity> picked = FindEntityByHandle(drawing, handle, true);
        if (!picked) return;
        if (const StackedLabel label = LabelAround(picked, drawing); label.leader)
            Move(label);
        else
            editing::PromptAndWait(u"Nieprawidłowy element. Spróbuj ponownie."_s, 2000);
    }
}

}  // namespace morvel
