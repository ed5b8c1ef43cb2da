// Making a block of what is drawn, and the mask that goes into the block of a text.
#include "COMMON/CAD/standin/acad/CommandLine.h"

namespace cad::standin {
namespace {

// The chosen entities leave the drawing.
void Block(StandIn& host) {
    const QString name = host.AskLine();
    const Point base = host.AskPoint();
    const std::vector<Ref> entities = AskSelection(host);
    if (entities.empty()) return;
    const Ref block = host.drawing.AddEntry("BLOCK", name, {{10, ValueOf(base)}});
    for (const Ref& entity : entities) {
        host.drawing.Adopt(entity->Copy(), block);
        host.drawing.Erase(entity);
    }
}

HostValue AddSolid(Call c) {
    const Ref solid = c.host.drawing.New("SOLID", {});
    for (int corner = 0; corner < 4; ++corner) solid->Set(10 + corner, ValueOf(PointOf(c[corner])));
    c.host.drawing.Adopt(solid, c.self);
    return c.host.Object("AcadEntity", solid);
}

const Commands kCommands(Family::Acad, {{"BLOCK", Block}});
const Members kBlock("AcadBlock", {{"AddSolid", AddSolid}});

}  // namespace
}  // namespace cad::standin
