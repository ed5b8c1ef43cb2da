#pragma once
#include "COMMON/CAD/templates/ObjTemplate.h"

namespace morvel {

// An item of a template's GML_Childs that the user sees: all but the geometry and the identifier.
struct TemplateAttribute {
    QString Name;     // without its qualifier
    QString Default;  // may be a date placeholder
    bool IsOptional = false;
    bool IsFixed = false;  // it tells this template from the others of its class
};
std::vector<TemplateAttribute> AttributesOf(const cad::TCadObjTemplate& t);

struct TXdAttributes {
    // The code and the attributes that have a default. What `entityAttributes` gives for an attribute of the template
    // goes before that, unless the template fixes it.
    static QString GetDefaultStrForNewEntity(const cad::TCadObjTemplate& t, const QString& entityAttributes = {});
};

// "$gmldatetime" becomes the local date and time, "$datapom" and "$gmldate" the date; as ISO 8601 writes them.
void ReplaceDatePlaceholders(QString& text);

}  // namespace morvel
