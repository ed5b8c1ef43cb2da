#include "APPS/Fieldor/sample/SampleJob.h"

#include <QDir>
#include <QFile>
#include <QScopedValueRollback>
#include <stdexcept>

#include "APPS/Fieldor/core/data/Job.h"
#include "APPS/Fieldor/core/data/JobFolders.h"
#include "APPS/Fieldor/core/services/Mesg.h"
#include "APPS/Fieldor/core/session/Session.h"
#include "APPS/Fieldor/core/tasks/RowContents.h"
#include "APPS/Fieldor/core/tasks/windows/StoredTask.h"
#include "PLATFORM/system/Prompts.h"

namespace fieldor {
namespace {

// The surveyor of the sample job has every misclosure spread.
class Surveyor : public platform::Prompts {
public:
    Surveyor() { Use(this); }
    ~Surveyor() override { Use(&fUser); }

private:
    void OnTell(const QString& text, Icon icon) override { fUser.Tell(text, icon); }
    Answer OnAsk(const QString&, Buttons, Icon) override { return Answer::Yes; }
    std::optional<QString> OnInput(const QString&, const QString&, const QString&) override { return {}; }
    std::optional<QStringList> OnFile(FileMode, FileQuestion&) override { return {}; }
    Prompts& fUser = The();
};

class Maker {
public:
    explicit Maker(const QString& folder) {
        fSession.OpenJob(folder);
        fSession.Setup() = {};  // the user's own may have another angle unit
    }
    void Read(QFile& text);
    void Compute();

private:
    void Obey(const QString& line);
    std::int64_t Insert(const QString& table, RowContents row, const QStringList& values);

    Session fSession;
    std::vector<std::pair<QString, std::int64_t>> fTasks;  // codes and keys
};

void Maker::Read(QFile& text) {
    {
        platform::Command command(fSession.Database(), platform::Command::Whole);
        for (int line = 1; !text.atEnd(); ++line) try {
                Obey(QString::fromUtf8(text.readLine()).trimmed());
            } catch (const std::exception& e) {
                throw std::runtime_error("line " + std::to_string(line) + ": " + e.what());
            }
        command.Commit();
    }
    if (const auto saved = fSession.SaveOptions(); !saved) throw std::runtime_error(saved.error().toStdString());
    fSession.OpenJob(fSession.Job().Folder());  // its options are rounded now
}

void Maker::Obey(const QString& line) {
    const QString what = line.section(u' ', 0, 0), rest = line.section(u' ', 1);
    const QStringList items = rest.split(u' ', Qt::SkipEmptyParts);
    if (line.isEmpty() || line.startsWith(u'#')) return;
    if (what == u"opis")
        static_cast<void>(DescribeJob(fSession.Job().Folder(), rest));
    else if (what == u"uklad")
        fSession.Setup().nr_strefy = rest.toInt();
    else if (what == u"punkt" && items.size() == 6)
        fSession.Points().SavePkt(
            {items[0], items[1].toDouble(), items[2].toDouble(), items[3].toDouble(), items[4], items[5].toInt()});
    else if (what == u"zadanie" && !items.isEmpty())
        fTasks.emplace_back(items[0], Insert("MASTER", {{"Type", items[0]}}, items.mid(1)));
    else if (what == u"wiersz" && !fTasks.empty())
        Insert("DETAIL", {{"Master", fTasks.back().second}}, items);
    else if (what == u"dzialka" && !fTasks.empty())
        Insert("AREA", {{"Master", fTasks.back().second}}, items);
    else
        throw std::runtime_error("not understood");
}

std::int64_t Maker::Insert(const QString& table, RowContents row, const QStringList& values) {
    for (const QString& value : values) row[value.section(u'=', 0, 0)] = value.section(u'=', 1);
    return AddRow(fSession.Database(), table, row);
}

// As the task manager recalculates. It leaves the network to the user.
void Maker::Compute() {
    const MessageMode silent(fSession.Mesg(), TMsgType::mtBrak);
    const Surveyor surveyor;
    for (const auto& [code, id] : fTasks)
        if (!code.startsWith(u'+') && !RunStoredTask(fSession, code, id, QStringLiteral("SBCalc")))
            throw std::runtime_error("can't compute a task " + code.toStdString());
}

}  // namespace

std::expected<void, QString> MakeSampleJob(const QString& textFile, const QString& folder) {
    QFile text(textFile);
    if (!text.open(QIODevice::ReadOnly)) return std::unexpected(QStringLiteral("can't read ") + textFile);
    const auto made = CreateJob(QFileInfo(folder).path(), QDir(folder).dirName());
    if (!made) return std::unexpected(made.error());
    try {
        Maker maker(*made);
        maker.Read(text);
        maker.Compute();
        return {};
    } catch (const std::exception& e) {
        QDir(*made).removeRecursively();
        return std::unexpected(QString::fromUtf8(e.what()));
    }
}

}  // namespace fieldor
