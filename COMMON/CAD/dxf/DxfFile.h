#pragma once
#include <QFileDevice>
#include <QSet>

#include "COMMON/CAD/dxf/DxfWriter.h"
#include "COMMON/CAD/dxf/GroupWriter.h"
#include "COMMON/CAD/dxf/WrittenObjects.h"

namespace cad {

// One run of a TCadModelDxfWriter. Failures are exceptions.
class DxfFile {
public:
    DxfFile(TCadModelDxfWriter& writer, QFileDevice& file)
        : fWriter(writer), fDocument(*writer.FDocument), fFile(file), fOut(file) {}

    void WriteDxfSections();

private:
    // Preparation.cpp
    QString NextHandle();
    void PrepareModel();
    void RegisterTables(const std::vector<WrittenObject>& objects);
    void AssignNewHandles(const std::vector<WrittenObject>& objects);
    void AssignHandle(const WrittenObject& object, bool isRenewed);
    void LinkToOwners(const std::vector<WrittenObject>& objects) const;
    void NoteHandles(const std::vector<WrittenObject>& objects) const;
    void JoinMembers(const std::vector<WrittenObject>& objects) const;
    bool AreAttribsWritten(ICadModelSymbolEntity& symbol) const;

    // Header.cpp
    void WriteHeader();
    void WriteComputedValue(std::string_view name);
    void ReserveHandleSeed();
    void PatchHandleSeed();

    // Sections.cpp
    void WriteClasses();
    void WriteTables();
    QString BeginTable(std::string_view lines, bool namesOwner = false);
    void WriteViewports();
    void WriteLinetypes();
    void NoteMultiLineStyle(const Ref<ICadModelLinetype>& linetype);
    void WriteLinetypePattern(const QString& name, const PLDf& definition);
    void WriteLayers();
    void WriteLayerColor(const ICadModelLayer& layer);
    void WriteTextStyles();
    void WriteApplications();
    void WriteBlockRecords();
    void WriteBlocks();
    void WriteBlockContent(const ICadModelBlock& block);
    void WriteEntitiesSection();
    void WriteObjects();
    void BeginDictionary(std::string_view kind, const QString& handle, const QString& root);
    QString WriteEntry(const QString& name, const QString& handle);  // gives the handle back
    void WriteMultiLineStyle(const ICadModelLinetype& linetype, const QString& dictionary);
    std::vector<Ref<ICadModelComplexEntity>> Groups() const;
    void WriteGroup(const ICadModelComplexEntity& complex, const QString& handle, const QString& dictionary);

    // EntityRecords.cpp
    void WriteEntities(const ICadModelEntitiesCollection& entities);
    void WriteEntity(const Ref<ICadModelEntity>& entity);
    void BeginEntity(std::string_view kind, const ICadModelEntity& entity);
    void WriteEntityProperties(const ICadModelEntity& entity);
    void WriteLayerName(const ICadModelEntity& entity);
    void WriteLinetypeName(const QString& name);
    void WriteColor(const ICadModelEntity& entity);
    void WriteCircle(const ICadModelCircleEntity& circle, const ICadModelArcEntity* arc);
    void WriteEllipse(const ICadModelEllipseEntity& ellipse);
    void WritePoint(const ICadModelEntity& entity, const std::optional<TCadPoint3D>& place);
    void WriteSymbol(const Ref<ICadModelSymbolEntity>& symbol);
    void WriteInsert(const ICadModelSymbolEntity& symbol, bool hasAttribs);
    void WriteTextEntity(const ICadModelTextEntity& text, bool asAttribute);
    void WriteMText(const ICadModelTextEntity& text);
    void BeginText(std::string_view kind, std::string_view subclass, const ICadModelTextEntity& text);
    void WriteFontName();
    void WriteLeader(const ICadModelTextEntity& text);
    void WriteXData(const Ref<ICadModelEntity>& entity);

    // LineRecords.cpp
    void WritePolyline(const Ref<ICadModelEntity>& entity);
    void WriteOutline(const Ref<ICadModelEntity>& entity, const ICadModelPolylineEntity& line);
    void WriteMultiLine(const ICadModelPolylineEntity& line);
    void WriteCorners(std::string_view kind, std::string_view subclass, const ICadModelPolylineEntity& line,
                      std::initializer_list<int> order);
    void WriteHatch(const ICadModelPolylineEntity& line);
    void Write3DPolyline(const Ref<ICadModelEntity>& entity, const ICadModelPolylineEntity& line);
    void WriteLwPolyline(const ICadModelPolylineEntity& line);
    void WritePlanVertices(const ICadModelPolylineEntity& line, bool withBulges);

    TCadModelDxfWriter& fWriter;
    ICadModelDocument& fDocument;
    QFileDevice& fFile;
    dxf::GroupWriter fOut;
    qint64 aHandSeedPosition = 0;
    QString plotstylehnd;
    // Names in the file know no letter case, so each of these stands for all that differ from it only so.
    std::vector<Ref<ICadModelBlock>> fBlocks;
    std::vector<Ref<ICadModelLinetype>> fMultiLineStyles;
    QSet<QString> fUndefinedBlocks;  // these get a small circle, or their symbols would not be seen
};

}  // namespace cad
