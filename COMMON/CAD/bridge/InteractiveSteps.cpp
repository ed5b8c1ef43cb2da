#include "COMMON/CAD/bridge/InteractiveSteps.h"

#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/ChangeState.h"
#include "COMMON/CAD/bridge/Dialogues.h"
#include "COMMON/CAD/bridge/Waiting.h"
#include "COMMON/CAD/codes/HandleReferences.h"

namespace cad::interactive {
namespace {

bool Register(const std::optional<QStringList>& handle, const ByUser& how) {
    if (!handle) return false;
    ChangeBridge().LastElementHandle = handle->front();
    const QString attributes = WithOwnHandle(how.attributes, handle->front());
    if (!attributes.isEmpty()) CadWriteElementsXData(kXDataAppName, *handle, {attributes});
    return true;
}

}  // namespace

UstnPlacing::UstnPlacing(const ByUser& how, bool macroWaits, bool scales) {
    const bool isWaitedFor = how.isAwaited && (Bridge().HasObjects() || macroWaits);
    if (isWaitedFor) NoteUsersAngle();
    if (isWaitedFor && scales) NoteUsersScale();
    CadSetActiveAngle(0);
    PauseForHost(Bridge().UsesAutomation() ? 100 : 300);  // for the host to take it
}

UstnPlacing::~UstnPlacing() { Try(RestoreUsersAngleAndScale); }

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

bool IsWatchedByLisp(const ByUser& how) {
    return how.isAwaited && Bridge().CadType == kCadAcad && !Bridge().HasObjects();
}

bool AcadDrawWatched(const CommandLine& tool, const ByUser& how) {
    const Lisp definition(R"lisp((defun C:NV_DRAW (/ before f)
(setq nvolderr *error* *error* NV_ERR:error)
(setq before (entlast))
(command {})
(while (> (logand 3 (getvar "CMDACTIVE")) 0) (command "\\"))
(setq f (open nvfp "a"))
(print (if (equal before (entlast)) "nil" (cdr (assoc 5 (entget (entlast))))) f)
(close f)
(setq *error* nvolderr)
(princ)))lisp",
                          AnswersIn(tool));
    const QString prompt = BridgeMessage("TandemDrawing", "Czekam na zakończenie kreślenia w programie CAD.");
    return Register(AskByLisp(prompt, "NV_DRAW", definition, prompt), how);
}

bool AcadRegisterNewest(const ByUser& how) {
    const Lisp definition(R"lisp((defun C:NV_NEWEST (/ f)
(setq f (open nvfp "a"))
(print (cdr (assoc 5 (entget (entlast)))) f)
(close f)
(princ)))lisp");
    return Register(AskByLisp(TalkingToHostMessage(), "NV_NEWEST", definition, {}), how);
}

VariableForNow::VariableForNow(const char* name, const HostValue& value) : fName(name) {
    drawing::ByObjects([&] { fBefore = Bridge().CadDocument("GetVariable", name); });
    fIsSet = drawing::ByObjects([&] { Bridge().CadDocument("SetVariable", name, value); });
}

VariableForNow::~VariableForNow() {
    if (!fBefore.IsEmpty()) Try([&] { Bridge().CadDocument("SetVariable", fName, fBefore); });
}

}  // namespace cad::interactive
