#pragma once
#include <QDeadlineTimer>
#include <QLabel>
#include <QLineEdit>
#include <QMainWindow>

#include "APPS/StandIn/window/DrawingView.h"

namespace cad::standin {

// The stand-in's window: the drawing, the prompt and the command line.
class HostWindow : public QMainWindow {
    Q_OBJECT
public:
    explicit HostWindow(StandIn& host);
    ~HostWindow() override;

    void SavePicture(const QString& file);  // of the whole window; throws HostError
    void ZoomAll();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    void AddMenus();
    void Act(const Input& input);
    void Enter();
    void Escape();
    void FollowHost();
    void ShowTexts();

    void Open();
    bool Save(bool asksName);
    bool MayDiscard();

    StandIn& fHost;
    DrawingView* fView;
    QLabel *fPrompt = new QLabel, *fPosition = new QLabel;
    QLineEdit* fCommand = new QLineEdit;
    quint64 fSeenActivity = 0;
    QDeadlineTimer fNextLook{0};
    bool fIsNewDrawing = true;
};

// What other programs find under the class "StandIn.Window", beside the host itself:
//
//     Automation::The().Running("StandIn.Window")("SavePicture", file);  // also ("ZoomAll")
class ServedHost : public StandIn {
public:
    static constexpr char kWindowClass[] = "StandIn.Window";

    using StandIn::StandIn;
    HostValue Running(const QString& className) override;

    HostWindow* window = nullptr;
};

}  // namespace cad::standin
