#include "APPS/Morvel/base/Configuration.h"

#include <QDir>
#include <QFileInfo>

#include "PLATFORM/text/IniFile.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

using C = Configuration;
template <class Value>
struct Key {
    const char* name;
    Value C::*field;
};

const QString kFiles = u"Files"_s, kDrawing = u"Drawing"_s;

const Key<QString> kPaths[] = {{"TemplateFile", &C::TemplateFile},
                               {"SeedFile", &C::SeedFile},
                               {"CellLibrary", &C::CellLibrary},
                               {"SymbolPath", &C::SymbolPath},
                               {"LinetypeFile", &C::LinetypeFile}};
const Key<double> kNumbers[] = {{"DrawingScale", &C::DrawingScale},
                                {"MapScale", &C::MapScale},
                                {"SymbolRescale", &C::SymbolRescale},
                                {"LinetypeScale", &C::LinetypeScale},
                                {"SearchRadius", &C::SearchRadius}};
const Key<bool> kSwitches[] = {{"UseLinetypeScale", &C::UseLinetypeScale},
                               {"GroupFills", &C::GroupFills},
                               {"AttributeMode", &C::AttributeMode},
                               {"BlockedWhileDrawing", &C::BlockedWhileDrawing},
                               {"Use3dPolyline", &C::Use3dPolyline},
                               {"UseSmartText", &C::UseSmartText},
                               {"GroupAsBlock", &C::GroupAsBlock},
                               {"TextDialogBox", &C::TextDialogBox},
                               {"SmartFills", &C::SmartFills},
                               {"Rot90", &C::Rot90},
                               {"NoBlockAttributes", &C::NoBlockAttributes},
                               {"ColorByLayer", &C::ColorByLayer},
                               {"EmbedLineStyles", &C::EmbedLineStyles},
                               {"MultipleFiles", &C::MultipleFiles},
                               {"AlwaysOnTop", &C::AlwaysOnTop},
                               {"LeaderActiveProperties", &C::LeaderActiveProperties}};

QString Resolved(const QString& folder, QString path) {
    return path.isEmpty() ? path : QDir::cleanPath(QDir(folder).absoluteFilePath(path.replace(u'\\', u'/')));
}

}  // namespace

QString Configuration::FramesFolder() const {
    const QString own = ResourceFolder + u"/Ramki"_s;
    return QFileInfo(own).isDir() ? own : QFileInfo(Path).path() + u"/Ramki"_s;
}

std::expected<Configuration, QString> Configuration::Read(const QString& path) {
    const platform::IniFile file(path);
    if (file.ReadString(kFiles, u"TemplateFile"_s).isEmpty())
        return std::unexpected(path + u": to nie jest plik konfiguracji"_s);

    C read{.Path = QFileInfo(path).absoluteFilePath()};
    read.ResourceFolder = Resolved(QFileInfo(read.Path).path(), file.ReadString(kFiles, u"ResourceFolder"_s, u"."_s));
    for (const auto& [name, field] : kPaths) read.*field = Resolved(read.ResourceFolder, file.ReadString(kFiles, name));
    read.LineStyleNames = file.ReadString(kFiles, u"LineStyleNames"_s);
    for (const auto& [name, field] : kNumbers) {
        read.*field = file.ReadFloat(kDrawing, name, read.*field);
        if (!(read.*field > 0)) return std::unexpected(u"%1: wartość %2 musi być dodatnia"_s.arg(path, name));
    }
    for (const auto& [name, field] : kSwitches) read.*field = file.ReadBool(kDrawing, name, read.*field);
    read.SymbolAngle = file.ReadFloat(kDrawing, u"SymbolAngle"_s, read.SymbolAngle);
    read.DefaultAttributes = file.ReadString(kDrawing, u"DefaultAttributes"_s);
    read.SchemaYear = file.ReadInteger(kDrawing, u"SchemaYear"_s, read.SchemaYear);
    if (read.SchemaYear != 2013 && read.SchemaYear != 2015 && read.SchemaYear != 2021)
        return std::unexpected(path + u": nieznana wersja schematu"_s);
    return read;
}

std::expected<void, QString> Configuration::Save() const {
    platform::IniFile file(Path);
    for (const auto& [name, field] : kNumbers) file.WriteFloat(kDrawing, name, this->*field);
    for (const auto& [name, field] : kSwitches) file.WriteBool(kDrawing, name, this->*field);
    file.WriteFloat(kDrawing, u"SymbolAngle"_s, SymbolAngle);
    file.WriteString(kDrawing, u"DefaultAttributes"_s, DefaultAttributes);
    file.WriteInteger(kDrawing, u"SchemaYear"_s, SchemaYear);
    return file.Save();
}

}  // namespace morvel
