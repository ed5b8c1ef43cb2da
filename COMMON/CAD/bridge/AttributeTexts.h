#pragma once
#include <QStringList>

#include "PLATFORM/automation/Automation.h"

// The attribute text of an element, or of the drawing itself. It stands in the element's extended data; one that is too
// long for them, and the drawing's, in a dictionary of the drawing (AutoCAD family) or in the sidecar store beside the
// design file (MicroStation). All of it needs the host's object model.
//
// A text comes back as it was written, but that the points of "$xyz[...]" may come back with four decimals.
namespace cad {

class KeyedRecordStore;

inline const QString kXDataAppName = QStringLiteral("NORVIK");
inline constexpr qsizetype kLongestXDataText = 12000;

// In the caller's connection. An element that was never set (`{}`) means the drawing; one that was looked for and not
// found means nothing. 1 written, 0 not.
int CadWriteElementXData(const platform::HostValue& element, const QString& appName, const QString& text);

// These two connect by themselves. The batch gives 1 only when every text is written, and writes all that it can.
bool CadWriteElementXDataByHandle(const QString& handle, const QString& text);
int CadWriteElementsXData(const QString& appName, const QStringList& handles, const QStringList& texts);

// What is drawn from now on in the AutoCAD family. It needs no object model.
class NewElements {
public:
    NewElements();
    int Select() const;
    // A text for each element, in their order. None is written unless there are as many. Gives how many were.
    int Write(const QString& appName, const QStringList& texts) const;
};

// In the caller's connection. 1 when the place of the text could be read, also when it holds none.
int CadReadElementXData(const platform::HostValue& element, const QString& appName, QString& text);
int CadReadEntityXDataText(const platform::HostValue& element, const QString& appName, bool useSidecar, QString& text);

QString CadXDataArrayToText(const platform::HostValue& items);  // MicroStation's: each item is {type, value}
platform::HostValue CadGetExtendedXDataDictionary();            // made when missing; empty when the host refuses

// An older program's attributes in the AutoCAD family: names and values in turn, between "{" and "}".
inline const QString kPairsAppName = QStringLiteral("VAZ40");
QString JoinXDataPairs(const QStringList& items);

// What the extended data of an element begin with when its text stands in the dictionary.
inline const QString kDictionaryPointer = QStringLiteral("HalvaneDictionary");
inline const QString kXDataDictionary = QStringLiteral("HalvaneExtendedXdataDictionary");

// The sidecar store of the active design file, which need not exist. Throws HostError.
QString UstnSidecarPath();
// What those whose text belongs in the store note of it themselves, by MicroStation's object model. Empty for all
// others.
QStringList UstnBeginningsOfSidecarTexts(const QStringList& handles);
QString SidecarText(const KeyedRecordStore& store, const QByteArray& key);  // empty when it has none

bool StripXyzMarker(QString& text);  // "$xyz[1 2 3]" becomes "1 2 3"; false, and no change, for any other text

}  // namespace cad
