#include "APPS/Fieldor/core/data/KeptState.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace fieldor {

// A task is asked for its options at each of its rows, and may have made thousands of points.
static QJsonObject All(const QString& state) {
    constexpr qsizetype kLong = 10000;
    const auto read = [&] { return QJsonDocument::fromJson(state.toUtf8()).object(); };
    if (state.size() < kLong) return read();
    thread_local QString last;
    thread_local QJsonObject all;
    if (last != state) all = read(), last = state;
    return all;
}

QVariant StateIn(const QString& state, const char* name) {
    const QJsonValue value = All(state).value(QLatin1String(name));
    return value.isUndefined() ? QVariant() : value.toVariant();
}

QVariant StateOf(platform::Table& row, const char* name) { return StateIn(row[u"State"].Text(), name); }

void SetStateOf(platform::Table& row, const char* name, const QVariant& value) {
    const QJsonObject before = All(row[u"State"].Text());
    QJsonObject state = before;
    if (value.isValid())
        state.insert(QLatin1String(name), QJsonValue::fromVariant(value));
    else
        state.remove(QLatin1String(name));
    if (state != before) row[u"State"].Set(QString::fromUtf8(QJsonDocument(state).toJson(QJsonDocument::Compact)));
}

QString StateWith(const QString& state, const char* name, const QVariant& value) {
    QJsonObject all = All(state);
    all.insert(QLatin1String(name), QJsonValue::fromVariant(value));
    return QString::fromUtf8(QJsonDocument(all).toJson(QJsonDocument::Compact));
}

}  // namespace fieldor
