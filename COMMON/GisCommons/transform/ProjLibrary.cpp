#include "COMMON/GisCommons/transform/ProjLibrary.h"

#include <proj.h>

#include <QDir>
#include <cmath>
#include <limits>
#include <map>
#include <vector>

#include "COMMON/Misc/settings/DebugLog.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/system/Prompts.h"

using namespace Qt::StringLiterals;

namespace gis {
namespace {

using Object = std::unique_ptr<PJ, decltype(&proj_destroy)>;

// PROJ's own folders stay behind the one of the user's grids.
void SetProjSearchPath(PJ_CONTEXT* context, const QString& gridFolder) {
    std::vector<std::string> folders{QDir::toNativeSeparators(gridFolder).toStdString()};
    for (const QString& folder : QString::fromUtf8(proj_info().searchpath).split(QDir::listSeparator()))
        folders.push_back(folder.toStdString());
    std::vector<const char*> paths;
    for (const std::string& folder : folders) paths.push_back(folder.c_str());
    proj_context_set_search_paths(context, int(paths.size()), paths.data());
}

QString LastError(PJ_CONTEXT* context) {
    const int number = proj_context_errno(context);
    return number ? QString::fromUtf8(proj_context_errno_string(context, number)) : u"PROJ: nieznany układ"_s;
}

void Transform(PJ* way, PJ_DIRECTION direction, double* x, double* y, std::size_t stride, std::size_t count) {
    proj_trans_generic(way, direction, x, stride, count, y, stride, count, nullptr, 0, 0, nullptr, 0, 0);
    const auto next = [&](double*& p) { p = reinterpret_cast<double*>(reinterpret_cast<char*>(p) + stride); };
    for (std::size_t i = 0; i < count; ++i, next(x), next(y))
        if (!std::isfinite(*x) || !std::isfinite(*y)) *x = *y = std::numeric_limits<double>::quiet_NaN();
}

}  // namespace

std::expected<ProjTransformation, QString> ProjTransformation::Create(const QString& from, const QString& to,
                                                                      const QString& gridFolder) {
    static std::map<QStringList, ProjTransformation> known;
    const QStringList key{from, to, gridFolder};
    if (const auto found = known.find(key); found != known.end()) return found->second;

    const std::shared_ptr<PJ_CONTEXT> context(proj_context_create(), proj_context_destroy);
    proj_log_level(context.get(), PJ_LOG_NONE);
    SetProjSearchPath(context.get(), gridFolder);
    proj_context_use_proj4_init_rules(context.get(), 1);  // users' lists have "+init=epsg:2180"
    const auto system = [&](const QString& definition) {
        return Object(proj_create(context.get(), (definition + u" +type=crs"_s).toUtf8().constData()), proj_destroy);
    };
    const Object source = system(from);
    const Object target = source ? system(to) : Object(nullptr, proj_destroy);
    if (!source || !target) return std::unexpected(LastError(context.get()));

    // Without a grid that it names, a system would be out by a hundred metres, and nobody would know.
    const bool needsGrid = QString(from + to).remove(u"nadgrids=@null"_s).contains("nadgrids="_L1);
    const char* const options[] = {needsGrid ? "ALLOW_BALLPARK=NO" : nullptr, nullptr};
    const Object way(proj_create_crs_to_crs_from_pj(context.get(), source.get(), target.get(), nullptr, options),
                     proj_destroy);
    PJ* const eastNorth = way ? proj_normalize_for_visualization(context.get(), way.get()) : nullptr;
    if (!eastNorth) return std::unexpected(LastError(context.get()));
    ProjTransformation made;
    made.fWay = std::shared_ptr<PJ>(eastNorth, [context](PJ* p) { proj_destroy(p); });
    // A damaged grid is noticed, but PROJ goes on without a way that would lead anywhere.
    if (needsGrid && proj_context_errno(context.get())) return std::unexpected(LastError(context.get()));
    return known[key] = made;
}

void ProjTransformation::Forward(double* x, double* y, std::size_t stride, std::size_t count) const {
    Transform(fWay.get(), PJ_FWD, x, y, stride, count);
}

void ProjTransformation::Back(double* x, double* y, std::size_t stride, std::size_t count) const {
    Transform(fWay.get(), PJ_INV, x, y, stride, count);
}

void ProjSelfTest() {
    const QString ellipsoid = u" +ellps=GRS80 +units=m +towgs84=0,0,0,0,0,0,0 +no_defs"_s;
    const QString expected = u"371778.988 359934.928"_s;
    misc::WriteDebugLog(u"set cs"_s);
    const auto way = ProjTransformation::Create(
        u"+proj=tmerc +lat_0=0 +lon_0=18 +k=0.999923 +x_0=6500000 +y_0=0"_s + ellipsoid,
        u"+proj=tmerc +lat_0=0 +lon_0=19 +k=0.9993 +x_0=500000 +y_0=-5300000"_s + ellipsoid, {});
    if (!way) {
        misc::WriteDebugLog(u"err: "_s + way.error());
        return platform::Prompts::The().Tell(way.error(), platform::Prompts::Icon::Error);
    }
    misc::WriteDebugLog(u"transform"_s);
    double x = 6441748.488, y = 5662196.508;
    way->Forward(&x, &y, 0, 1);
    const QString result = misc::FloatToStrRoundedInv(x, 3) + u' ' + misc::FloatToStrRoundedInv(y, 3);
    const QString code = std::isnan(x) ? u"1"_s : u"0"_s;
    platform::Prompts::The().Tell(code + u'\n' + result + u'\n' + expected);
    misc::WriteDebugLog(code + u' ' + result);
}

}  // namespace gis
