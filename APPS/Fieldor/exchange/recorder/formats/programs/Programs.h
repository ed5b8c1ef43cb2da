#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Field programs, recorders and other programs that have one format each.
namespace fieldor {

// Records of fields that begin with two letters: RW5, and its relative of PowerTopoCE.
void ParseCarlsonRw5File(const QByteArray& file, FieldImport& book);
void ParseRecordCodeFile(const QByteArray& file, FieldImport& book);

// GEO 2001: the first character of a line is its kind.
void ParseGeo2001File(const QByteArray& file, FieldImport& book);
void ParsePreciseLevelFile(const QByteArray& file, FieldImport& book);

// Geodos: stations, and points.
void ParseStnTextFile(const QByteArray& file, FieldImport& book);
void ParseGeodosPointsFile(const QByteArray& file, FieldImport& book);

// Small recorders.
void ParseTachTextFile(const QByteArray& file, FieldImport& book);
void ParseImpexgeoFile(const QByteArray& file, FieldImport& book);
void ParseTachFile(const QByteArray& file, FieldImport& book);
void ParseSharpFile(const QByteArray& file, FieldImport& book);
void ParseAlphacordFile(const QByteArray& file, FieldImport& book);
void ParseAlphacord128File(const QByteArray& file, FieldImport& book);
void ParseUom3File(const QByteArray& file, FieldImport& book);

// Exports of other programs.
void ParseFieldExportFile(const QByteArray& file, FieldImport& book);
void ParseFrtExportFile(const QByteArray& file, FieldImport& book);
void ParseGeonetExportFile(const QByteArray& file, FieldImport& book);
void ParseStaNawPikFile(const QByteArray& file, FieldImport& book);

// Our own export, in either of its forms.
void ParseTchFile(const QByteArray& file, FieldImport& book);

// Positions of a satellite receiver as points GPS1, GPS2..., counted on while the program runs. X and Y are latitude
// and longitude: 52.135 is 52°13.5′.
void ParseNmeaFile(const QByteArray& file, FieldImport& book);

}  // namespace fieldor
