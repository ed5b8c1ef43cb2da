#pragma once
#include "APPS/Fieldor/exchange/recorder/FieldImport.h"

// Field programs, recorders and other programs that have one format each.
namespace fieldor {

// Records of fields that begin with two letters: RW5, and its relative of PowerTopoCE.
void ParseCarlsonRw5File(const QByteArray& file, FieldImport& import);
void ParseRecordCodeFile(const QByteArray& file, FieldImport& import);

// GEO 2001: the first character of a line is its kind.
void ParseGeo2001File(const QByteArray& file, FieldImport& import);
void ParsePreciseLevelFile(const QByteArray& file, FieldImport& import);

// Geodos: stations, and points.
void ParseStnTextFile(const QByteArray& file, FieldImport& import);
void ParseGeodosPointsFile(const QByteArray& file, FieldImport& import);

// Small recorders.
void ParseTachTextFile(const QByteArray& file, FieldImport& import);
void ParseImpexgeoFile(const QByteArray& file, FieldImport& import);
void ParseTachFile(const QByteArray& file, FieldImport& import);
void ParseSharpFile(const QByteArray& file, FieldImport& import);
void ParseAlphacordFile(const QByteArray& file, FieldImport& import);
void ParseAlphacord128File(const QByteArray& file, FieldImport& import);
void ParseUom3File(const QByteArray& file, FieldImport& import);

// Exports of other programs.
void ParseFieldExportFile(const QByteArray& file, FieldImport& import);
void ParseFrtExportFile(const QByteArray& file, FieldImport& import);
void ParseGeonetExportFile(const QByteArray& file, FieldImport& import);
void ParseStaNawPikFile(const QByteArray& file, FieldImport& import);

// Our own export, in either of its forms.
void ParseTchFile(const QByteArray& file, FieldImport& import);

// Positions of a satellite receiver as points GPS1, GPS2..., counted on while the program runs. X and Y are latitude
// and longitude: 52.135 is 52°13.5′.
void ParseNmeaFile(const QByteArray& file, FieldImport& import);

}  // namespace fieldor
