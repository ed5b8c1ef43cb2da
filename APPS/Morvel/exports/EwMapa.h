#pragma once
#include "COMMON/CAD/model/ICadModel.h"
#include "COMMON/CAD/templates/TemplateBase.h"

// The drawing as layers of EWMAPA. A template names its layer in the column "warstwa EwMapa": "BUD_1_L".
namespace morvel {

struct TEWM_rule {
    QString Layer, Symbol;  // of the entities that it takes, in upper case; an empty one fits all
    QString Warstwa;
    quint8 Podwarstwa = 0;
    QChar TypWarstwy;  // "L" lines, "T" texts, "S" symbols
    QString NazwaSymbolu;
};
// The label that a template has of its own goes into the same layer as its object.
std::vector<TEWM_rule> EwMapaRules(const cad::TCadObjTemplateBase& templates);

// `kind` counts from 1 in the system's list of documents.
QString EwMapaDocument(int kind, const QString& number);

void EwMapaExport(const QString& path, const QString& document);  // of the host's drawing

}  // namespace morvel
