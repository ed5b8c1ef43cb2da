#include "APPS/Fieldor/core/pointview/PointExport.h"

#include <algorithm>

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "APPS/Fieldor/core/pointview/PointView.h"

namespace fieldor {

bool HoldsPositions(platform::Table& points) { return points[u"X"].Visible || points[u"Y"].Visible; }

namespace {

using platform::Field;
using platform::Table;

const struct {
    const char* file;
    std::vector<QStringView> codes;  // groups of points, one after the other
} kDatabases[] = {{"GESUT.txt", {u"SU*"}},
                  {"BDOT.txt", {u"BU*", u"KT*", u"PT*", u"OB*", u"RTP*"}},
                  {"EGIB.txt", {u"EG*"}},
                  {"BDSOG.txt", {u"OS*"}},
                  {"PRG.txt", {u"PRG*"}}};

QString TextOf(const Field& field, const Formats& format) {
    if (field.type() != Field::Type::Number) return field.Text();
    const bool isUnknown = field.Name().startsWith(u'H') && field.Number() == 0;
    return isUnknown ? QString() : format.FieldToStrMask(field);
}

// Empty when no field is visible, and for a point that lacks the position that others have here. What is unknown keeps
// its place, and a text is one word, or the next field would be taken for it.
QString ExportLine(Table& points, const Formats& format) {
    if (HoldsPositions(points) && !IsPlaced(format.Setup(), CurrentPoint(points))) return {};
    QStringList texts;
    for (const auto& field : points.Fields())
        if (field->Visible) texts << TextOf(*field, format);
    while (!texts.isEmpty() && texts.last().isEmpty()) texts.removeLast();
    if (texts.isEmpty()) return {};
    const QString last = texts.takeLast() + QStringLiteral(" \n");
    for (QString& text : texts) text = text.isEmpty() ? QStringLiteral("-") : text.replace(u' ', u'.');
    return (texts << last).join(u' ');
}

const QString kTitle = QStringLiteral("Eksport punktów");

}  // namespace

QString ExportPoints(Table& points, const Formats& format) {
    QString text;
    WalkView(points, kTitle, [&] { text += ExportLine(points, format); });
    return text;
}

bool BelongsToDatabase(const QString& code) {
    const auto matches = [&](QStringView pattern) { return MatchPattern(code, pattern); };
    return std::ranges::any_of(kDatabases,
                               [&](const auto& database) { return std::ranges::any_of(database.codes, matches); });
}

std::vector<std::pair<QString, QString>> ExportByCodePattern(Table& points, const Formats& format) {
    std::vector<QStringList> groups;  // of each file
    for (const auto& database : kDatabases) groups.emplace_back(database.codes.size());
    WalkView(points, kTitle, [&] {
        const QString code = points[u"Code"].Text();
        for (size_t i = 0; i < groups.size(); ++i)
            for (int j = 0; j < groups[i].size(); ++j)
                if (MatchPattern(code, kDatabases[i].codes[j])) groups[i][j] += ExportLine(points, format);
    });
    std::vector<std::pair<QString, QString>> files;
    for (size_t i = 0; i < groups.size(); ++i)
        files.emplace_back(QString::fromLatin1(kDatabases[i].file), groups[i].join(QString()));
    return files;
}

}  // namespace fieldor
