#include "COMMON/CAD/dxf/DxfReader.h"

#include <QScopeGuard>
#include <algorithm>

#include "COMMON/CAD/dxf/EntityReader.h"
#include "COMMON/Misc/async/Threads.h"

namespace cad {
namespace {

using dxf::Group;
using dxf::Record;

constexpr double kLongestPattern = 1000;

// One run of a TCadModelDxfReader.
class Sections {
public:
    Sections(TCadModelDxfReader& reader, TCadModelEntityFactory& factory, const QString& path)
        : fReader(reader), f(factory), fStream(path), fEntities(fStream, factory) {}

    void ReadSections() {
        bool hadEntities = false;
        while (fStream.NextKind() == "SECTION" && !IsCancelled()) hadEntities |= ReadSection() == "ENTITIES";
        // Some programs write no last record. A file that ends before its entities was cut, or is of another kind.
        if (fStream.NextKind() != "EOF" && !hadEntities && !IsCancelled())
            fStream.Fail(u"plik jest urwany lub nie jest plikiem DXF"_qs);
        ApplyHeader();
    }

private:
    bool IsCancelled() const { return fReader.DxfReaderForceCancel; }
    bool IsInSection() const { return fStream.NextKind() != "ENDSEC" && !IsCancelled(); }

    std::string_view ReadSection() {
        const Record& start = fStream.Read();
        if (start.Groups.empty() || start.Groups.front().Code != 2) fStream.Fail(u"sekcja nie ma nazwy"_qs);
        const std::string_view name = start.Groups.front().Word();
        if (name == "HEADER") ReadHeader(start.Groups);
        while (IsInSection()) {
            if (name == "ENTITIES")
                ReadEntity(&fReader.SkippedEntities);
            else if (name == "TABLES")
                ReadTableRecord(fStream.Read());
            else if (name == "BLOCKS" && fReader.readblocks && fStream.NextKind() == "BLOCK")
                ReadBlock();
            else
                fStream.Read();
        }
        if (!IsCancelled()) fStream.PassEndOfSection();
        return name;
    }

    void ReadHeader(const std::vector<Group>& groups) {
        for (std::size_t i = 0; i + 1 < groups.size(); ++i)
            if (groups[i].Code == 9 && groups[i + 1].Code != 9) ReadVariable(groups[i].Word(), groups[i + 1]);
    }

    void ReadVariable(std::string_view name, const Group& value) {
        if (name == "$ACADVER") fStream.SetRelease(value.Word());
        if (name == "$DWGCODEPAGE") fStream.SetCodePage(value.Word());
        if (name == "$TEXTSIZE") ActiveTextSize = value.Number();
        if (name == "$CLAYER") ActiveLayerName = fStream.DecodeGroupText(value.Value);
        if (name == "$CELTYPE") ActiveLineTypeName = fEntities.LinetypeName(value.Value);
        if (name == "$CECOLOR") ActiveColor = value.Integer();
        if (name == "$CELTSCALE") ActiveScale = value.Number();
        if (name == "$CELWEIGHT") ActiveLineweight = value.Integer();
    }

    void ApplyHeader() {
        f.SetLayer(ActiveLayerName);
        f.SetLineStyle(ActiveLineTypeName);
        f.SetColorIndex(ActiveColor);
        f.SetScale(ActiveScale);
        if (ActiveTextSize > 0) f.SetFontHeight(ActiveTextSize);
        f.SetLineWeightNr(ActiveLineweight);
        f.UpdateDocumentVariables();
    }

    void ReadTableRecord(const Record& record) {
        if (record.Kind == "LAYER") ReadLayer(record);
        if (record.Kind == "LTYPE" && fReader.readlstyles) ReadLinetype(record);
    }

    void ReadLayer(const Record& record) {
        constexpr int kWhite = 7, kFrozen = 1;
        const QString name = fEntities.Name(record, 2);
        if (name.isEmpty()) return;
        const Group *style = record.Find(6), *index = record.Find(62), *trueColor = record.Find(420);
        QString linetype = style ? fEntities.LinetypeName(style->Value) : QString();
        if (linetype.isEmpty() || linetype == u"BYLAYER" || linetype == u"BYBLOCK") linetype = u"CONTINUOUS"_qs;
        const int color = index ? std::clamp(index->Integer(), -255, 255) : kWhite;
        f.AddLayer(trueColor ? int(SwapRedBlue(TColor(trueColor->Integer()))) : std::abs(color), !trueColor, name,
                   linetype, std::max(record.Flags(370), 0), color >= 0 && !(record.Flags(70) & kFrozen));
    }

