#include "APPS/Morvel/gml/ExportRowsToCSV.h"

namespace morvel {

void TExportRowsToCSV::Run(ISource& aSource, IResult& aResult) {
    const QStringList fields = aSource.DefineFields(Options);
    if (fields.isEmpty()) return;
    if (Options.optTitles) aResult.AddLine(LineOf(fields));
    aSource.StartRows();
    for (QHash<QString, QString> row; aSource.NextRow(row); row.clear()) {
        QStringList values;
        for (const QString& field : fields) values += row.value(field);
        aResult.AddLine(LineOf(values));
    }
    aResult.Finish();
}

QString TExportRowsToCSV::LineOf(QStringList values) const {
    if (Options.optCudzyslow)
        for (QString& value : values) value = u'"' + value + u'"';
    return values.join(u'\t');
}

}  // namespace morvel
