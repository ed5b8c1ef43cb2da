#pragma once
#include "COMMON/CAD/templates/TemplateBase.h"
#include "COMMON/Misc/attributes/Gml.h"

// What the templates say about GML, as rules for the reader and the writer: one for each enabled template that has a
// class, in their order, but those of the networks' height points last.
namespace morvel {

// "KOD=…;LA=…;CO=…;LS=…;LW=…;SN=…", then the keys of the label. What the template does not set is left out.
QString EntityPropsOf(const cad::TCadObjTemplate& t);

// `bases`: as ",EGiB,GESUT,"; empty for all.
std::vector<misc::TGM_rule> GmCreateExportRules(const cad::TCadObjTemplateBase& templates, const QString& bases = {});

struct ImportRules {
    // Their XML_ChildElements are conditions: the attributes that the template fixes.
    std::vector<misc::TGM_rule> rules;

    // Objects that a user command of their template completes.
    struct SpecialStyle {
        QString code, longId, layer;
    };
    std::vector<SpecialStyle> specialStyles;

    // Properties of what the import draws beside the objects.
    QString slopeHatch[2];       // of the first two templates whose UserCommand is "$SKARPA": plain, reinforced
    QString lantern, direction;  // of the symbols with the Id "LATARNIA" and "KIERUNEK"; for 2015 only
};
ImportRules GmCreateImportRules(const cad::TCadObjTemplateBase& templates);

}  // namespace morvel
