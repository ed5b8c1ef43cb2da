#include "COMMON/Misc/projections/ProjectionData.h"

#include <QStringList>

#include "COMMON/Misc/attributes/XData.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

const QString kNadgrids = u"nadgrids="_s, kGridshift = u"gridshift"_s;

QString NadgridsOf(const QString& definition) {
    const qsizetype at = definition.indexOf(kNadgrids);
    if (at < 0) return {};
    const QString grid = definition.mid(at + kNadgrids.size()).section(u" +"_s, 0, 0).trimmed();
    return grid == "@null"_L1 ? QString() : grid;
}

}  // namespace

bool TProjectionData::UsesGridShiftFile() const {
    return !NadgridsOf(Proj4definition).isEmpty() || FindXDataValue(CustomParams, kGridshift);
}

QString TProjectionData::GridShiftFileName() const {
    if (const QString name = NadgridsOf(Proj4definition); !name.isEmpty()) return name;
    const QString value = GetXDataValue(CustomParams, kGridshift);
    return value.mid(value.indexOf(u',') + 1);
}

bool TProjectionData::IsMetric() const { return Proj4definition.isEmpty() || Proj4definition.contains("+units=m"_L1); }

bool TProjectionData::Contains(double N, double E) const {
    return MinProjectedN < N && N < MaxProjectedN && MinProjectedE < E && E < MaxProjectedE;
}

QStringList TProjectionData::CountryNames() const {
    QStringList names;
    for (const QString& name : Countries.split(u','))
        if (!name.trimmed().isEmpty()) names += name.trimmed();
    return names;
}

bool TProjectionData::BelongsTo(const QString& country) const {
    return CountryNames().contains(country, Qt::CaseInsensitive);
}

}  // namespace misc
