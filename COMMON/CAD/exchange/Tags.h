#pragma once
#include <QStringList>

#include "PLATFORM/automation/Automation.h"

// MicroStation V8 with its object model only.
namespace cad {

// Each tag that has a value becomes an item of the element's attribute text, and goes once that is written. A visible
// one is dropped to a text first, which the item then names. A HostError reaches the caller, also when the attribute
// text can't be written.
void UstnConvertElementTags(const platform::HostValue& application, const platform::HostValue& element);
void UstnConvertPickedElementTags();
void UstnConvertAllElementTags();

void UstnSetLevelsDisplayed(const QStringList& levels, bool displayed);  // in the caller's connection

}  // namespace cad
