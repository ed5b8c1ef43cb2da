// The windows of the desktop: which there are, and what may be done with those of other programs.
#pragma once
#include "PLATFORM/automation/windows/VariantWire.h"

namespace platform {

std::vector<HWND> TopWindows();
std::vector<HWND> Foreground();           // one, or none
void Describe(HWND window, Writer& out);  // its number, title, class and program

bool BringToForeground(HWND window);
bool SetStayOnTop(HWND window, bool on);
bool TypeText(HWND window, const std::wstring& text);  // without a window into the one in the foreground

void Pump();  // lets our own windows, and COM, take what was sent to them

}  // namespace platform
