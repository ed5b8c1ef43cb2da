#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Files in XML.
namespace fieldor {

// Throws DataError when the elements of the document are not properly nested and closed.
void ParseLandXmlFile(const QByteArray& file, FieldImport& book);

// These go from tag to tag, and keep what comes before a break.
void ParseLandXmlSurveyFile(const QByteArray& file, FieldImport& book);
void ParseJobXmlFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
