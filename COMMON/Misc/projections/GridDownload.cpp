#include <QDir>
#include <algorithm>

#include "COMMON/Misc/internet/Internet.h"
#include "COMMON/Misc/projections/ProjectionsManager.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Prompts.h"
#include "PLATFORM/text/Format.h"

using namespace Qt::StringLiterals;
using platform::Prompts;

namespace misc {
namespace {

// The name comes from a file that may be foreign, and becomes part of a path and of an address.
bool IsPlainFileName(const QString& name) {
    return !name.isEmpty() && !name.startsWith(u'.') &&
           std::ranges::none_of(name, [](QChar c) { return u"/\\:*?\"<>|%#"_s.contains(c) || !c.isPrint(); });
}

// A text grid consists of two files.
QStringList FilesOf(const QString& grid) {
    QString second = grid;
    second.replace(u"_dx.grd"_s, u"_dy.grd"_s);
    return second == grid ? QStringList(grid) : QStringList{grid, second};
}

bool Fail(const QString& key, const QString& polish, std::initializer_list<platform::FormatArg> args = {}) {
    Prompts::The().Tell(platform::Format(GetTranslatedMessage(key, polish), args), Prompts::Icon::Error);
    return false;
}

}  // namespace

bool TProjectionsManager::DownloadGridFromServerIfNeeded(const TProjectionData& data) {
    if (!data.UsesGridShiftFile()) return true;
    const QString grid = data.GridShiftFileName();
    if (!IsPlainFileName(grid))
        return Fail(u"msgWrongGridName"_s, u"Układ %s ma nieprawidłową nazwę gridu: %s"_s, {data.Name, grid});
    if (!PersonalizeProjections(false)) return false;

    const QDir folder(GetGridShiftFilesPath());
    QStringList missing = FilesOf(grid);
    missing.removeIf([&](const QString& file) { return folder.exists(file); });
    if (missing.isEmpty()) return true;

    const QString server = AppIniReadString(u"Internet"_s, u"Server"_s);
    if (server.isEmpty())
        return Fail(u"msgNoGridServer"_s, u"Układ %s wymaga gridu. Skopiuj plik %s do folderu %s"_s,
                    {data.Name, missing.join(u", "_s), QDir::toNativeSeparators(folder.path())});
    const QString question = GetTranslatedMessage(u"msgDoYouWantGrid"_s,
                                                  u"Układ %s wymaga gridu. Czy chcesz go pobrać z serwera Halvane?"_s);
    if (!Prompts::The().AskYesNo(platform::Format(question, {data.Name}))) return false;
    if (!IsInternetConnected()) return Fail(u"msgNoInternet"_s, u"Brak połączenia z Internetem!"_s);
    folder.mkpath(u"."_s);
    for (const QString& file : missing)
        if (!DownloadFile(server + u"/support_/projections/grids/"_s + file, folder.filePath(file)))
            return Fail(u"msg17"_s, u"Wystąpił błąd podczas pobierania danych"_s);
    return true;
}

}  // namespace misc
