#pragma once
#include <QStringList>
#include <memory>

namespace gis {

// An address with its query, put together by a chain of calls. Values are not percent-encoded.
class TURLBuilder {
public:
    TURLBuilder(const QString& base, QChar arrayDivider);  // a query in `base` becomes the first parameters

    // One that is there keeps its place; an empty value removes it.
    TURLBuilder& AddParam(const QString& name, const QString& value);
    TURLBuilder& BeginValueArray(const QString& item);
    TURLBuilder& AddValueArray(const QString& item);
    TURLBuilder& AddParamArray(const QString& name);  // its value is the array

    QString GetParam(const QString& name) const;
    QString Build() const;

private:
    qsizetype IndexOf(const QString& name) const;

    QString fBase;
    QStringList fParams, fArray;
    QChar fDivider;
};

using IURLBuilder = std::shared_ptr<TURLBuilder>;
inline IURLBuilder NewUrlBuilder(const QString& base, QChar arrayDivider) {
    return std::make_shared<TURLBuilder>(base, arrayDivider);
}

}  // namespace gis
