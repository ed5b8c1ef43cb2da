#include "COMMON/CAD/dxf/DxfWriter.h"

#include <QSaveFile>

#include "COMMON/CAD/dxf/DxfFile.h"
#include "COMMON/CAD/model/Document.h"

namespace cad {

TCadModelDxfWriter::TCadModelDxfWriter(const Ref<ICadModelDocument>& document)
    : TooLongXDataEntities(std::make_shared<CmEntities>()),
      FDocument(document ? document : CmDocument::Create()),
      IsDummyDocument(!document) {
    Fentities = FDocument->Get_ModelSpace();
}

TCadModelDxfWriter::TCadModelDxfWriter(const Ref<ICadModelEntities>& entities)
    : TCadModelDxfWriter(entities->Get_Document()) {
    Fentities = entities;
}

bool TCadModelDxfWriter::WriteFile(const QString& path) {
    OldHandlesList.clear();
    TooLongXDataEntities->Clear();
    FlattenedCount = 0;
    QSaveFile file(path);
    if (!file.open(QIODevice::WriteOnly)) return false;
    try {
        DxfFile(*this, file).WriteDxfSections();
    } catch (const std::exception&) {
        return false;
    }
    return file.commit();
}

void TCadModelDxfWriter::WriteFileAsyncAndFree(std::unique_ptr<TCadModelDxfWriter> writer, const QString& path,
                                               TProcedure onWriteFinishProc) {
    auto* thread = new TDxfWriterThread(std::move(writer), path, std::move(onWriteFinishProc));
    QObject::connect(thread, &QThread::finished, thread, &QObject::deleteLater);
    thread->start();
}

bool TCadModelDxfWriter::IsStandardModelBlockName(const QString& blockName) {
    return blockName == u"*Model_Space" || blockName == u"*MODEL_SPACE" || blockName.startsWith(u"*Paper_Space") ||
           blockName.startsWith(u"*PAPER_SPACE");
}

bool TCadModelDxfWriter::IsMultiLineStyleName(const QString& lineStyleName) {
    return lineStyleName.size() > 2 && lineStyleName[0] == u'#' && lineStyleName[1] >= u'0' && lineStyleName[1] <= u'2';
}

void DxfFile::WriteDxfSections() {
    PrepareModel();
    WriteHeader();
    WriteClasses();
    WriteTables();
    WriteBlocks();
    WriteEntitiesSection();
    WriteObjects();
    fOut.Lines("  0|EOF");
    fOut.Flush();
    PatchHandleSeed();
    fWriter.ChangedNames = fOut.ChangedNames;
}

TDxfWriterThread::TDxfWriterThread(const Ref<ICadModelEntities>& entities, QString dxfpath,
                                   TCadModelDxfWriter::TProcedure onWriteFinishProc)
    : TDxfWriterThread(std::make_unique<TCadModelDxfWriter>(entities), std::move(dxfpath),
                       std::move(onWriteFinishProc)) {}

TDxfWriterThread::TDxfWriterThread(std::unique_ptr<TCadModelDxfWriter> dxfWriter, QString dxfpath,
                                   TCadModelDxfWriter::TProcedure onWriteFinishProc)
    : FWriter(std::move(dxfWriter)), Fdxfpath(std::move(dxfpath)), FOnWriteFinishProc(std::move(onWriteFinishProc)) {}

void TDxfWriterThread::run() {
    FWriter->WriteFile(Fdxfpath);
    FWriter = nullptr;
    if (FOnWriteFinishProc) FOnWriteFinishProc();
}

}  // namespace cad
