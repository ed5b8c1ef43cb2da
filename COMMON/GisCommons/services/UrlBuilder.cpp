#include "COMMON/GisCommons/services/UrlBuilder.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

QString Joined(QStringList items, QChar divider) {
    for (QString& item : items)
        if (item.contains(u' ') || item.contains(u'"') || item.contains(divider))
            item = u'"' + QString(item).replace(u'"', u"\"\""_s) + u'"';
    return items.join(divider);
}

}  // namespace

TURLBuilder::TURLBuilder(const QString& base, QChar arrayDivider)
    : fBase(base.trimmed().section(u'?', 0, 0)),
      fParams(base.trimmed().section(u'?', 1).split(u'&', Qt::SkipEmptyParts)),
      fDivider(arrayDivider) {}

qsizetype TURLBuilder::IndexOf(const QString& name) const {
    for (qsizetype i = 0; i < fParams.size(); ++i)
        if (fParams[i].startsWith(name + u'=', Qt::CaseInsensitive)) return i;
    return -1;
}

TURLBuilder& TURLBuilder::AddParam(const QString& name, const QString& value) {
    const qsizetype at = IndexOf(name);
    if (value.isEmpty()) {
        if (at >= 0) fParams.removeAt(at);
    } else if (at >= 0) {
        fParams[at] = name + u'=' + value;
    } else {
        fParams << name + u'=' + value;
    }
    return *this;
}

TURLBuilder& TURLBuilder::BeginValueArray(const QString& item) {
    fArray = {item};
    return *this;
}

TURLBuilder& TURLBuilder::AddValueArray(const QString& item) {
    fArray << item;
    return *this;
}

TURLBuilder& TURLBuilder::AddParamArray(const QString& name) { return AddParam(name, Joined(fArray, fDivider)); }

QString TURLBuilder::GetParam(const QString& name) const { return fParams.value(IndexOf(name)).section(u'=', 1); }

QString TURLBuilder::Build() const { return fParams.isEmpty() ? fBase : fBase + u'?' + Joined(fParams, u'&'); }

}  // namespace gis
