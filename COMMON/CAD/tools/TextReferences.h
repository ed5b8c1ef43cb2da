#pragma once
#include "COMMON/CAD/model/ICadModel.h"

// An attribute that a text of the drawing shows names that text beside its value: rzedna=$texthandle[1F,"112.43"]. So
// what the user corrects on the map is the object's value, while a text that only rounds it leaves it as it is.
namespace cad {

QString TextReference(const QString& handle, const QString& value);
QString StoredValue(const QString& value);                            // without the reference, if it is one
QString WithStoredValue(const QString& value, const QString& other);  // keeps the reference
QString CorrectedValue(const QString& value, const QString& text);    // what is stored, unless the text says otherwise

bool ShowsValue(QStringView text, QStringView value);  // a number may be rounded

// Lets the symbol's attribute `key` name the text, if that shows it.
void ReferToText(ICadModelEntity& symbol, const QString& key, const ICadModelTextEntity& text);

}  // namespace cad
