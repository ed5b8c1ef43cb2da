#pragma once
#include <QHash>
#include <QStringList>

#include "COMMON/CAD/model/ICadModel.h"

// What the exports into the text files of other map systems share.
namespace morvel::exports {

// The host's drawing, texts with their leaders, holes and members as entities of their own. Null, and the user is told,
// when it is empty.
cad::Ref<cad::ICadModelEntities> ReadMap();

// The entities of a drawing, each of which one rule at most may take.
class Untaken {
public:
    explicit Untaken(const cad::ICadModelEntities& entities);

    // Offers those of the layer (in upper case; all for an empty name) in the drawing's order. True takes one.
    void Offer(const QString& layer, const std::function<bool(const cad::ICadModelEntity&)>& take);

    qsizetype Count() const { return std::ssize(fEntities); }  // with those that are taken
    void TellOfRest() const;                                   // once the file is written: how many, on which layers

private:
    std::vector<cad::Ref<cad::ICadModelEntity>> fEntities;  // null where one is taken
    QHash<QString, std::vector<size_t>> fByLayer;
};

void TellThatNothingWasTaken();  // instead of writing a file

QStringList FieldsOfExtra(const QString& extras, const QString& column);  // "BUD_1_L" has three
QString SymbolNameOf(const cad::ICadModelEntity& entity);                 // in upper case; empty for other kinds

// Neither format has an escape, so a text gives up what would end its line or its quotes.
QString OneLine(QString text);
QString Quoted(const QString& text);

// In code page 1250, whole or not at all; a failure throws. The user is told of characters that the page lacks.
void WriteMapFile(const QString& path, const QStringList& lines);

}  // namespace morvel::exports
