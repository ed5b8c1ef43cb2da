#pragma once
#include <QString>

#include "PLATFORM/automation/Automation.h"

namespace cad {

// Switches the masks of the selected texts and tells their number on the prompt line. 0, or kNoSuchOperation.
int CadSetMTextMasks(bool on);

int CadShowHiddenObjects();  // AutoCAD family: 1; 0 when the drawing can't be reached; kNoSuchOperation

// AutoCAD family: the block's attribute of exactly that tag takes the look, place and string of the text, which is
// deleted; `text` is the attribute then. Otherwise false, and if asked the text is linked to the block by "LINK=".
bool CadTextToBlockAttribute(const QString& tag, bool linkWhenMissing, const platform::HostValue& block,
                             platform::HostValue& text);
bool CadMoveTextToBlockAttribute(const QString& tag, const platform::HostValue& block, platform::HostValue& text);

// AutoCAD family: the host asks the user for blocks, and turns their attributes into texts.
void CadExplodeBlockAttributesToTexts(const QString& title = {});

int PenWidthToWeight(double millimetres);

}  // namespace cad
