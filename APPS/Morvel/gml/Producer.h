#pragma once
#include <QString>
#include <vector>

#include "APPS/Morvel/gml/Edition.h"

namespace morvel {

// "1234" for the base "EGiB" when identifiers stand in the namespace "PL.PZGiK.1234.EGiB".
struct GmlNamespaceCode {
    QString Base, Code;
};

// A GmlProducer, from the raw text; kGmlUnknown also for a file that can't be read. Fills the codes that are empty.
int DetectGmlProducer(const QString& path);
int DetectGmlProducer(const QString& path, std::vector<GmlNamespaceCode>& namespaces);

// The version of the edition whose namespaces the file declares; the program's where they don't tell.
int DetectGmlEdition(const QString& path);

}  // namespace morvel
