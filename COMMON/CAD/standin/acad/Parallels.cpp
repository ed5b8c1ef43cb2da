// Offsetting an entity, and the change of elevation with which a multiline is made to show its new scale.
#include "COMMON/CAD/standin/acad/CommandLine.h"
#include "COMMON/CAD/standin/core/Geometry.h"

namespace cad::standin {
namespace {

HostValue Offset(Call c) {
    const Ref parallel = ParallelOf(*c.self, c[0].Number());
    if (!parallel) throw HostError("no parallel");
    c.host.drawing.Adopt(parallel);
    return HostArray{c.host.Object("AcadEntity", parallel)};
}

void Change(StandIn& host) {
    const std::vector<Ref> entities = AskSelection(host);
    if (Keyword(host.AskWord()) != u"P" || Keyword(host.AskWord()) != u"E") return host.Gap("CHANGE of what?");
    const Affine flattened{.zz = 0, .shift = {0, 0, host.AskNumber(0)}};
    host.AskWord();
    for (const Ref& entity : entities) Transform(*entity, flattened);
}

const Members kEntity("AcadEntity", {{"Offset", Offset}});
const Commands kCommands(Family::Acad, {{"CHANGE", Change}});

}  // namespace
}  // namespace cad::standin
