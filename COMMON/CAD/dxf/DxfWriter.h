#pragma once
#include <QHash>
#include <QMap>
#include <QThread>

#include "COMMON/CAD/model/ICadModel.h"

namespace cad {

// Writes a drawing as DXF of release 2000, attributes as extended data of the application "NORVIK". Set the fields,
// write, then read the results.
//
// Writing changes the model: objects get handles, references in attributes follow them, texts, leaders and holes are
// linked to what they belong to, and the document gets the linetypes and blocks that its entities name.
class TCadModelDxfWriter {
public:
    // The members of a complex entity are always written one by one. The first has its handle and its attributes.
    enum TComplexEntityOperation {
        coDrop,
        coDropAndLink,  // the others get "LINK=" with that handle, unless they have attributes of their own
        coCreateGroup,
        coLinkAndCreateGroup,
        coCreateBlock  // as coDrop
    };
    using TProcedure = std::function<void()>;

    explicit TCadModelDxfWriter(const Ref<ICadModelDocument>& document);  // its model space; may be null
    explicit TCadModelDxfWriter(const Ref<ICadModelEntities>& entities);  // with the tables of their document, if any

    // False when anything failed; an older file is then as it was.
    bool WriteFile(const QString& path);
    // The same in a thread of its own, which then frees the writer and calls the procedure. Until then nobody may
    // change the model.
    static void WriteFileAsyncAndFree(std::unique_ptr<TCadModelDxfWriter> writer, const QString& path,
                                      TProcedure onWriteFinishProc);

    static bool IsStandardModelBlockName(const QString& blockName);
    // "#", the justification from 0 to 2, and the name of the style: lines of such a linetype become multi-lines.
    static bool IsMultiLineStyleName(const QString& lineStyleName);

    qint64 StartHandle = 100;                   // the next one to be given out; writing moves it on
    bool dxf3DPolySupportLStyle = true;         // plain polylines are written with the height of each vertex
    bool DxfWriterAutoConvertPolyline = false;  // only those whose heights differ, whatever the former says
    bool dxfMicroStationMode = false;
    double dxfBlockScaleOverride = 0;  // for all symbols, unless 0
    QString DxfWriterFontName = u"STANDARD"_qs;
    bool DxfWriterAllowBlockAttributes = true;  // else the texts of symbols are linked texts
    bool AssignNewHandlesNeeded = true;         // else only objects without a handle get one
    bool OldHandlesNeeded = true;               // without it references keep the former handles
    QString ImportMark;                         // objects with attributes note their handles under it, unless empty
    QString DxfWriterAllEntitiesAsSingleBlockName;
    TComplexEntityOperation ComplexEntityOperation = coDropAndLink;
    TProcedure OnEntityWritten;  // for a progress, whose Stopped leaves no file

    QHash<QString, QString> OldHandlesList;       // new handles by former ones, without those of dependent objects
    qint64 LastEntityHandle = 0;                  // the last one given out before those of the tables
    Ref<ICadModelEntities> TooLongXDataEntities;  // written without their attributes
    int FlattenedCount = 0;                       // lines of differing heights that were written at one
    QMap<QString, QString> ChangedNames;          // those that the format forbids, and how they were written

private:
    friend class DxfFile;

    Ref<ICadModelEntities> Fentities;
    Ref<ICadModelDocument> FDocument;
    bool IsDummyDocument;  // the writer's own
};

// Writes, frees its writer and calls the procedure, also after a failure. Its maker starts it.
class TDxfWriterThread : public QThread {
public:
    TDxfWriterThread(const Ref<ICadModelEntities>& entities, QString dxfpath,
                     TCadModelDxfWriter::TProcedure onWriteFinishProc);
    TDxfWriterThread(std::unique_ptr<TCadModelDxfWriter> dxfWriter, QString dxfpath,
                     TCadModelDxfWriter::TProcedure onWriteFinishProc);

private:
    void run() override;

    std::unique_ptr<TCadModelDxfWriter> FWriter;
    const QString Fdxfpath;
    const TCadModelDxfWriter::TProcedure FOnWriteFinishProc;
};

}  // namespace cad
