#pragma once
#include <QAbstractTableModel>
#include <QTimer>
#include <vector>

#include "PLATFORM/data/Database.h"

namespace fieldor {

// The numbers of all points in their order. However many there are, those around one number stand there at once; the
// others follow while the user looks at them.
class PointList : public QAbstractTableModel {
    Q_OBJECT
public:
    explicit PointList(platform::Database& db, QObject* parent = nullptr);

    int Begin(const QString& nr);  // the row of this number, or of the next one
    QString NrAt(int row) const;

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(fRows.size()); }
    int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : 1; }
    QVariant data(const QModelIndex& index, int role) const override;

signals:
    void Completed(int rowsBefore);  // that many now stand above the first ones

private:
    using Rows = std::vector<std::int64_t>;
    void ReadOn();
    void Complete();

    platform::Database& fDb;
    Rows fRows, fAll;
    QString fLastNr;  // of fAll
    QTimer fReading;
};

}  // namespace fieldor
