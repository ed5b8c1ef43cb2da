#pragma once
#include <QStringList>
#include <optional>

// What the drawing holds. A list is one text with CR LF between the names, empty on a host that can't tell them.
namespace cad {

void CadGetBlockNames(QString& Names);  // AutoCAD family; without the host's own, which begin with "*"
void CadGetLayerNames(bool Sorted, QString& Names);
void CadGetVisibleLayerNames(bool Sorted, QString& Names);
void CadGetReferenceFiles(QString& Names);  // MicroStation; errors of its object model reach the caller

bool CadBlockExists(const QString& Name);  // within the caller's connection
// How many values the host asks for when it inserts the block; nothing when that can't be told.
std::optional<int> CadBlockQuestions(const QString& Name);

// Brings the blocks, line types and styles of a drawing file into a drawing of the AutoCAD family, and the file itself
// as a block unless `DeleteBlock`. Above 0 when that was done.
int CadLoadBlockDefinition(const QString& FileName, bool DeleteBlock);
// Loads those that the drawing lacks and that have a drawing in the folder of SymbolLibraryPath.
void CadLoadMissingBlocks(const QStringList& Names);

}  // namespace cad
