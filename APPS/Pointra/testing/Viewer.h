#pragma once
#include "APPS/Pointra/window/MainWindow.h"
#include "PLATFORM/ui/testing/Driver.h"

namespace pointra {

// The main window of a new user. It has the commands of the modules that the test program links.
class Viewer : public testing::Test {
public:
    static void UseShippedFiles();  // those beside the built program

protected:
    Viewer();
    ~Viewer() override;

    TPnMain& Main() { return *fMain; }
    void Restart(const QStringList& arguments = {});  // without closing, so that nothing is stored

    // Rows are written "Nr;X;Y;H;Kod", as their cells are; empty ones at the end may be left out.
    void SetRows(const QStringList& rows);
    QStringList Rows() const;
    void Select(const RowNumbers& rows);  // and no others
    RowNumbers Selected() const { return fMain->Rows(Scope::Selected); }
    void Give(const QString& item);    // a menu command by its name
    void SaveAs(const QString& name);  // a text file in `dir`, also in the place of another one

    QString Write(const QString& name, const QByteArray& bytes) const;  // a file in `dir`; gives its path
    QByteArray Read(const QString& name) const;

    const QTemporaryDir dir;
    platform::Driver driver;

private:
    std::unique_ptr<TPnMain> fMain;
};

}  // namespace pointra
