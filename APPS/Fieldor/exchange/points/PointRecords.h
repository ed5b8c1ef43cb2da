#pragma once
#include <QByteArray>

#include "APPS/Fieldor/exchange/points/PointImport.h"

// Point files of records with a fixed size. Lines of errors are records.
namespace fieldor {

PointFile ReadPointRecords35(const QByteArray& bytes);
PointFile ReadPointRecords22(const QByteArray& bytes);  // no heights

}  // namespace fieldor
