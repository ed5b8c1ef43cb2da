#include "COMMON/CAD/bridge/InteractiveSteps.h"

namespace cad::interactive {

void UstnZeroAngle() {
    CadSetActiveAngle(0);
    PauseForHost(Bridge().UsesAutomation() ? 100 : 300);
}

QString UstnLastElement() { return Bridge().HasUstnObjects() ? CadGetLastElementHandle() : QString(); }

bool InsertsByLisp() { return Bridge().IsIcad() && !Bridge().IsProduct(u"GStarCAD") && !Bridge().IsProduct(u"Ares"); }

CommandLine InsertCommand(const QString& block, const CommandLine& scale, bool userRotates, bool isMultiple) {
    CommandLine command = InsertsByLisp() ? CommandLine("(command \"_INSERT\")\r") : CommandLine("_-INSERT\r");
    command.Add("{}\r_X\r{}\r_Y\r{}\r", block, scale, scale);
    if (userRotates) return command;
    if (isMultiple) command.Add("_M\r");
    return command.Add("{}\r{}\r", InsertsByLisp() ? u"_R"_qs : u"_ROTATE"_qs, Bridge().AngleBaseCorrection);
}

void LetHostFinish() {
    if (Bridge().CadVersion == kGstarcad2010) PauseForHost(300);
}

VariableForNow::VariableForNow(const char* name, const HostValue& value) : fName(name) {
    drawing::ByObjects([&] { fBefore = Bridge().CadDocument("GetVariable", name); });
    fIsSet = drawing::ByObjects([&] { Bridge().CadDocument("SetVariable", name, value); });
}

VariableForNow::~VariableForNow() {
    if (!fBefore.IsEmpty()) Try([&] { Bridge().CadDocument("SetVariable", fName, fBefore); });
}

}  // namespace cad::interactive
