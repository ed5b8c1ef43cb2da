#include "COMMON/GisCommons/geodesy/GridShift.h"

#include <proj.h>

#include <QFileInfo>
#include <limits>

using namespace Qt::StringLiterals;

namespace gis {
namespace {

constexpr double kUnits = 10000;
constexpr int kHeaderLines = 6;

std::expected<std::vector<qint32>, platform::ReadError> ReadNodes(platform::TextReader& reader, qint64 count) {
    std::vector<qint32> nodes;
    while (qint64(nodes.size()) < count) {
        const auto value = reader.ReadNumber();
        if (!value) return std::unexpected(value.error());
        // 0.0003 · 10000 is a hair less than 3, but still 3 ten-thousandths.
        const double units = std::trunc(*value * kUnits + std::copysign(1e-6, *value));
        if (std::abs(units) > std::numeric_limits<qint32>::max())
            return std::unexpected(
                platform::ReadError{u"przesunięcie %1 jest za duże"_s.arg(*value), reader.LineNumber()});
        nodes.push_back(qint32(units));
    }
    return nodes;
}

// As a value in a definition for PROJ, which would read a blank as the end of the name.
std::string Quoted(QString name) { return '"' + name.replace(u'"', "\"\""_L1).toStdString() + '"'; }

}  // namespace

std::expected<TGridShift, platform::ReadError> TGridShift::Create(const QString& FilePath) {
    TGridShift grid;
    std::expected<void, platform::ReadError> loaded;
    const QString extension = QFileInfo(FilePath).suffix().toLower();
    if (extension == "grd"_L1) {
        QString second = FilePath;
        if (const auto at = second.indexOf("_dx.grd"_L1); at >= 0) second.replace(at, 7, u"_dy.grd"_s);
        if (QFileInfo::exists(second)) loaded = grid.LoadGridPair(FilePath, second);
    } else if (extension == "gsb"_L1) {
        loaded = grid.LoadNtv2(FilePath);
    }
    if (!loaded) return std::unexpected(loaded.error());
    return grid;
}

std::expected<void, platform::ReadError> TGridShift::LoadGridPair(const QString& first, const QString& second) {
    auto x = platform::TextReader::Open(first), y = platform::TextReader::Open(second);
    if (!x) return std::unexpected(x.error());
    if (!y) return std::unexpected(y.error());

    double header[kHeaderLines];
    for (double& value : header) {
        const auto number = x->ReadNumber();
        if (!number) return std::unexpected(number.error());
        value = *number;
        y->SkipLine();
    }
    const auto [bMin, lMin, bMax, lMax, cols, rows] = header;
    constexpr double kMostCells = 100000;
    if (!(bMax > bMin && lMax > lMin && cols >= 1 && rows >= 1 && cols <= kMostCells && rows <= kMostCells))
        return std::unexpected(platform::ReadError{u"nagłówek nie opisuje siatki"_s, kHeaderLines});
    Bmin = bMin, Lmin = lMin, Bmax = bMax, Lmax = lMax, Cols = int(cols), Rows = int(rows);

    const qint64 count = (qint64(Cols) + 1) * (qint64(Rows) + 1);
    auto dataX = ReadNodes(*x, count), dataY = ReadNodes(*y, count);
    if (!dataX) return std::unexpected(dataX.error());
    if (!dataY) return std::unexpected(dataY.error());
    FDataX = std::move(*dataX);
    FDataY = std::move(*dataY);
    return {};
}

std::expected<void, platform::ReadError> TGridShift::LoadNtv2(const QString& path) {
    const QFileInfo file(path);
    // A name with a comma would be a list of grids, one after "@" a grid that may be missing.
    if (!file.isFile() || file.fileName().contains(u',') || file.fileName().startsWith(u'@'))
        return std::unexpected(platform::ReadError{u"nie ma takiego pliku siatki: %1"_s.arg(path)});
    const std::shared_ptr<PJ_CONTEXT> context(proj_context_create(), proj_context_destroy);
    proj_log_level(context.get(), PJ_LOG_NONE);
    const std::string folder = file.absolutePath().toStdString();
    const char* const folders[] = {folder.c_str()};
    proj_context_set_search_paths(context.get(), 1, folders);
    PJ* grid = proj_create(context.get(), ("+proj=hgridshift +grids=" + Quoted(file.fileName())).c_str());
    if (!grid) {
        const char* reason = proj_context_errno_string(context.get(), proj_context_errno(context.get()));
        return std::unexpected(platform::ReadError{QString::fromUtf8(reason)});
    }
    fNtv2 = std::shared_ptr<PJ>(grid, [context](PJ* p) { proj_destroy(p); });
    return {};
}

std::optional<TGridShift::Shift> TGridShift::GetShift(double B, double L) const {
    if (fNtv2) {
        // The grid leads to WGS 84; a point that comes from there goes against it.
        const PJ_COORD moved = proj_trans(fNtv2.get(), PJ_INV, proj_coord(B, L, 0, 0));
        if (!std::isfinite(moved.lp.lam) || !std::isfinite(moved.lp.phi)) return {};
        return Shift{moved.lp.lam - B, moved.lp.phi - L};
    }
    if (FDataX.empty()) return {};

    const double alongL = Cols * (L - Lmin) / (Lmax - Lmin), alongB = Rows * (B - Bmin) / (Bmax - Bmin);
    const double c = std::trunc(alongL), r = std::trunc(alongB);
    if (!(c >= 0 && c < Cols && r >= 0 && r < Rows)) return {};
    const double fL = alongL - c, fB = alongB - r;
    const std::size_t row = Cols + 1, i = std::size_t(c) + std::size_t(r) * row;
    const auto between = [&](const std::vector<qint32>& g) {
        return (g[i] * (1 - fB) * (1 - fL) + g[i + 1] * (1 - fB) * fL + g[i + row] * fB * (1 - fL) +
                g[i + row + 1] * fB * fL) /
               kUnits;
    };
    return Shift{between(FDataY), between(FDataX)};
}

bool TGridShift::AddShift(double& x, double& y) const {
    const auto shift = GetShift(x, y);
    if (!shift) return false;
    x += shift->dx;
    y += shift->dy;
    return true;
}

bool TGridShift::SubstractShift(double& x, double& y) const {
    const auto shift = GetShift(x, y);
    if (!shift) return false;
    x -= shift->dx;
    y -= shift->dy;
    return true;
}

}  // namespace gis
