#pragma once
#include "APPS/Morvel/gml/RulesProcessor.h"

namespace morvel {

// Puts replies of a national feature service into a document: styled by built-in rules, converted and labelled.
class TGeoportalGmlReader {
public:
    explicit TGeoportalGmlReader(cad::Ref<cad::ICadModelDocument> document) : fCadDocument(std::move(document)) {}

    GmlProgressProc ProgressCallbackProc;
    QString DesiredCSname;  // empty: the coordinates stay as they are
    double SymbolScale = 1;

    // Throws std::runtime_error, and adds nothing, when the file is damaged or can't be converted.
    void ReadGML(const QString& path);
    int ObjectsCount() const { return fObjectsCount; }
    bool HasBlocks() const { return fHasBlocks; }

    static GmlRuleList GetGeoportalRules();
    // False when the rule has no label of that suffix ("", "ID" or "NAME").
    static bool CreateLabelForEntity(cad::ICadModelDocument& document, cad::ICadModelEntity& entity,
                                     const QString& attributes, const misc::TGM_rule& rule, const QString& suffix,
                                     double defaultHeight);
    // The value of the first of the names ("a,b") that the attributes have, in whatever letter case.
    static QString GetLabelByAttr(const QString& attributes, const QString& names, QString& upperName);

private:
    void Convert(const cad::ICadModelEntities& entities) const;
    void CreateLabelsAndCleanAttributes(const cad::ICadModelEntities& entities, const GmlRuleList& rules);

    const cad::Ref<cad::ICadModelDocument> fCadDocument;
    int fObjectsCount = 0;
    bool fHasBlocks = false;
};

}  // namespace morvel
