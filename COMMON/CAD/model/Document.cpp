#include "COMMON/CAD/model/Document.h"

#include <stdexcept>

#include "COMMON/Misc/text/InvariantNumbers.h"

namespace cad {
namespace {

double ToNumber(const QVariant& value) {
    if (value.typeId() == QMetaType::QString) {
        if (misc::IsFloatText(value.toString())) return misc::StrToFloatInv(value.toString());
    } else if (value.canConvert<double>())
        return value.toDouble();
    throw std::invalid_argument("A drawing variable must be a number");
}

}  // namespace

Ref<ICadModelBaseObject> CmDatabase::HandleToObject(const QString& handle) {
    return dynamic_cast<const CmCollection&>(*fModelSpace).HandleToObjectInside(handle);
}

Ref<CmDocument> CmDocument::Create() {
    const Ref<CmDocument> document(new CmDocument);
    document->fModelSpace->Set_Document(document);
    for (ICadModelBaseObject* table : std::initializer_list<ICadModelBaseObject*>{
             document->fBlocks.get(), document->fLayers.get(), document->fLinetypes.get(), document->fTextStyles.get(),
             document->fSelectionSets.get()})
        table->Set_Document(document);

    document->SetActiveLayer(u"0"_qs);
    for (const QString& name : {u"CONTINUOUS"_qs, u"BYLAYER"_qs, u"BYBLOCK"_qs}) document->fLinetypes->Add(name);
    document->SetActiveLinetype(u"BYLAYER"_qs);
    document->fBlocks->Add(u"*Model_Space"_qs);
    document->fBlocks->Add(u"*Paper_Space"_qs);
    return document;
}

QVariant CmDocument::GetVariable(const QString& name) {
    if (name == u"CLAYER") return fActiveLayer ? fActiveLayer->Get_Name() : QString();
    if (name == u"CELTYPE") return fActiveLinetype ? fActiveLinetype->Get_Name() : QString();
    if (name == u"CELTSCALE") return fActiveLinetypeScale;
    if (name == u"CECOLOR") return fActiveColor;
    if (name == u"TEXTSIZE") return fActiveFontHeight;
    return fVariables.value(name);
}

void CmDocument::SetVariable(const QString& name, const QVariant& value) {
    if (name == u"CLAYER")
        SetActiveLayer(value.toString());
    else if (name == u"CELTYPE")
        SetActiveLinetype(value.toString());
    else if (name == u"CELTSCALE")
        fActiveLinetypeScale = ToNumber(value);
    else if (name == u"CECOLOR")
        Set_ActiveColor(int(std::lrint(ToNumber(value))));
    else if (name == u"TEXTSIZE")
        fActiveFontHeight = ToNumber(value);
    else
        fVariables.insert(name, value);
}

void CmDocument::Set_ActiveColor(int value) {
    fActiveColor = value;
    fActiveDisplayColor = CmEntity::kComputed;
}

void CmDocument::Set_ActiveDisplayColor(TColor value) {
    fActiveDisplayColor = value;
    fActiveColor = kDirectColor;
}

TColor CmDocument::Get_ActiveDisplayColor() {
    if (fActiveDisplayColor != CmEntity::kComputed) return fActiveDisplayColor;
    if (fActiveColor == kByLayer) return fActiveLayer ? fActiveLayer->Get_DisplayColor() : 0;
    return fActiveColor > kByBlock && fActiveColor < kByLayer ? kAciPalette[fActiveColor] : 0;
}

void CmDocument::SetActiveLayer(const QString& name) {
    Set_ActiveLayer(As<ICadModelLayer>(fLayers->GetOrCreate(name)));
}

void CmDocument::SetActiveLinetype(const QString& name) {
    Set_ActiveLinetype(As<ICadModelLinetype>(fLinetypes->GetOrCreate(name)));
}

void CmDocument::ApplyActivePropsToEntity(ICadModelEntity& entity) {
    auto& own = dynamic_cast<CmEntity&>(entity);
    own.SetColors(fActiveColor, fActiveDisplayColor);
    own.Set_Lineweight(fActiveLineweight);
    if (fActiveLinetype) own.Set_Linetype(fActiveLinetype->Get_Name());
    own.Set_LinetypeScale(fActiveLinetypeScale);
    if (fActiveLayer) own.SetLayer(fActiveLayer);
}

}  // namespace cad
