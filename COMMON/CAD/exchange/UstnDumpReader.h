#pragma once
#include <QSet>
#include <stdexcept>

#include "COMMON/CAD/dxf/SkippedElements.h"
#include "COMMON/CAD/model/ICadModel.h"
#include "PLATFORM/text/TextReader.h"

namespace cad {

// what() is a text for the user, with the line of the dump.
struct DumpError : std::runtime_error {
    explicit DumpError(const platform::ReadError& error) : runtime_error(error.Message().toStdString()) {}
};

// Turns an element dump (UstnDump.h) into entities. A named cell becomes a symbol, and with a document the first one of
// its name defines the block.
class TCadModelUstnDumpReader {
public:
    explicit TCadModelUstnDumpReader(Ref<ICadModelEntities> entities);
    explicit TCadModelUstnDumpReader(const Ref<ICadModelDocument>& document);

    // A missing file holds nothing. Throws DumpError for a damaged one, and for one that ends inside a record.
    void ReadDumpFile(const QString& dumpFilePath);

    const Ref<ICadModelDocument>& Document() const { return fDocument; }
    const Ref<ICadModelEntities>& ModelSpace() const { return fModelSpace; }

    QSet<QString> LayerNames;  // those of the file read last
    SkippedElements Skipped;   // likewise; only what the dump has

private:
    struct Element;
    Ref<ICadModelEntity> ReadDumpElement(platform::TextReader& file, int depth);
    void SetProperties(ICadModelEntity& entity, const Element& element);
    void DefineBlock(const ICadModelSymbolEntity& symbol, const Element& cell) const;
    Ref<ICadModelEntity> EntityOf(const Element& element);

    Ref<ICadModelDocument> fDocument;
    Ref<ICadModelEntities> fModelSpace;
};

QString UstnKindName(int type);  // of a SkippedElement

}  // namespace cad
