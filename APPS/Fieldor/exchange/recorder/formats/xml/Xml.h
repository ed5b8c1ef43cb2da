#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Files in XML.
namespace fieldor {

// Throws DataError when the document is not well-formed.
void ParseLandXmlFile(const QByteArray& file, FieldImport& import);

// These go from tag to tag, and keep what comes before a break.
void ParseLandXmlSurveyFile(const QByteArray& file, FieldImport& import);
void ParseJobXmlFile(const QByteArray& file, FieldImport& import);

}  // namespace fieldor
