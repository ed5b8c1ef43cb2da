#include "APPS/Morvel/base/testing/TestMorvel.h"

#include <QDir>

#include "APPS/Morvel/base/CommandTable.h"
#include "PLATFORM/data/Guard.h"
#include "PLATFORM/system/Folders.h"

using namespace Qt::StringLiterals;

namespace morvel {

QString ShippedFolder() { return QDir::cleanPath(QStringLiteral(SHIPPED)); }
QString ShippedConfiguration() { return ShippedFolder() + u"/Mapa zasadnicza 500 '2021.cfg"_s; }

void UseShippedProjections(const QString& programFolder) {
    platform::SetProgramFolder(programFolder);
    QFile::copy(ShippedFolder() + u"/../../../COMMON/Misc/projections/program/Projections.csv"_s,
                programFolder + u"/Projections.csv"_s);
}

TestMorvel::TestMorvel(const cad::standin::Road& road) : host(road) {
    if (const auto loaded = workspace.LoadConfiguration(ShippedConfiguration()); !loaded)
        throw std::runtime_error(loaded.error().toStdString());
}

bool TestMorvel::Run(const QString& command) { return platform::Guard(Commands::Named(command).Run); }

cad::TCadObjTemplate TestMorvel::Template(const QString& description) const {
    for (const cad::TCadObjTemplate& t : workspace.Templates())
        if (t.Description == description) return t;
    throw std::out_of_range("no template " + description.toStdString());
}

}  // namespace morvel
