#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/Misc/attributes/Gml.h"

// An attribute structure is an attribute string with the names and the nesting of the schema.
namespace morvel {

// The keys that an import adds so that the export can give back what was read ("GNt", "GOn", "GKa" and others). They
// are no attributes of the object: an editor hides them, and keeps them.
bool IsGmlWorkingKey(QStringView key);

// For messages, by the captions of the attribute window.
QString MissingAttribute(const QString& name);
QString WrongAttribute(const QString& name, const QString& value);

// Appends the structure as XML elements, one a line. Keys without a prefix get `prefix`, unless that is empty.
void WriteAttributeStringAsXml(QString& xml, const QString& structure, const QString& prefix, const QString& srsAttr,
                               const QString& indent);

// The rule's template, filled from the entity. Both pointers may be null; without the collection the functions that
// name other entities give nothing.
QString ExpandEntityGmlAttributes(const cad::ICadModelEntitiesCollection* entities, const cad::ICadModelEntity* entity,
                                  const misc::TGM_rule& rule, bool newObject);

// An imported object is written as it stands, so an attribute that it lacks goes before the first item that follows it
// in the template, "$geom" included.
void SetAttributeInSchemaOrder(QString& s, const QString& key, const QString& qualifier, const QString& value,
                               QStringView childElements);

// "$texthandle[1F,default]" in the object's attributes becomes what that text says, a number with a decimal point.
void ResolveTextHandleReferences(const cad::ICadModelEntitiesCollection& entities, const cad::ICadModelEntity& object,
                                 QString& s);

// "P.1201.2020.5|…" as groups of the schema; what is no such identifier is dropped.
QString MaterialIdsToGmlStructure(const QString& ids);

// Handles become the identifiers of their objects: in xlink:href, and in the values of relations, where handles that
// name nothing are dropped.
void ResolveGmlHrefReferences(const cad::ICadModelEntitiesCollection& entities, QString& s);
void BuildGmlIdentifiers(const cad::ICadModelEntitiesCollection& entities, const QString& base, QString& s);

QString HandleToGuidText(const QString& text);     // its last 32 characters as 8-4-4-4-12, filled with "X"
QString GmlNamespaceForBase(const QString& base);  // "PL.PZGiK.1234"
QString KeyWithoutQualifier(const QString& key);
// Also under the key's short name; the value in its full form.
std::optional<QString> GetAttributeWithMainAlias(const QString& s, const QString& key);

// Item by item; numbers may be written differently, and `a` may have a qualifier where `b` has none.
bool AttributeStringsEqual(QStringView a, QStringView b);

}  // namespace morvel
