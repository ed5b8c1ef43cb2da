#include "COMMON/Misc/projections/ProjectionsFile.h"

#include <QFile>
#include <QFileInfo>
#include <QStringDecoder>

#include "COMMON/Misc/text/Csv.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "PLATFORM/text/Numbers.h"
#include "PLATFORM/text/TextFile.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

const QString kHeader = u"NAME,ENABLED,EPSG,COUNTRIES,NMIN,EMIN,NMAX,EMAX,PROJ4DEF,CUSTOMPARAMS"_s;
constexpr int kValues = 10;

bool IsOlderFormat(const QString& path) { return QFileInfo(path).fileName() == "proj.txt"_L1; }

// False for a text that is no number: its line stays as it is.
bool ReadExtent(TProjectionData& data, const QStringList& values) {
    double* const numbers[] = {&data.MinProjectedN, &data.MinProjectedE, &data.MaxProjectedN, &data.MaxProjectedE};
    for (int i = 0; i < 4; ++i) {
        if (values[i].trimmed().isEmpty()) continue;
        const auto number = platform::ReadNumber(values[i], platform::DecimalMark::Either);
        if (!number) return false;
        *numbers[i] = *number;
    }
    return true;
}

QStringList ExtentOf(const TProjectionData& data) {
    return {FloatToStrInv(data.MinProjectedN), FloatToStrInv(data.MinProjectedE), FloatToStrInv(data.MaxProjectedN),
            FloatToStrInv(data.MaxProjectedE)};
}

std::optional<TProjectionData> ReadSystem(const QString& line) {
    QStringList values = CsvSplitLine(line);
    while (values.size() > kValues && values.last().isEmpty()) values.removeLast();
    TProjectionData data;
    if (values.size() != kValues || !ReadExtent(data, values.mid(4, 4))) return {};
    data.Name = values[0];
    data.Enabled = values[1] == "1"_L1;
    data.EPSGcode = platform::ReadInt(values[2]).value_or(0);
    data.Countries = values[3];
    data.Proj4definition = values[8];
    data.CustomParams = values[9];
    return data;
}

QString SystemLine(const TProjectionData& data) {
    return CsvJoinLine(
        QStringList{data.Name, data.Enabled ? u"1"_s : u"0"_s, QString::number(data.EPSGcode), data.Countries} +
        ExtentOf(data) + QStringList{data.Proj4definition, data.CustomParams});
}

// "#Nazwa | Polska,Niemcy" NMIN EMIN NMAX EMAX EPSG "+proj=…" parameters
std::optional<TProjectionData> ReadOlderSystem(const QString& line) {
    QStringList values = CsvSplitLine(line.simplified(), u' ');
    TProjectionData data;
    if (values.size() < 7 || !ReadExtent(data, values.mid(1, 4))) return {};
    QString name = values[0];
    data.Enabled = !name.startsWith(u'#');
    if (!data.Enabled) name.remove(0, 1);
    data.Name = name.section(u'|', 0, 0).trimmed();
    data.Countries = name.section(u'|', 1).trimmed();
    data.EPSGcode = platform::ReadInt(values[5]).value_or(0);
    data.Proj4definition = values[6];
    data.CustomParams = values.mid(7).join(u' ').trimmed();
    return data;
}

QString OlderSystemLine(const TProjectionData& data) {
    QString name = data.Enabled ? data.Name : u'#' + data.Name;
    if (!data.Countries.isEmpty()) name += u" | "_s + data.Countries;
    const auto quoted = [](QString text) { return u'"' + text.replace(u'"', "\"\""_L1) + u'"'; };
    return CsvJoinLine(QStringList(name) + ExtentOf(data) + QStringList(QString::number(data.EPSGcode)), u' ') + u' ' +
           quoted(data.Proj4definition) + u' ' + CsvJoinLine({data.CustomParams}, u' ');
}

}  // namespace

std::expected<ProjectionsFile, QString> ProjectionsFile::Read(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return std::unexpected(file.errorString());
    const QByteArray bytes = file.readAll();
    if (file.error() != QFileDevice::NoError) return std::unexpected(file.errorString());

    const bool older = IsOlderFormat(path);
    const QString text = platform::DecodeFile(bytes);
    ProjectionsFile read;
    for (QString line : text.split(u'\n')) {
        if (line.endsWith(u'\r')) line.chop(1);
        if (line.isEmpty() || (!older && line == kHeader)) continue;
        if (const auto data = older ? ReadOlderSystem(line) : ReadSystem(line))
            read.Entries.push_back({*data, std::exchange(read.LinesAfter, {})});
        else
            read.LinesAfter += line;
    }
    return read;
}

std::expected<void, QString> ProjectionsFile::Write(const QString& path) const {
    const bool older = IsOlderFormat(path);
    QStringList lines;
    if (!older) lines += kHeader;
    for (const Entry& entry : Entries) {
        lines += entry.LinesBefore;
        lines += older ? OlderSystemLine(entry.Data) : SystemLine(entry.Data);
    }
    lines += LinesAfter;
    const QString text = lines.join(u"\r\n"_s) + u"\r\n"_s;
    return older ? platform::WriteTextFile(path, text) : platform::WriteFile(path, text.toUtf8());
}

}  // namespace misc
