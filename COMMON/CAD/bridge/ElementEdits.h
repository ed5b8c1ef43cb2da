#pragma once
#include <QStringList>

#include "COMMON/CAD/geometry/CadPoint.h"
#include "PLATFORM/automation/Automation.h"

// Changes of single elements in place. Points are the host's (x east, y north) and vertices count from 1. Results are
// 1 done, 0 not done, kNoSuchOperation on a host without it. Only the selection's operations connect by themselves.
namespace cad {

// These let a HostError through, but for setting a text in the AutoCAD family, which gives false.
QString CadGetTextString(const platform::HostValue& element);
bool CadSetTextString(const platform::HostValue& element, const QString& text);

int CadSetVertex(const platform::HostValue& element, int number, const TCadPoint3D& point);
int CadInsertVertex(const platform::HostValue& element, int position, const TCadPoint3D& point);  // count + 1 appends

int CadGetElementRange(const platform::HostValue& element, TCadPoint3D& min, TCadPoint3D& max);
int CadHighlightElement(const platform::HostValue& element);

int CadAddToSelection(const platform::HostValue& element);
int CadSelectElementsByHandles(const QStringList& handles);
int CadClearSelection();

int CadMoveElement(const platform::HostValue& element, const TCadPoint3D& offset);
int CadDeleteElement(const platform::HostValue& element);
int CadDeleteElementsByHandles(const QStringList& handles);  // always 0; handles of nothing are passed over

}  // namespace cad
