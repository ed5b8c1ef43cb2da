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

static QJsonObject With(QJsonObject all, const char* name, const QVariant& value) {
    if (value.isValid())
        all.insert(QLatin1String(name), QJsonValue::fromVariant(value));
    else
        all.remove(QLatin1String(name));
    return all;
}

static QString TextOf(const QJsonObject& all) {
    return QString::fromUtf8(QJsonDocument(all).toJson(QJsonDocument::Compact));
}

void SetStateOf(platform::Table& row, const char* name, const QVariant& value) {
    const QJsonObject before = All(row[u"State"].Text()), now = With(before, name, value);
    if (now != before) row[u"State"].Set(TextOf(now));
}

QString StateWith(const QString& state, const char* name, const QVariant& value) {
    return TextOf(With(All(state), name, value));
}

}  // namespace fieldor