    void ReadLinetype(const Record& record) {
        const Group* named = record.Find(2);
        const QString name = named ? fEntities.LinetypeName(named->Value) : QString();
        if (name.isEmpty() || f.SetLineStyle(name)) return;
        const double length = record.LeadingNumber(40);
        f.StartLineDef();
        const auto cleanUp = qScopeGuard([&] { f.DropDefinition(); });
        DrawPattern(record);
        f.EndLineDef(0, 0, length > 0 ? std::min(length, kLongestPattern) : 1, name, fEntities.Name(record, 3));
    }

    void DrawPattern(const Record& record) {
        f.SetCellStyle({});
        double pen = 0;
        for (const Group& group : record.Groups) {
            if (group.Code != 49) continue;
            const double dash = std::min(group.Number(), kLongestPattern);
            if (dash == 0) f.AddCell(0, pen);
            if (dash > 0) {
                f.AddVertex(0, pen);
                f.AddVertex(0, pen + dash);
                f.EndPolyline();
            }
            pen += std::abs(dash);
        }
    }

    void ReadBlock() {
        const Record& start = fStream.Read();
        const QString name = fEntities.Name(start, start.Find(2) ? 2 : 3);
        const TCadPoint3D base = start.Point(0);
        f.StartCellDef();
        const auto cleanUp = qScopeGuard([&] { f.DropDefinition(); });
        while (IsInSection() && fStream.NextKind() != "ENDBLK" && fStream.NextKind() != "BLOCK") ReadEntity(nullptr);
        if (!name.isEmpty() && !IsCancelled()) f.EndCellDef(base.X, base.Y, name);
    }

    // How many there are is not known, so the progress only nears its end.
    void ReadEntity(SkippedElements* skipped) {
        if (!fEntities.ReadEntity(skipped)) return;
        const unsigned count = ++fReader.DxfReaderElementCount;
        fReader.DxfReaderProgressPercent = count <= 100 ? 0 : (1 - 100.0 / count) * 100;
    }

    TCadModelDxfReader& fReader;
    TCadModelEntityFactory& f;
    dxf::RecordStream fStream;
    dxf::EntityReader fEntities;
    QString ActiveLayerName = u"0"_qs, ActiveLineTypeName = u"CONTINUOUS"_qs;
    int ActiveColor = 0, ActiveLineweight = -1;
    double ActiveScale = 1, ActiveTextSize = 0;
};

std::string Message(const QString& reason, qint64 line) {
    const QString place = line > 0 ? u" w wierszu %1"_qs.arg(line) : QString();
    return u"Błąd odczytu pliku DXF%1: %2."_qs.arg(place, reason).toStdString();
}

}  // namespace

DxfError::DxfError(const QString& reason, qint64 line) : std::runtime_error(Message(reason, line)), Line(line) {}

TCadModelDxfReader::TCadModelDxfReader(const Ref<ICadModelDocument>& document)
    : f(std::make_shared<TCadModelEntityFactory>(document)) {}

TCadModelDxfReader TCadModelDxfReader::CreateWithFactory(TCadModelEntityFactory& factory) {
    return TCadModelDxfReader(Ref<TCadModelEntityFactory>(&factory, [](auto*) {}));
}

void TCadModelDxfReader::ReadDXF(const QString& dxfPath) {
    const std::unique_ptr<TCadModelDxfReader> freed(FreeOnFinish ? this : nullptr);
    DxfReaderWorking = true;
    DxfReaderElementCount = 0;
    DxfReaderProgressPercent = 0;
    SkippedEntities.clear();
    {
        const auto idle = qScopeGuard([&] { DxfReaderWorking = DxfReaderForceCancel = false; });
        Sections(*this, *f, dxfPath).ReadSections();
    }
    if (OnDxfReadFinishProc) OnDxfReadFinishProc(DxfReaderElementCount);
}

void TCadModelDxfReader::ReadDXFAsync(const QString& dxfPath) {
    DxfReaderWorking = true;
    misc::AsyncExec([this, dxfPath] { ReadDXF(dxfPath); });
}

}  // namespace cad
