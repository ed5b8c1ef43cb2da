#pragma once
#include <QWidget>
#include <functional>

class QListWidget;

// The main window's pages beside the palette.
namespace morvel {

// The values of the configuration. A change holds at once.
class SettingsPage : public QWidget {
    Q_OBJECT
public:
    explicit SettingsPage(std::function<void()> onChange);
    void Fill();

private:
    std::vector<std::function<void()>> fShowValues;
};

// The point files that are attached.
class TablesPage : public QWidget {
    Q_OBJECT
public:
    TablesPage();
    void Attach(const QString& path);
    void Fill();

private:
    void ChooseFiles();

    QListWidget* fFiles;
};

void StartSuiteProgram(const QString& name, const QStringList& arguments = {});  // "Pointra", "Fieldor"

}  // namespace morvel
