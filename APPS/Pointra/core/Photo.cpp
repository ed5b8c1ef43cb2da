#include "APPS/Pointra/core/Photo.h"

#include <QFile>
#include <QFileInfo>
#include <exiv2/exiv2.hpp>

namespace pointra {
namespace {

const Exiv2::Exifdatum* Tag(const Exiv2::ExifData& exif, const std::string& name) {
    const auto found = exif.findKey(Exiv2::ExifKey("Exif.GPSInfo.GPS" + name));
    return found == exif.end() || found->count() == 0 ? nullptr : &*found;
}

// Degrees, minutes and seconds, or metres alone. The tag NAMERef says on which side of zero.
std::optional<double> Signed(const Exiv2::ExifData& exif, const std::string& name, const char* negative) {
    const Exiv2::Exifdatum* const tag = Tag(exif, name);
    if (!tag) return {};
    double value = 0, unit = 1;
    for (long i = 0; i < std::min<long>(tag->count(), 3); ++i, unit /= 60) {
        const auto [numerator, denominator] = tag->toRational(i);
        if (denominator == 0 && i == 0) return {};
        if (denominator != 0) value += unit * quint32(numerator) / quint32(denominator);
    }
    const Exiv2::Exifdatum* const side = Tag(exif, name + "Ref");
    return side && side->toString() == negative ? -value : value;
}

double Degrees(const Exiv2::ExifData& exif, const std::string& name, const char* negative) {
    const double own = Signed(exif, name, negative).value_or(0);
    return own != 0 ? own : Signed(exif, "Dest" + name, negative).value_or(0);
}

}  // namespace

bool IsPhoto(const QString& path) {
    return path.endsWith(u".jpg", Qt::CaseInsensitive) || path.endsWith(u".jpeg", Qt::CaseInsensitive);
}

std::optional<gis::TGeoPoint> ReadGPSExif(const QString& path) try {
    // Given a name, the library would fetch one that looks like an address.
    QFile file(path);
    const QByteArray bytes = file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
    Exiv2::LogMsg::setLevel(Exiv2::LogMsg::mute);
    const auto image = Exiv2::ImageFactory::open(reinterpret_cast<const Exiv2::byte*>(bytes.data()), bytes.size());
    image->readMetadata();
    const Exiv2::ExifData& exif = image->exifData();
    const gis::TGeoPoint point{QFileInfo(path).fileName(),
                               {},
                               Degrees(exif, "Latitude", "S"),
                               Degrees(exif, "Longitude", "W"),
                               Signed(exif, "Altitude", "1").value_or(gis::kEmptyCoordinate)};
    return point.X != 0 || point.Y != 0 ? std::optional(point) : std::nullopt;
} catch (const std::exception&) {
    return {};
}

}  // namespace pointra
