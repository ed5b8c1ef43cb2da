#include "PLATFORM/system/Registry.h"

#include <QDir>

#include "PLATFORM/system/Folders.h"
#include "PLATFORM/text/IniFile.h"

using namespace Qt::StringLiterals;

namespace platform {
namespace {

IniFile FileOf(Registry::Root root) {
    static const QString names[] = {u"current-user"_s, u"local-machine"_s, u"classes"_s};
    const auto place = root == Registry::Root::CurrentUser ? SpecialFolder::LocalUserData : SpecialFolder::CommonData;
    return IniFile(PathOf(place) + u"/Halvane/registry/"_s + names[int(root)] + u".ini"_s);
}

QString Section(QString key) {
    while (key.startsWith(u'\\')) key.remove(0, 1);
    while (key.endsWith(u'\\')) key.chop(1);
    return key;
}

}  // namespace

bool Registry::HasKey(Root root, const QString& key) {
    const QString wanted = Section(key);
    for (const QString& section : FileOf(root).Sections())
        if ((section + u'\\').startsWith(wanted + u'\\', Qt::CaseInsensitive)) return true;
    return false;
}

std::optional<QString> Registry::Read(Root root, const QString& key, const QString& value) {
    const IniFile file = FileOf(root);
    if (!file.HasKey(Section(key), value)) return std::nullopt;
    return file.ReadString(Section(key), value);
}

void Registry::Write(Root root, const QString& key, const QString& value, const QString& text) {
    IniFile file = FileOf(root);
    file.WriteString(Section(key), value, text);
    QDir().mkpath(QFileInfo(file.Path()).path());
    static_cast<void>(file.Save());
}

}  // namespace platform
