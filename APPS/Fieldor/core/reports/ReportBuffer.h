#pragma once
#include <QByteArray>
#include <QDateTime>
#include <QString>
#include <expected>
#include <functional>
#include <vector>

namespace fieldor {

// A report's name in the buffer: plain letters of its title, and when it was filed. At most 100 characters.
QString BufferEntryName(const QString& title, const QDateTime& filed);

// The file that collects finished reports. It is replaced whole or not at all, and never by a reader that could not
// read all of it: a damaged buffer stays as it is, and every call says so.
class ReportBuffer {
public:
    struct Entry {
        QString name;
        QByteArray report;
        bool operator==(const Entry&) const = default;
    };
    template <class T>
    using Result = std::expected<T, QString>;  // the error is a word for the user

    // `file` is asked anew each time: the buffer may follow the open job.
    explicit ReportBuffer(std::function<QString()> file) : fFile(std::move(file)) {}

    bool Exists() const;
    Result<std::vector<Entry>> Read() const;

    // The reports before the damage, if there is any.
    struct Readable {
        std::vector<Entry> entries;
        QString damage;
    };
    Readable ReadWhatIsWhole() const;

    // Adds a report behind the others. Once in a run, when there are reports already, `discardOld` is asked whether
    // they go; they then become a backup with the extension BAK.
    Result<void> File(const Entry& entry, const std::function<bool()>& discardOld);
    void ForgetRun() { fFirstTime = true; }  // another job was opened

    // While it lives, reports wait to be filed together, so that the file is written once. Without File() none is.
    class Batch {
    public:
        Batch();
        ~Batch();
        Batch(const Batch&) = delete;
        static bool IsRunning();
        Result<int> File();  // how many
        void Clear() { fEntries.clear(); }

    private:
        friend class ReportBuffer;
        ReportBuffer* fBuffer = nullptr;
        std::vector<Entry> fEntries;
        bool fDiscardsOld = false;
    };

    // Keeps these reports of the first `listed` ones, in this order. Those that were filed since they were listed stay.
    Result<void> Arrange(const std::vector<int>& order, int listed);
    Result<void> Delete();

private:
    Result<void> Append(const std::vector<Entry>& added, bool discardOld);
    Result<void> Write(const std::vector<Entry>& entries) const;

    std::function<QString()> fFile;
    bool fFirstTime = true;
};

}  // namespace fieldor
