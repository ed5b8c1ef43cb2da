#pragma once
#include "PLATFORM/ui/Form.h"

class QCheckBox;
class QLineEdit;
class QPlainTextEdit;
class QPushButton;

namespace morvel {

// Checks XML files against their schemas and shows the report.
class TXmlValidFrmMain : public platform::Form {
    Q_OBJECT
public:
    explicit TXmlValidFrmMain(QWidget* parent = nullptr);
    static TXmlValidFrmMain& Shown();  // the program's one

    void XmlOpen(const QString& path);

    const QString SchemasPath;

protected:
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dropEvent(QDropEvent* event) override;

private:
    void CreateMenus();
    QWidget* CreateSearchBar();
    QString SchemaFolderFor(const QString& path) const;
    void Open();
    void Save();
    void FindNext();

    QString FRecentPath;
    QPlainTextEdit* fReport;
    QPushButton* fSave;
    QAction* fSaveItem = nullptr;
    QLineEdit* fSought;
    QCheckBox* fMatchCase;
};

}  // namespace morvel
