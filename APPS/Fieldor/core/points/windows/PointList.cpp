#include "APPS/Fieldor/core/points/windows/PointList.h"

#include <algorithm>

#include "APPS/Fieldor/core/points/PointNumbers.h"

namespace fieldor {

namespace {
constexpr int kAround = 500, kSlice = 10'000;
}

PointList::PointList(platform::Database& db, QObject* parent) : QAbstractTableModel(parent), fDb(db) {
    connect(&fReading, &QTimer::timeout, this, &PointList::ReadOn);
}

int PointList::Begin(const QString& nr) {
    const auto read = [&](const QByteArray& sql) {
        platform::Statement& rows = fDb.Sql(sql);
        rows.Bind(1, PktNrNum(nr)).Bind(2, QStringView(nr)).Bind(3, std::int64_t(kAround));
        Rows found;
        while (rows.Step()) found.push_back(rows.Integer(0));
        return found;
    };
    beginResetModel();
    fRows = read("select rowid from POINTS where (NrNum, Nr) < (?1, ?2) order by NrNum desc, Nr desc limit ?3");
    std::reverse(fRows.begin(), fRows.end());
    const int before = int(fRows.size());
    const Rows after = read("select rowid from POINTS where (NrNum, Nr) >= (?1, ?2) order by NrNum, Nr limit ?3");
    fRows.insert(fRows.end(), after.begin(), after.end());
    endResetModel();

    fAll.clear();
    fLastNr.clear();
    if (before == kAround || after.size() == kAround) fReading.start(0);
    return std::min(before, int(fRows.size()) - 1);
}

// In slices, so that the list answers meanwhile and other programs can store.
void PointList::ReadOn() {
    platform::Statement& rows =
        fDb.Sql("select rowid, Nr from POINTS where (NrNum, Nr) > (?1, ?2) order by NrNum, Nr limit ?3");
    rows.Bind(1, fAll.empty() ? -1 : PktNrNum(fLastNr)).Bind(2, QStringView(fLastNr)).Bind(3, std::int64_t(kSlice));
    const size_t known = fAll.size();
    while (rows.Step()) {
        fAll.push_back(rows.Integer(0));
        if (fAll.size() == known + kSlice) fLastNr = rows.Text(1);
    }
    if (fAll.size() < known + kSlice) Complete();
}

void PointList::Complete() {
    fReading.stop();
    const auto first = std::search(fAll.begin(), fAll.end(), fRows.begin(), fRows.end());
    if (first == fAll.end()) return;  // another program changes the points: what stands there is right for now
    const int before = int(first - fAll.begin()), after = int(fAll.size() - fRows.size()) - before;
    if (before > 0) {
        beginInsertRows({}, 0, before - 1);
        fRows.insert(fRows.begin(), fAll.begin(), first);
        endInsertRows();
    }
    if (after > 0) {
        beginInsertRows({}, int(fRows.size()), int(fAll.size()) - 1);
        fRows = std::move(fAll);
        endInsertRows();
    }
    emit Completed(before);
}

QString PointList::NrAt(int row) const {
    if (row < 0 || row >= int(fRows.size())) return {};
    platform::Statement& point = fDb.Sql("select Nr from POINTS where rowid = ?1");
    point.Bind(1, fRows[row]);
    const QString nr = point.Step() ? point.Text(0) : QString();
    point.Reset();
    return nr;
}

QVariant PointList::data(const QModelIndex& index, int role) const {
    return role == Qt::DisplayRole ? NrAt(index.row()) : QVariant();
}

}  // namespace fieldor
