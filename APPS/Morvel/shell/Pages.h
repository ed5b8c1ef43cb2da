#pragma once
#include <QScrollArea>
#include <functional>

class QListWidget;

namespace platform {
class FieldRows;
}

// The main window's pages beside the palette.
namespace morvel {

struct Configuration;

// The values of the configuration. A change holds at once.
class SettingsPage : public QScrollArea {
    Q_OBJECT
public:
    explicit SettingsPage(std::function<void()> onChange);
    void Fill();

private:
    template <class Value>
    void Change(Value Configuration::*field, const Value& value);
    void AddMapValues(platform::FieldRows& rows);

    const std::function<void()> fOnChange;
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
    QWidget *fDetach, *fView;
};

void StartSuiteProgram(const QString& name, const QStringList& arguments = {});  // "Pointra", "Fieldor"

}  // namespace morvel
