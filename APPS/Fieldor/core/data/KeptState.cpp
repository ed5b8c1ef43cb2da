#include "APPS/Fieldor/core/data/KeptState.h"

#include <QJsonDocument>
#include <QJsonObject>
#include <algorithm>
#include <array>

namespace fieldor {

// A task is asked for its options at each of its rows, and a row for its point several times.
static QJsonObject All(const QString& state) {
    if (state.isEmpty()) return {};
    struct Read {
        QString state;
        QJsonObject all;
    };
    thread_local std::array<Read, 4> last;  // the latest one first
    auto read = std::ranges::find(last, state, &Read::state);
    if (read == last.end()) *--read = {state, QJsonDocument::fromJson(state.toUtf8()).object()};
    std::rotate(last.begin(), read, read + 1);
    return last.front().all;
}

QJsonValue JsonIn(const QString& state, const char* name) { return All(state).value(QLatin1String(name)); }

QVariant StateIn(const QString& state, const char* name) {
    const QJsonValue value = JsonIn(state, name);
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
