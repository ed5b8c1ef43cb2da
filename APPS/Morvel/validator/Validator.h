#pragma once
#include <QString>
#include <vector>

namespace morvel {

struct XmlError {
    qint64 Line = 0;
    QString SourceText, Reason;
};

struct XmlValidation {
    bool IsLoaded = false;
    std::vector<XmlError> Errors;

    bool IsValid() const { return IsLoaded && Errors.empty(); }
    QString Messages() const;  // for the report
};

// Checks the file against the schemas that it names, as though it lay in `schemaFolder`. A schema is looked for there
// by its name in any letter case, then by its namespace. For "http://host/path" a copy "host/path" under `mirrorFolder`
// is taken before the network is asked. Nothing else that the file names is read. Throws platform::Progress::Stopped.
XmlValidation ValidateXmlFile(const QString& path, const QString& schemaFolder, const QString& mirrorFolder);

bool HoldsSchemas(const QString& folder);

}  // namespace morvel
