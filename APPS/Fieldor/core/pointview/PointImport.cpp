#include "APPS/Fieldor/core/pointview/PointImport.h"

#include "APPS/Fieldor/core/points/PointNumbers.h"
#include "PLATFORM/text/Tokenizer.h"

namespace fieldor {

using platform::DataError;
using platform::Table;

// False: the user keeps the point that has this number.
bool PointImport::FindOrAdd(Table& points, const QString& nr, const std::function<bool()>& replace) const {
    if (points.FindKey({{u"NrNum", PktNrNum(nr)}, {u"Nr", nr}})) {
        if (!replace()) return false;
        points.Edit();
        return true;
    }
    points.Append();
    points[u"Nr"].Set(nr);
    return true;
}

QStringList PointImport::GenericImport(Table& points, platform::TextReader& file,
                                       const std::function<bool()>& replace) const {
    QStringList refused;
    const qsizetype number = columns.indexOf(QStringLiteral("Nr"));
    while (number >= 0 && !file.AtEnd()) {
        const int line = file.LineNumber();
        const auto refuse = [&](const QString& why) { refused << platform::ReadError{why, line}.Message(); };
        platform::Tokenizer tokens(file.ReadLine());
        if (tokens.Rest().size() < 2) continue;
        QStringList texts;
        for (qsizetype i = 0; i < columns.size(); ++i) texts << tokens.NextToken(u"\t ,:;|");
        const QString nr = StripSpaces(texts[number]);
        if (nr.isEmpty()) continue;
        if (PktNrOf(nr) != nr) {
            refuse(QStringLiteral("numer %1 jest za długi, punktu nie wczytano").arg(nr));
            continue;
        }
        if (!FindOrAdd(points, nr, replace)) continue;

        const auto set = [&](const QString& field, const QString& text) {
            if (field.isEmpty() || field == u"Nr" || text.isEmpty()) return;
            try {
                points[field].SetDisplayText(text);
            } catch (const DataError& e) {
                refuse(QString::fromUtf8(e.what()));
            }
        };
        for (qsizetype i = 0; i < columns.size(); ++i) set(columns[i], texts[i]);
        for (auto value = values.begin(); value != values.end(); ++value) set(value.key(), value.value());
        points.Post();
    }
    return refused;
}

}  // namespace fieldor
