#pragma once
#include <QMap>

#include "PLATFORM/ui/Form.h"
#include "PLATFORM/ui/TwoLists.h"

class QTableWidget;

namespace fieldor {

class Session;

// "Wybór kolejności danych w pliku": which field each column of a text file holds. The last order is proposed again.
class TImportDlg : public platform::Form {
    Q_OBJECT
public:
    explicit TImportDlg(Session&);

    // Some of `fields` in their order in the file; "*" is a column to be passed over. Nothing: cancelled.
    std::optional<QStringList> Ask(const QStringList& fields);
    QStringList LeftFields() const;  // those that were not chosen

private:
    void UseOrder(const QStringList& fields);

    platform::TwoLists* fLists;
};

// "Pola pozostałe do wypełnienia": values for the fields that the file lacks.
class TImportDlg2 : public platform::Form {
    Q_OBJECT
public:
    explicit TImportDlg2(Session&);
    std::optional<QMap<QString, QString>> Ask(const QStringList& fields);  // nothing: cancelled

private:
    QTableWidget* Editor;
};

}  // namespace fieldor
