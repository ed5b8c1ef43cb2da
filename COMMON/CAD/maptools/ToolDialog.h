#pragma once
#include <QBoxLayout>
#include <QPointer>
#include <QPushButton>

#include "PLATFORM/ui/Form.h"

namespace cad {

// A small window that sets a tool up: a column of controls, translated when it is shown, above the host's window.
class ToolDialog : public platform::Form {
    Q_OBJECT
public:
    // The one window of a class that keeps its settings for the rest of the run.
    template <class W>
    static W& Kept() {
        static QPointer<W> window;
        if (!window) {
            window = new W;
            window->DeleteWithApplication();
        }
        return *window;
    }

    void SetStayOnTop(bool on);

protected:
    ToolDialog(const QString& name, const QString& caption);

    template <class W, class... Arguments>
    static W* New(const char* name, Arguments&&... arguments) {
        W* control = new W(std::forward<Arguments>(arguments)...);
        control->setObjectName(name);
        return control;
    }
    void AddRow(std::initializer_list<QWidget*> controls, QBoxLayout* to = nullptr);  // nullptr among them: free space
    // The last row. The first button gives Ok, the second Cancel.
    void AddStartAndCancel(const char* name = "ButtonStart", const QString& caption = QStringLiteral("Start"));

    QVBoxLayout* const fColumn = new QVBoxLayout(this);

private:
    void DeleteWithApplication();
};

}  // namespace cad
