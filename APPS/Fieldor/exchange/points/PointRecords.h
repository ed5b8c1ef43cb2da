#pragma once
#include <QByteArray>
#include <QStringList>

#include "APPS/Fieldor/exchange/points/PointTextImport.h"

// Point files of records with a fixed size. Lines of errors are records.
namespace fieldor {

PointFile ReadPointRecords35(const QByteArray& bytes);
PointFile ReadPointRecords22(const QByteArray& bytes);  // no heights

struct WrittenRecords {
    QByteArray bytes;
    QStringList leftOut;      // numbers that a record can't hold
    QStringList cut;          // numbers that were written without their end
    QStringList zeroHeights;  // numbers of points whose height isn't known
};
WrittenRecords WritePointRecords35(const std::vector<Punkt>& points);  // numbers are cut to 10 characters
WrittenRecords WritePointRecords22(const std::vector<Punkt>& points);  // up to 32767, and three characters behind it

}  // namespace fieldor
