#pragma once
#include <QHash>
#include <QStringList>

namespace morvel {

// Rows of named fields as lines of values separated by tabs.
class TExportRowsToCSV {
public:
    struct TOptions {
        bool optCudzyslow = false;  // every value in double quotes
        bool optTitles = false;     // a first line of the fields' names
    } Options;

    struct ISource {
        virtual ~ISource() = default;
        virtual QStringList DefineFields(TOptions& options) = 0;
        virtual void StartRows() {}
        virtual bool NextRow(QHash<QString, QString>& values) = 0;  // false when there is none
    };
    struct IResult {
        virtual ~IResult() = default;
        virtual void AddLine(const QString& line) = 0;
        virtual void Finish() = 0;
    };

    void Run(ISource& aSource, IResult& aResult);  // does nothing without fields

private:
    QString LineOf(QStringList values) const;
};

}  // namespace morvel
