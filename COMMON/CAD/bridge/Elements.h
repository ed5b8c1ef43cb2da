#pragma once
#include <QString>

#include "PLATFORM/automation/Automation.h"

// Single elements of the host's drawing. An element is the host's own object; "no element" is a value that IsEmpty().
//
// A handle is the hexadecimal handle of the AutoCAD family, MicroStation's element ID in decimal digits, or, where
// MicroStation has no object model, the file position. An attachment names a reference model; an empty one, "0" and
// anything that is no number name the active model.
//
// The host's errors give the empty result. Only what says so opens a connection: hold a Connection round the rest.
namespace cad {

platform::HostValue CadGetElementByHandle(const QString& handle);
platform::HostValue CadGetElementByHandleInModel(const QString& handle, const QString& attachment);
QString CadGetElementHandle(const platform::HostValue& element);
QString UstnGetElementAttachmentId(const platform::HostValue& element);  // empty in the active model

// These four connect by themselves. A count is -1 without an object model; the second lets a HostError through.
platform::HostValue CadGetLastElement();
QString CadGetLastElementHandle();
int CadGetElementCount();
int CadCountModelElements();

platform::HostValue CadGetElementByIndex(int position);  // from 0 on every host

// MicroStation's macros know elements by their file positions. 0 is no position.
QString CadFilePosToElementId(int filePos, qint64 attachment = 0);
int CadElementIdToFilePos(const QString& handle);

// Passes the user's input on to the running MicroStation command until it has made an element (true) or he resets.
bool UstnWaitForNewElement();

}  // namespace cad
