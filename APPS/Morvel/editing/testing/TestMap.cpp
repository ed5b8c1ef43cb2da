#include "APPS/Morvel/editing/testing/TestMap.h"

#include <QApplication>
#include <QDir>

#include "APPS/Morvel/editing/HostEdit.h"
#include "COMMON/CAD/bridge/Elements.h"
#include "COMMON/CAD/exchange/DrawEntities.h"
#include "COMMON/CAD/exchange/EntityTransfer.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/ui/Form.h"

using namespace cad;

namespace morvel {
namespace {

QString Place(const TCadPoint3D& p) {
    const auto number = [](double value) { return QString::number(std::round(value * 100) / 100 + 0.0, 'g', 12); };
    return number(p.X) + ',' + number(p.Y) + (std::abs(p.Z) < 0.005 ? QString() : ',' + number(p.Z));
}

QString Described(const Ref<ICadModelEntity>& entity) {
    if (const auto text = As<ICadModelTextEntity>(entity))
        return text->Get_TextString() + '@' + Place(text->Get_InsertionPoint());
    if (const auto symbol = As<ICadModelSymbolEntity>(entity))
        return symbol->Get_Name() + '@' + Place(symbol->Get_InsertionPoint());
    const auto line = As<ICadModelPolylineEntity>(entity);
    if (!line) return "curve";
    QStringList parts;
    for (const TCadPoint3D& p : line->Coordinates()) parts << Place(p);
    if (line->Get_Closed() && parts.front() == parts.back()) parts.pop_back();
    return parts.join(' ') + (line->Get_Closed() ? " closed" : "");
}

}  // namespace

void UsePolishSystems() {
    const QString folder = PathOf(platform::SpecialFolder::UserData) + "/Halvane/Projections";
    QDir().mkpath(folder);
    QFile::copy(ShippedFolder() + "/../../../COMMON/Misc/projections/program/Projections.csv",
                folder + "/Projections.csv");
    misc::TProjectionsManager::The().ReadDatabase();
}

TestMap::~TestMap() {
    QList<QPointer<QWidget>> windows;
    for (QWidget* window : QApplication::topLevelWidgets())
        if (qobject_cast<platform::Form*>(window)) windows << window;
    for (const QPointer<QWidget>& window : windows) delete window;
}

QString TestMap::Draw(const Ref<ICadModelEntity>& entity, const QString& attributes, const QString& layer) {
    entity->Set_LayerName(layer);
    entity->Set_XDataString(attributes);
    if (entity->Get_EntityType() == kSymbol) workspace.PrepareDrawing();
    if (As<ICadModelCircleEntity>(entity) || As<ICadModelPolyarcEntity>(entity)) {  // only a file keeps their kind
        const auto alone = test::Entities({As<CmEntity>(entity)});
        EXPECT_TRUE(CadInsertEntitiesWithRelations(alone));
        return CadGetLastElementHandle();
    }
    EXPECT_EQ(CadDrawEntity(entity).notDrawn, 0);
    return entity->Get_Handle();
}

QString TestMap::AttributesOf(const QString& handle) const {
    const Ref<ICadModelEntity> entity = CadReadElementByHandle(handle);
    return entity ? entity->Get_XDataString() : "no element";
}

QString TestMap::LinkOf(const QString& handle) const { return misc::GetXDataValue(AttributesOf(handle), u"LINK"); }

QStringList TestMap::Selected() const {
    QStringList handles;
    for (const standin::Ref& record : host.drawing.selection)
        handles << (Bridge().IsUstn() ? QString::number(record->handle) : record->Handle());
    handles.sort();
    return handles;
}

QStringList TestMap::Shown() const {
    const Ref<ICadModelEntities> drawing = editing::ReadDrawing();
    QStringList shown;
    for (const Ref<ICadModelEntity>& entity : *drawing) shown << Described(entity);
    return shown;
}

QString TestMap::HandleOf(const QString& shown) const {
    const Ref<ICadModelEntities> drawing = editing::ReadDrawing();
    for (const Ref<ICadModelEntity>& entity : *drawing)
        if (Described(entity) == shown) return entity->Get_Handle();
    ADD_FAILURE() << shown.toStdString() << " is not among " << Shown().join("; ").toStdString();
    return {};
}

void TestMap::InDialog(const QString& className, const QString& button, std::function<void(platform::Driver&)> fill) {
    user.OnDialog(className, [=, this](platform::Driver& dialog) {
        if (fill) fill(dialog);
        Picture();
        dialog.Press(button);
    });
}

void TestMap::Picture() {
    if (const QString folder = qEnvironmentVariable("PICTURES"); !folder.isEmpty())
        user.Picture(folder + '/' + user.Window().objectName() + ".png");
}

}  // namespace morvel
