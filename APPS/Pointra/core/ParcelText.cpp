#include "APPS/Pointra/core/ParcelText.h"

#include <QRegularExpression>

#include "COMMON/Misc/text/Fields.h"
#include "COMMON/Misc/text/InvariantNumbers.h"
#include "COMMON/Misc/text/WindowsFiles.h"

using namespace Qt::StringLiterals;

namespace pointra {
namespace {

struct Unit {
    QString kind, name;
};
using Units = std::array<Unit, 3>;

Units UnitsOf(const QString& id, const QString& terytFile) {
    Units units{{{u"województwo"_s}, {u"powiat"_s}, {u"gmina"_s}}};
    const auto code = [&](int level) { return QString::number(id.mid(2 * level, 2).toInt()); };
    for (const QString& line : misc::LoadTextFileToStr(terytFile).value_or(QString()).split(u'\n').mid(1)) {
        const QStringList fields = misc::SplitFields(line, misc::KeepBlanks);
        if (fields.size() != 7) break;
        const int level = fields[1] == u"_" ? 0 : fields[2] == u"_" ? 1 : 2;
        bool fits = units[level].name.isEmpty();
        for (int above = 0; above <= level; ++above) fits = fits && fields[above] == code(above);
        if (fits) units[level] = {fields[5], fields[4]};
    }
    return units;
}

QString WithoutLeadingZeros(QString number) { return number.remove(QRegularExpression(u"^0+(?=.)"_s)); }

QStringList IdentifierLines(const gis::ParcelDescription& parcel) {
    const QStringList fields = QString(parcel.Id).replace(u'.', u' ').split(u' ', Qt::SkipEmptyParts);
    QStringList lines{u"numer obrębu: "_s + WithoutLeadingZeros(fields.value(1))};
    if (!parcel.Precinct.isEmpty()) lines << u"nazwa obrębu: "_s + parcel.Precinct;
    const QString third = WithoutLeadingZeros(fields.value(2));
    const bool hasSheet = third.startsWith("AR_"_L1);
    if (hasSheet) lines << u"AM: "_s + third.mid(3);
    return lines << u"numer działki: "_s + (hasSheet ? fields.value(3) : third);
}

void AddInformation(ParcelText& text, QString information) {
    static const QRegularExpression link(uR"re(Informacje dodatkowe o działce: <a href="([^"]*)"[^>]*>(.*?)</a>)re"_s);
    const auto found = link.match(information.remove(u'\r'));
    if (const QString before = information.left(found.capturedStart()).trimmed(); !before.isEmpty())
        text.lines << before;
    if (!found.hasMatch()) return;
    text.lines << u"Informacje dodatkowe o działce: "_s;
    text.linkText = found.captured(2).trimmed().isEmpty() ? u"..."_s : found.captured(2).trimmed();
    if (gis::IsWebAddress(found.captured(1))) text.link = found.captured(1);
}

}  // namespace

ParcelText DescribeParcel(const gis::ParcelDescription& parcel, const QString& terytFile) {
    ParcelText text{{u"Identyfikator działki: "_s + parcel.Id}};
    const Units units = UnitsOf(parcel.Id, terytFile);
    const QString given[] = {parcel.Voivodeship, parcel.County, parcel.Commune};
    for (std::size_t level = 0; level < units.size(); ++level)
        if (const QString name = given[level].isEmpty() ? units[level].name : given[level]; !name.isEmpty())
            text.lines << units[level].kind + u": "_s + name;
    text.lines << IdentifierLines(parcel);
    if (const double hectares = misc::StrToFloatLoose(parcel.Hectares); hectares > 0)
        text.lines << u"pole pow. w ewidencji gruntów [ha]: "_s + misc::FloatToStrDec(hectares, 4);
    if (!parcel.LandRegister.isEmpty()) text.lines << u"KW: "_s + parcel.LandRegister;
    AddInformation(text, parcel.Information);
    return text;
}

}  // namespace pointra
