#include "PLATFORM/system/TemporaryFiles.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QRandomGenerator>
#include <QTemporaryDir>

using namespace Qt::StringLiterals;

namespace platform {
namespace {

constexpr auto kOnlyOwner = QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner;
constexpr auto kOthers =
    QFile::ReadGroup | QFile::WriteGroup | QFile::ExeGroup | QFile::ReadOther | QFile::WriteOther | QFile::ExeOther;

// The temporary folder of the system belongs to everybody: somebody else may have taken the name first.
bool IsPrivate(const QString& folder) {
    const QFileInfo info(folder);
    if (!info.isDir() || info.isSymLink()) return false;
#ifdef Q_OS_WIN
    return true;
#else
    return info.ownerId() == QFileInfo(u"/proc/self"_s).ownerId() && !(info.permissions() & kOthers);
#endif
}

QString MakeFolder() {
    const QString usual = QDir::tempPath() + u"/halvane-"_s + qEnvironmentVariable("USER", u"user"_s);
    QDir().mkdir(usual, kOnlyOwner);
    if (IsPrivate(usual)) return usual;
    QTemporaryDir another(QDir::tempPath() + u"/halvane-XXXXXX"_s);
    another.setAutoRemove(false);
    return another.path();
}

}  // namespace

QString TemporaryFolder() {
    static QString folder;
    if (!IsPrivate(folder)) folder = MakeFolder();
    return folder;
}

QString NewTemporaryFile(const QString& prefix, const QString& extension) {
    const QString start = TemporaryFolder() + u'/' + prefix;
    for (int trial = 0; trial < 100; ++trial) {
        QFile file(start + QString::number(QRandomGenerator::global()->generate64(), 36) + extension);
        if (file.open(QIODevice::NewOnly | QIODevice::WriteOnly)) return file.fileName();
    }
    return {};
}

}  // namespace platform
