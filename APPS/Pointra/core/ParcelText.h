#pragma once
#include <QStringList>

#include "COMMON/GisCommons/services/GeoportalUtils.h"

namespace pointra {

// What the user reads about a parcel.
struct ParcelText {
    QStringList lines;
    QString link, linkText;  // of the end of the last line; only a web address
};

// `terytFile`: the register of territorial units, for names that the service didn't give. It need not exist.
ParcelText DescribeParcel(const gis::ParcelDescription& parcel, const QString& terytFile);

}  // namespace pointra
