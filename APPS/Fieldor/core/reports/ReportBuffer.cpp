#include "APPS/Fieldor/core/reports/ReportBuffer.h"

#include <QFile>
#include <QFileInfo>
#include <QLocale>
#include <QLockFile>
#include <QtEndian>

#include "PLATFORM/system/Files.h"
#include "PLATFORM/text/TextFile.h"

namespace fieldor {
namespace {

constexpr quint32 kOneByteName = 0xE4E3E2E1, kTwoByteName = 0xE4E3E2E2;
constexpr quint32 kLongestName = 100;

ReportBuffer::Batch* batch = nullptr;

QString DamagedFile(const QString& path) { return QStringLiteral("Zły format pliku: ") + path; }

QChar PlainLetter(QChar c) {
    static const QString polish = QStringLiteral("ĄĆĘŁŃÓŚŹŻąćęłńóśźż',"),
                         plain = QStringLiteral("ACELNOSZZacelnoszz__");
    if (const qsizetype i = polish.indexOf(c); i >= 0) return plain[i];
    const bool stays = c.unicode() < 0x80 && (c.isLetterOrNumber() || c == u'$' || c == u'-' || c == u'_');
    return stays ? c : u' ';
}

// Walks over the bytes of a buffer; once something is missing, all that follows is.
class Bytes {
public:
    explicit Bytes(const QByteArray& bytes) : fBytes(bytes) {}
    qsizetype Left() const { return fBytes.size() - fAt; }
    bool IsWhole() const { return fWhole; }

    QByteArray Take(quint64 count) {
        fWhole = fWhole && count <= quint64(Left());
        if (!fWhole) return {};
        fAt += qsizetype(count);
        return fBytes.mid(fAt - qsizetype(count), qsizetype(count));
    }
    quint32 Number() {
        const QByteArray number = Take(4);
        return fWhole ? qFromLittleEndian<quint32>(number.constData()) : 0;
    }

private:
    const QByteArray& fBytes;
    qsizetype fAt = 0;
    bool fWhole = true;
};

QString NameFrom(const QByteArray& bytes, bool twoBytes) {
    if (!twoBytes) return QString::fromLatin1(bytes);
    QString name(bytes.size() / 2, u' ');
    for (qsizetype i = 0; i < name.size(); ++i) name[i] = QChar(qFromLittleEndian<quint16>(bytes.constData() + 2 * i));
    return name;
}

QByteArray Number(quint32 value) {
    QByteArray bytes(4, 0);
    qToLittleEndian(value, bytes.data());
    return bytes;
}

}  // namespace

QString BufferEntryName(const QString& title, const QDateTime& filed) {
    const QString when =
        QLocale::system().toString(filed.date(), QLocale::ShortFormat) + filed.toString(QStringLiteral(" HH:mm:ss"));
    const QString ending = QStringLiteral(" [") + when + u']';
    QString name = title.left(kLongestName - ending.size());
    for (QChar& c : name) c = PlainLetter(c);
    return name + ending;
}

bool ReportBuffer::Exists() const { return QFileInfo(fFile()).size() > 0; }

ReportBuffer::Result<std::vector<ReportBuffer::Entry>> ReportBuffer::Read() const {
    Readable readable = ReadWhatIsWhole();
    if (!readable.damage.isEmpty()) return std::unexpected(readable.damage);
    return std::move(readable.entries);
}

ReportBuffer::Readable ReportBuffer::ReadWhatIsWhole() const {
    QFile file(fFile());
    if (!file.exists()) return {};
    if (!file.open(QIODevice::ReadOnly)) return {{}, file.errorString()};
    const QByteArray all = file.readAll();
    Readable readable;
    for (Bytes bytes(all); bytes.Left() > 0 && readable.damage.isEmpty();) {
        const quint32 mark = bytes.Number(), length = bytes.Number();
        const bool known = (mark == kOneByteName || mark == kTwoByteName) && length <= kLongestName;
        const bool twoBytes = mark == kTwoByteName;
        const QString name = NameFrom(bytes.Take(twoBytes ? length * 2 : length), twoBytes);
        const QByteArray report = bytes.Take(bytes.Number());
        if (known && bytes.IsWhole())
            readable.entries.push_back({name, report});
        else
            readable.damage = DamagedFile(file.fileName());
    }
    return readable;
}

ReportBuffer::Result<void> ReportBuffer::Write(const std::vector<Entry>& entries) const {
    QByteArray bytes;
    for (const Entry& entry : entries) {
        const QByteArray name = entry.name.left(kLongestName).toLatin1();
        bytes += Number(kOneByteName) + Number(quint32(name.size())) + name;
        bytes += Number(quint32(entry.report.size())) + entry.report;
    }
    return platform::WriteFile(fFile(), bytes);
}

ReportBuffer::Result<void> ReportBuffer::File(const Entry& entry, const std::function<bool()>& discardOld) {
    const auto discards = [&] { return fFirstTime && Exists() && discardOld(); };
    if (!batch) return Append({entry}, discards());
    if (!batch->fBuffer) batch->fDiscardsOld = discards();
    batch->fBuffer = this;
    batch->fEntries.push_back(entry);
    return {};
}

ReportBuffer::Batch::Batch() { batch = this; }
ReportBuffer::Batch::~Batch() { batch = nullptr; }

bool ReportBuffer::Batch::IsRunning() { return batch; }

ReportBuffer::Result<int> ReportBuffer::Batch::File() {
    if (!fBuffer) return 0;
    if (const auto filed = fBuffer->Append(fEntries, fDiscardsOld); !filed) return std::unexpected(filed.error());
    return int(fEntries.size());
}

ReportBuffer::Result<void> ReportBuffer::Append(const std::vector<Entry>& added, bool discardOld) {
    if (discardOld) {
        const QFileInfo file(fFile());
        const QString backup = file.path() + u'/' + file.completeBaseName() + QStringLiteral(".BAK");
        if (!platform::ReplaceFile(file.filePath(), backup))
            return std::unexpected(QStringLiteral("Nie można usunąć pliku ") + file.filePath());
    }
    QLockFile lock(fFile() + QStringLiteral(".lock"));  // another window of the program may file at this moment
    lock.lock();
    auto entries = Read();
    if (!entries) return std::unexpected(entries.error());
    entries->insert(entries->end(), added.begin(), added.end());
    auto written = Write(*entries);
    if (written) fFirstTime = false;
    return written;
}

ReportBuffer::Result<void> ReportBuffer::Arrange(const std::vector<int>& order, int listed) {
    QLockFile lock(fFile() + QStringLiteral(".lock"));
    lock.lock();
    const auto entries = Read();
    if (!entries) return std::unexpected(entries.error());
    if (int(entries->size()) < listed)
        return std::unexpected(QStringLiteral("Bufor raportów zmienił się w międzyczasie"));
    std::vector<Entry> kept;
    for (const int index : order) kept.push_back(entries->at(index));
    kept.insert(kept.end(), entries->begin() + listed, entries->end());
    return Write(kept);
}

ReportBuffer::Result<void> ReportBuffer::Delete() {
    QFile file(fFile());
    if (file.exists() && !file.remove()) return std::unexpected(file.errorString());
    return {};
}

}  // namespace fieldor
