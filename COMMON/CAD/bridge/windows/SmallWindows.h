#pragma once
#include <QLabel>
#include <QListWidget>
#include <QProgressBar>
#include <QPushButton>

#include "COMMON/CAD/bridge/Detection.h"
#include "PLATFORM/ui/Form.h"

namespace cad {

// A window of the bridge. It stays on top, since the host's window is mostly in front of the program's.
class BridgeForm : public platform::Form {
    Q_OBJECT
protected:
    enum class Frame { Bare, Closable };
    BridgeForm(const QString& name, const QString& caption, Frame frame);

    template <class W>
    static W* Named(const QString& name, W* control) {
        control->setObjectName(name);
        return control;
    }
    static QLabel* NewText(const QString& name, const QString& text);  // plain, and wrapped
    QPushButton* NewButton(const QString& name, const QString& caption, platform::ModalResult result);
    void AddButtonRow(std::initializer_list<QWidget*> buttons);  // nullptr: the free space
    void Translate();

    // Modal, with `tick` run again and again by the program's clock until it gives false or the user closes the window.
    // True when it was the tick.
    bool ShowTicking(int milliseconds, const std::function<bool()>& tick);

    QVBoxLayout* const fColumn = new QVBoxLayout(this);
};

// A wait for the host that has grown long.
class TWaitFrm : public BridgeForm {
    Q_OBJECT
public:
    explicit TWaitFrm(const QString& info);
    void ShowTimeIsUp(const QString& timeoutText);
    int Await(const std::function<int()>& arrived);  // 0 when the user breaks off

private:
    QLabel* const fInfo = NewText("Info", "Operacja w toku...");
};

// No host runs. Its result is Ok when the user wants the settings.
class TTandemrunerrFrm : public BridgeForm {
    Q_OBJECT
public:
    TTandemrunerrFrm();
};

class TTandemdetectFrm : public BridgeForm {
    Q_OBJECT
public:
    TTandemdetectFrm();
    void Run(Detection& detection);  // or, at the user's wish, the choice by hand
    void SetPaused(bool paused);

private:
    QLabel* const fLabel = NewText("Label1", {});
    QProgressBar* const fProgress = Named("glProgress1", new QProgressBar);
};

class TTandemselectFrm : public BridgeForm {
    Q_OBJECT
public:
    TTandemselectFrm();

private:
    void Choose() const;

    const std::vector<TCadPlatformCode> fPlatforms = OfferedPlatforms();
    QListWidget* const fList = Named("ListBox1", new QListWidget);
};

}  // namespace cad
