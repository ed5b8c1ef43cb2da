#pragma once
#include <QAbstractListModel>

#include "APPS/Fieldor/core/pointlist/PointChoice.h"
#include "PLATFORM/ui/Form.h"

class QListView;
class QPushButton;

namespace fieldor {

class Session;

// One of the two lists, as its view shows it.
class PointEntries : public QAbstractListModel {
    Q_OBJECT
public:
    PointEntries(PointChoice::Points& points, QObject* parent) : QAbstractListModel(parent), fPoints(points) {}

    void Update(const std::function<void()>& change);  // shown once, however much changes

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(fPoints.size()); }
    QVariant data(const QModelIndex& index, int role) const override;
    Qt::ItemFlags flags(const QModelIndex& index) const override;
    Qt::DropActions supportedDropActions() const override { return Qt::MoveAction; }
    bool moveRows(const QModelIndex&, int row, int count, const QModelIndex&, int to) override;

private:
    PointChoice::Points& fPoints;
};

// "Wybór punktów": the points for an operation, in the order in which it takes them. The program has one; it proposes
// what was chosen last.
//
//     for (const Punkt& point : session.The<TDlgListPkt>().Choose()) ...
class TDlgListPkt : public platform::Form {
    Q_OBJECT
public:
    explicit TDlgListPkt(Session& session);

    // Points of the job. None: the user cancelled, or chose nothing.
    std::vector<Punkt> Choose();
    // Of these, such as those of a file.
    std::vector<Punkt> ChooseFrom(std::vector<Punkt> points);

    // What is proposed, set before the dialog is shown.
    void ClearSelection();
    void MakeSelected(const QStringList& numbers);  // after those that are chosen already
    void WybierzListePkt(const QString& ranges);    // "1 10,15"

    // The chosen numbers one after the other; false: there is no (further) one, and `nr` stays.
    bool GetFirst(QString& nr);
    bool GetNext(QString& nr);

private:
    struct Side {
        PointChoice::Points& points;
        PointEntries entries;
        QListView* list = nullptr;
        std::vector<QWidget*> commands = {};  // that need points here
        explicit Side(PointChoice::Points& p) : points(p), entries(p, nullptr) {}
    };
    void MakeList(QBoxLayout& to, Side& side, const char* name, const QString& title);
    void MakeButtons(QBoxLayout& to);
    void MakeMenu();

    void Load();
    void Change(const std::function<void()>& change);
    void ShowButtons();
    void MoveMarked(Side& from, Side& to);
    void MoveAll(Side& from, Side& to);
    void Select(const PointChoice::Test& moves);
    void SelectRanges();
    void SelectPattern();
    void SelectCode();
    void SelectType();
    void Screen();
    void ScreenHeights();
    void SaveChoice();
    void ReadChoice();

    Session& fSession;
    PointChoice fChoice;
    Side fSource{fChoice.source}, fChosen{fChoice.chosen};
    bool NieZBazy = false;  // the caller supplied the points
    size_t cntr = 0;
    QPushButton* fScreening;
    QString fRanges, fPattern, fCode, fType = QStringLiteral("0");
};

// Lets the user choose points, beginning with those chosen before, and deletes them from the job.
void DeletePointList(Session& session);

}  // namespace fieldor
