#pragma once
#include <QFileInfo>
#include <QTemporaryDir>

#include "APPS/Morvel/catalogue/GmlRules.h"
#include "APPS/Morvel/catalogue/TemplateAttributes.h"
#include "APPS/Morvel/catalogue/TemplateFile.h"
#include "APPS/Morvel/gml/BaseMapImport.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/GmlWriter.h"
#include "COMMON/CAD/model/Entities.h"

// A GML file of buildings, pipes and their heights, all with labels. For programs that run in the top folder of the
// sources, where they find the catalogue.
namespace generated_map {

using namespace cad;
using namespace morvel;

inline const QTemporaryDir kFolder;

inline const TCadObjTemplateBase& Templates() {
    misc::SetGesutSchemaVersion(3);
    static const auto grid = TMorvelCsvGrid::Read("APPS/Morvel/program/Mapa2021/Obiekty.csv").value();
    return grid.Templates();
}

inline void AddObject(CmEntities& map, int i) {
    const char* codes[] = {"OTBU", "SUWP", "SURZ"};
    const TCadObjTemplate* t = nullptr;
    for (const TCadObjTemplate& one : Templates())
        if (!t && one.Code == QLatin1String(codes[i % 3])) t = &one;
    const double x = 7'500'000.25 + i % 300 * 20, y = 5'800'000.75 + i / 300 * 20;
    const TCadPoint3DArray corners{{x, y}, {x + 10, y}, {x + 10, y + 8}, {x, y + 8}};
    const Ref<ICadModelEntity> object =
        i % 3 == 2 ? Ref<ICadModelEntity>(map.InsertBlock(corners[0], {}, 1, 1, 1, 0)) : map.Add3DPoly(corners);
    if (i % 3 == 0) As<ICadModelPolylineEntity>(object)->Set_Closed(true);
    const QString own[] = {"", ";srednica=110;rzednaObiektu=" + QString::number(i + 1), ";rzednaGory=210.15"};
    object->Set_Handle(QString::number(i));
    object->Set_XDataString(TXdAttributes::GetDefaultStrForNewEntity(*t) + own[i % 3]);
    TCadModelRulesProcessor::ApplyPropsToEntity(EntityPropsOf(*t), *object);
    map.AddText("opis", {x + 5, y + 4}, 1)->Set_XDataString("LINK=" + object->Get_Handle());
}

inline void Write(const QString& path, const Ref<CmEntities>& map, const Ref<CmEntities>& source = {}) {
    const auto srsName = [](const auto&) { return QStringLiteral("urn:ogc:def:crs:EPSG::2178"); };
    WriteGmlFile(path, map, source, kGmlOwn, "500", "GESUT,BDOT500", srsName, GmCreateExportRules(Templates())).value();
    ExchangeReport::The().Clear();
}

inline QString FileOf(int objects) {
    const QString path = kFolder.filePath(QString::number(objects) + ".gml");
    if (QFileInfo::exists(path)) return path;
    const auto map = std::make_shared<CmEntities>();
    for (int i = 0; i < objects; ++i) AddObject(*map, i);
    Write(path, map);
    return path;
}

}  // namespace generated_map
