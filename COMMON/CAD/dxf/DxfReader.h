#pragma once
#include <stdexcept>

#include "COMMON/CAD/dxf/EntityFactory.h"
#include "COMMON/CAD/dxf/SkippedElements.h"

namespace cad {

// what() is a text for the user, in UTF-8.
class DxfError : public std::runtime_error {
public:
    DxfError(const QString& reason, qint64 line);

    qint64 Line;  // 0 when the file could not be opened
};

// Reads the geometry, layers, linetypes and blocks of a DXF text file of any release, but no handles and no extended
// data.
class TCadModelDxfReader {
public:
    using TOnDxfReadFinishProc = std::function<void(unsigned elmcount)>;

    explicit TCadModelDxfReader(const Ref<ICadModelDocument>& document);
    static TCadModelDxfReader CreateWithFactory(TCadModelEntityFactory& factory);  // which must outlive the reader

    // Throws DxfError for a file that is missing, binary, cut or damaged. What was read until then is in the document.
    void ReadDXF(const QString& dxfPath);
    // Returns at once; the file is read later in the thread of the windows, and the reader must live until then.
    void ReadDXFAsync(const QString& dxfPath);
    void Cancel() { DxfReaderForceCancel = DxfReaderWorking; }

    bool readblocks = true, readlstyles = true;
    TOnDxfReadFinishProc OnDxfReadFinishProc;  // also after Cancel(), but not after an error
    bool FreeOnFinish = false;                 // for a reader made by `new`

    bool DxfReaderWorking = false, DxfReaderForceCancel = false;
    double DxfReaderProgressPercent = 0;
    unsigned DxfReaderElementCount = 0;
    SkippedElements SkippedEntities;  // of the model space

private:
    explicit TCadModelDxfReader(Ref<TCadModelEntityFactory> factory) : f(std::move(factory)) {}

    Ref<TCadModelEntityFactory> f;
};

}  // namespace cad
