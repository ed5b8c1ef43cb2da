#include "APPS/Morvel/catalogue/TemplateAttributes.h"

#include <QDateTime>

#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;

namespace morvel {

std::vector<TemplateAttribute> AttributesOf(const cad::TCadObjTemplate& t) {
    constexpr int kOpening = 6;  // "$attr("
    std::vector<TemplateAttribute> attributes;
    for (const auto& [key, qualifier, value] : misc::SplitXDataToKeysValues(t.GML_Childs)) {
        if (value.startsWith(u"$attr(") || value.startsWith(u"$attm(")) {
            const QString ifMissing = value.mid(kOpening).chopped(value.size() > kOpening);
            const bool isOptional = ifMissing == u"$del";
            attributes.push_back({key, isOptional ? QString() : ifMissing, isOptional});
        } else if (!value.isEmpty() && !key.contains(u'$') && !value.contains(u'$')) {
            attributes.push_back({.Name = key, .Default = value, .IsFixed = true});
        }
    }
    return attributes;
}

QString TXdAttributes::GetDefaultStrForNewEntity(const cad::TCadObjTemplate& t, const QString& entityAttributes) {
    QString text = u"KOD="_s + t.Code;
    for (TemplateAttribute& attribute : AttributesOf(t)) {
        ReplaceDatePlaceholders(attribute.Default);
        const auto given = misc::ParseXDataValue(entityAttributes, attribute.Name, u';', false);
        const QString value = given && !attribute.IsFixed ? given->Value : attribute.Default;
        if (!value.isEmpty()) misc::AppendXDataItem(text, attribute.Name + u'=' + value);
    }
    return text;
}

void ReplaceDatePlaceholders(QString& text) {
    if (!text.contains(u"$gmldate") && !text.contains(u"$datapom")) return;
    const QDateTime now = QDateTime::currentDateTime();
    const QString date = now.date().toString(Qt::ISODate);
    text.replace(u"$gmldatetime"_s, now.toString(u"yyyy-MM-ddTHH:mm:ss"));
    text.replace(u"$gmldate"_s, date).replace(u"$datapom"_s, date);
}

}  // namespace morvel
