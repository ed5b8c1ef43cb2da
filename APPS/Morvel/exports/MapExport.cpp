#include "APPS/Morvel/exports/MapExport.h"

#include <QMap>

#include "APPS/Morvel/editing/HostEdit.h"
#include "APPS/Morvel/gml/GmlReader.h"
#include "APPS/Morvel/gml/Labels.h"
#include "COMMON/CAD/exchange/ModelApplication.h"
#include "COMMON/CAD/objects/Leaders.h"
#include "COMMON/CAD/tools/Complexes.h"
#include "COMMON/Misc/attributes/XData.h"
#include "COMMON/Misc/text/Fields.h"
#include "COMMON/Misc/text/Strings.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;
using namespace cad;
using platform::Prompts;

namespace morvel::exports {
namespace {

// In the AutoCAD family the labels of symbols are attributes of their blocks.
void AddTextsOfSymbols(ICadModelEntities& entities) {
    for (int i = 0, count = entities.Count(); i < count; ++i) {
        const Ref<ICadModelEntity> symbol = entities.Item(i);
        for (const gml::Text& text : gml::TextsOfSymbol(*symbol)) {
            if (!text->Get_Visible() || text->Get_TextString().isEmpty()) continue;
            const Ref<ICadModelEntity> label = text->Copy();
            label->Set_XDataString(u"LINK="_s + symbol->Get_Handle());
            entities.AddObject(label);
        }
    }
}

}  // namespace

Ref<ICadModelEntities> ReadMap() {
    const Ref<ICadModelEntities> entities = editing::ReadDrawing();
    if (entities->IsEmpty()) {
        GetCadClientApplication()->MessageDlg(u"Brak elementów do wyeksportowania"_s, Prompts::Icon::Information, {},
                                              0);
        return nullptr;
    }
    ResolveTextLinks(*entities);
    FlattenComplexEntities(entities);
    AddTextsOfSymbols(*entities);
    return entities;
}

Untaken::Untaken(const ICadModelEntities& entities) {
    for (const Ref<ICadModelEntity>& entity : entities) {
        fByLayer[QString()].push_back(fEntities.size());
        if (const QString layer = misc::UpperCasePolish(entity->Get_LayerName()); !layer.isEmpty())
            fByLayer[layer].push_back(fEntities.size());
        fEntities.push_back(entity);
    }
}

void Untaken::Offer(const QString& layer, const std::function<bool(const ICadModelEntity&)>& take) {
    for (const size_t i : fByLayer[layer])
        if (fEntities[i] && take(*fEntities[i])) fEntities[i] = nullptr;
}

void Untaken::TellOfRest() const {
    QMap<QString, int> counts;
    for (const Ref<ICadModelEntity>& entity : fEntities)
        if (entity && !entity->Get_LayerName().startsWith(kServiceLayers)) ++counts[entity->Get_LayerName()];
    if (counts.isEmpty()) return;
    QStringList layers;
    for (const auto& [layer, count] : counts.asKeyValueRange())
        layers << u"%1 (%2)"_s.arg(layer, QString::number(count));
    Prompts::The().Tell(
        u"Nie wyeksportowano obiektów, których nie przewiduje ten format lub katalog. Ich warstwy: %1."_s.arg(
            layers.join(u", ")),
        Prompts::Icon::Warning);
}

void TellThatNothingWasTaken() {
    GetCadClientApplication()->MessageDlg(u"Nic nie zostało wyeksportowane."_s, Prompts::Icon::Warning, {}, 0);
}

QStringList FieldsOfExtra(const QString& extras, const QString& column) {
    return misc::SplitFields(misc::GetXDataValue(extras, column).replace(u'_', u' '), 0);
}

QString SymbolNameOf(const ICadModelEntity& entity) {
    const auto* symbol = dynamic_cast<const ICadModelSymbolEntity*>(&entity);
    return symbol ? misc::UpperCasePolish(symbol->Get_Name()) : QString();
}

QString OneLine(QString text) {
    for (QChar& c : text)
        if (c < u' ') c = u' ';
    return text;
}

QString Quoted(const QString& text) { return u'"' + OneLine(text).replace(u'"', u'\'') + u'"'; }

void WriteMapFile(const QString& path, const QStringList& lines) {
    const QString text = lines.join(u"\r\n") + u"\r\n"_s;
    const auto bytes = platform::Encode(text);
    if (const auto written = platform::WriteFile(path, bytes ? *bytes : platform::EncodeReplacing(text)); !written)
        throw std::runtime_error(u"Nie można zapisać pliku %1: %2"_s.arg(path, written.error()).toStdString());
    if (!bytes)
        GetCadClientApplication()->MessageDlg(
            u"Znaki spoza strony kodowej 1250 zapisano jako \"?\": "_s + bytes.error(), Prompts::Icon::Warning, {}, 0);
}

}  // namespace morvel::exports
