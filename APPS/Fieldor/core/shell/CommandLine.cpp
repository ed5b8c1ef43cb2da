#include "APPS/Fieldor/core/shell/CommandLine.h"

#include <QDir>
#include <QFileInfo>
#include <algorithm>

#include "APPS/Fieldor/core/data/JobTables.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {

const char kUsage[] = R"(Użycie:
  fieldor                                     pyta o obiekt
  fieldor OBIEKT/Tachyra.dsc                  otwiera obiekt, w którym leży ten plik
  fieldor --tasks OBIEKT/Tachyra.dsc          otwiera także pierwsze zadania obiektu
  fieldor -CREATE NAZWA OPIS                  zakłada obiekt w folderze programu
  fieldor --picture PLIK OBIEKT/Tachyra.dsc   rysuje główne okno do pliku
  fieldor --sample TEKST FOLDER               zakłada obiekt przykładowy
)";

bool IsUnderstood(const QStringList& arguments) {
    const QString first = arguments.value(0);
    if (first == u"-CREATE" || first == u"--picture" || first == u"--sample") return arguments.size() == 3;
    if (first == u"--tasks") return arguments.size() == 2;
    return std::ranges::none_of(arguments, [](const QString& argument) { return argument.startsWith(u'-'); });
}

QString JobNamedBy(const QString& argument) try {
    const QFileInfo given(argument);
    const QString folder = given.isDir() ? QDir(argument).absolutePath() : given.absolutePath();
    JobFile(folder);
    return folder;
} catch (const platform::DataError& e) {
    platform::Prompts::The().Tell(
        QStringLiteral("Nie mogę otworzyć \"%1\".\n%2").arg(argument, QString::fromUtf8(e.what())),
        platform::Prompts::Icon::Error);
    return {};
}

}  // namespace fieldor
