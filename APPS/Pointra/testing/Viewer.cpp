#include "APPS/Pointra/testing/Viewer.h"

#include <QFileDialog>
#include <QLineEdit>

#include "COMMON/Misc/settings/AppIni.h"
#include "PLATFORM/system/Folders.h"
#include "PLATFORM/text/TextFile.h"

namespace pointra {

void Viewer::UseShippedFiles() { platform::SetProgramFolder(POINTRA_PROGRAM_FOLDER); }

Viewer::Viewer() {
    UseShippedFiles();
    QFile::remove(misc::GetAppIniFileName());
    misc::ImportTxtSetup() = {};
    Restart();
}

Viewer::~Viewer() { QFile::remove(misc::GetAppIniFileName()); }

void Viewer::Restart(const QStringList& arguments) {
    fMain = std::make_unique<TPnMain>(arguments);
    fMain->FormShow();
    QApplication::setActiveWindow(fMain.get());
    driver.Use(*fMain);
}

void Viewer::SetRows(const QStringList& rows) {
    std::vector<GridRow> made;
    for (const QString& row : rows) {
        made.emplace_back();
        int column = kColNr;
        for (const QString& cell : row.split(u';')) made.back().SetText(column++, cell);
    }
    fMain->StringGrid1.SetRowsFrom(1, std::move(made));
}

QStringList Viewer::Rows() const {
    QStringList rows;
    for (const int row : fMain->Rows(Scope::All)) {
        QStringList cells;
        for (int column = kColNr; column <= kColCode; ++column) cells << fMain->StringGrid1.Cell(column, row);
        while (!cells.isEmpty() && cells.last().isEmpty()) cells.removeLast();
        rows << cells.join(u';');
    }
    return rows;
}

void Viewer::Select(const RowNumbers& rows) {
    fMain->StringGrid1.DeselectAllRows();
    for (const int row : rows) fMain->StringGrid1.SelectRow(row);
}

void Viewer::Give(const QString& item) {
    QAction& action = fMain->Item(item);
    EXPECT_TRUE(action.isEnabled()) << item.toStdString();
    action.trigger();
}

void Viewer::SaveAs(const QString& name) {
    driver.OnDialog("TButtonEditSaveDialog", [this, name](platform::Driver& d) {
        static_cast<QFileDialog&>(d.Window()).setOption(QFileDialog::DontConfirmOverwrite);
        d.Find<QLineEdit>("fileNameEdit").setText(dir.filePath(name));
        static_cast<QDialog&>(d.Window()).accept();
    });
    Give("MenuItemExportTxt");
}

QString Viewer::Write(const QString& name, const QByteArray& bytes) const {
    EXPECT_TRUE(platform::WriteFile(dir.filePath(name), bytes));
    return dir.filePath(name);
}

QByteArray Viewer::Read(const QString& name) const {
    QFile file(dir.filePath(name));
    return file.open(QIODevice::ReadOnly) ? file.readAll() : "no file";
}

}  // namespace pointra
