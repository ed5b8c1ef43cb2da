#include "COMMON/Misc/projections/Countries.h"

#include <QFile>
#include <QFileInfo>

#include "COMMON/Misc/settings/Language.h"
#include "COMMON/Misc/text/Csv.h"
#include "PLATFORM/system/Files.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/Numbers.h"

using namespace Qt::StringLiterals;

namespace misc {
namespace {

enum Column { Image, Country, Language };

// The row whose column holds the text; empty when there is none.
QStringList FindRow(Column column, const QString& text) {
    QFile file(CommonDataFile(u"Countries"_s, u"countries.csv"_s));
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QStringList lines = platform::DecodeFile(file.readAll()).split(u'\n');
    const auto separator = DetectCsvFormating(lines.first());
    if (!separator) return {};
    for (const QString& line : lines) {
        const QStringList row = CsvSplitLine(line.trimmed(), *separator);
        if (row.size() > column && row[column] == text) return row;
    }
    return {};
}

}  // namespace

QString CommonDataFile(const QString& folder, const QString& name) {
    const QString shared = platform::ExistingPath(platform::PathOf(platform::SpecialFolder::CommonData) +
                                                  u"/Halvane/"_s + folder + u'/' + name);
    return QFileInfo::exists(shared) ? shared : platform::ExistingPath(platform::ProgramFolder() + u'/' + name);
}

QString InterfaceLanguage() {
    const QString& file = TLanguage::The().LanguageFile;
    return file.isEmpty() ? u"Polski"_s : QFileInfo(file).completeBaseName();
}

QString CountryForLanguage(const QString& language) { return FindRow(Language, language).value(Country); }

int CountryImageIndex(const QString& country) {
    return platform::ReadInt(FindRow(Country, country).value(Image)).value_or(-1);
}

}  // namespace misc
