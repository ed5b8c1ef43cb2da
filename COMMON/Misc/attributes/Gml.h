#pragma once
#include <QStringList>
#include <optional>

#include "COMMON/Misc/text/InvariantNumbers.h"

// Attributes of the national schemas in attribute strings, and the settings that all who read or write them share.
namespace misc {

// One set for the whole program; all its users run on the GUI thread.
struct AttributeSettings {
    bool GeodeticAxisOrder = false;  // typed coordinates have the north one first
    int GesutSchemaVersion = 2;      // changed by SetGesutSchemaVersion()
    QString GesutHeightAttribute = u"rodzajPunkt"_qs;
    QString GesutHeightClass = u"ges:GES_PunktOOkreslonejWysokosci"_qs;
    QChar GesutUnknownKindLetter = u'Z';  // of a network whose kind is not stated
    QString GmlAdditionalInfo = u"Utworzono za pomocą oprogramowania Morvel"_qs;
    QString UnrecognisedLayerPrefix = u"_nierozpoznane_"_qs;  // of imported objects that no rule recognises
    QStringList AttributeKeyGroup;                            // keys that the attribute editor handles as one
};
AttributeSettings& SharedAttributeSettings();
void SetGesutSchemaVersion(int version);  // with what depends on it

// Also an attribute that stands under its short name, a nil reason, and the target of a link.
std::optional<QString> GetGmlAttributeValueEx(const QString& s, const QString& key, bool anyDepth = true);
QString GetGmlAttributeValue(const QString& s, const QString& key);

// Before version 3 of the schema a nil reason is written into the qualifier.
void SetGmlAttributeValueEx(QString& s, const QString& key, QString qualifier, QString value,
                            const QString& orderTemplate);
void SetGmlAttributeValue(QString& s, const QString& key, const QString& value, const QString& orderTemplate);

bool HasGeomReference(const QString& s);
bool HasParcelIdKey(const QString& s);
QString LastDottedSegment(const QString& text);  // "c" of "a.b.c" and of "a.b.c."

// "bdz:zrodlo" is "zrodlo" before version 3 of the schema.
void NormalizeBdzSourceKey(QString& s);

enum class GesutLinearClass { None, Cable, HousingOrAccessory };
GesutLinearClass CheckGesutLinearClass(const QString& className);

// "X Y" or "X Y Z" as the user types them. Nothing for anything else, also when a part is not a number.
std::optional<XYZ> ParseCoordinateText(const QString& text);

// The keys "GPt", "GNt" and "GOn" that the processing adds for itself.
void RemoveTemporaryXDataKeys(QString& s);

// How an element of a GML file becomes a drawn object.
struct TGM_rule {
    QString EntityProps;  // attribute string of the entity's properties: "KOD=GPDZI;LA=...;CO=256"
    QString DestType;     // "GM_Point", "GM_Surface", "GM_MultiSurface"
    QString XML_Base;
    QString XML_NsId;         // "ms", "ewns"
    QString XML_ElementName;  // with the namespace: "ewns:..."
    QString XML_ChildElements;
    QString CoverSet;
    bool GPPT = false;
    QString ChildObjAttrName;
    int ChildObjRuleNum = 0;
};

}  // namespace misc
