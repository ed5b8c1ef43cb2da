#include "APPS/Morvel/gml/Labels.h"

#include <cmath>

#include "APPS/Morvel/gml/Edition.h"
#include "APPS/Morvel/gml/Items.h"
#include "COMMON/CAD/model/EntitySearch.h"
#include "COMMON/Misc/attributes/Dictionaries.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;
using misc::GetXDataValue;

namespace morvel::gml {

std::vector<Text> FindOwnLabels(const Entities& entities, const cad::EntityIndex& index, const Entity& object,
                                const QString& layer) {
    std::vector<Text> labels = index.FindEntityLabels(object, layer);
    std::erase_if(labels, [&](const Text& text) {
        const QString link = GetXDataValue(text->Get_XDataString(), u"LINK");
        return link != object.Get_Handle() && cad::FindEntityByHandle(entities, link, false);
    });
    return labels;
}

std::vector<Text> TextsOfSymbol(const Entity& entity) {
    std::vector<Text> found;
    const auto* symbol = dynamic_cast<const cad::ICadModelSymbolEntity*>(&entity);
    if (!symbol || !symbol->HasAttributes()) return found;
    // It changes only a symbol that has none.
    for (const auto texts = const_cast<cad::ICadModelSymbolEntity*>(symbol)->GetAttributes();
         const EntityRef& text : *texts)
        found.push_back(As<cad::ICadModelTextEntity>(text));
    return found;
}

// An import names it; a host gives back the tag alone.
QString AttributeShownBy(const cad::ICadModelTextEntity& textOfSymbol) {
    const QString tag = textOfSymbol.Get_XDataString();
    return misc::FindXDataValue(tag, u"AL").value_or(misc::DictionaryFullValue(u"MAIN"_s, tag));
}

QString LabelOfAttribute(const QString& attributes, const QString& name) {
    const QString code = GetXDataValue(attributes, u"KOD"), value = UnescapeText(GetXDataValue(attributes, name));
    const auto height = platform::ReadNumber(value);
    const bool isRough = GmlEdition::The().Year == 2021 && name.startsWith(u"rzedna") &&
                         (code.startsWith(u"OTRN") || code.startsWith(u"SUPS_E") || code.startsWith(u"SUPS_T"));
    return height && isRough ? platform::FixedNumber(*height, 1) : value;
}

bool ShowsValue(QStringView label, QStringView value) {
    const auto shown = platform::ReadNumber(label, platform::DecimalMark::Either),
               exact = platform::ReadNumber(value, platform::DecimalMark::Either);
    if (!shown || !exact) return label == value;
    const qsizetype mark = std::max(label.indexOf(u'.'), label.indexOf(u','));
    const double lastDigit = std::pow(10.0, mark < 0 ? 0 : mark + 1 - label.size());
    return std::abs(*shown - *exact) <= 0.50001 * lastDigit;
}

}  // namespace morvel::gml
