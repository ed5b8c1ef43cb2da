#include "APPS/Fieldor/core/data/KeptState.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace fieldor {

namespace {
QJsonObject All(platform::Table& row) { return QJsonDocument::fromJson(row[u"State"].Text().toUtf8()).object(); }
}  // namespace

QVariant StateOf(platform::Table& row, const char* name) {
    const QJsonValue value = All(row).value(QLatin1String(name));
    return value.isUndefined() ? QVariant() : value.toVariant();
}

void SetStateOf(platform::Table& row, const char* name, const QVariant& value) {
    const QJsonObject before = All(row);
    QJsonObject state = before;
    if (value.isValid())
        state.insert(QLatin1String(name), QJsonValue::fromVariant(value));
    else
        state.remove(QLatin1String(name));
    if (state != before) row[u"State"].Set(QString::fromUtf8(QJsonDocument(state).toJson(QJsonDocument::Compact)));
}

QString StateWith(const QString& state, const char* name, const QVariant& value) {
    QJsonObject all = QJsonDocument::fromJson(state.toUtf8()).object();
    all.insert(QLatin1String(name), QJsonValue::fromVariant(value));
    return QString::fromUtf8(QJsonDocument(all).toJson(QJsonDocument::Compact));
}

}  // namespace fieldor
