#pragma once
#include <QProcess>
#include <QString>

namespace misc {

// Shows the help file in the system's viewer for ".chm" files, one window at a time. The last one closes with the
// program. While it lives, F1 and the help buttons of messages lead here; a missing file is told.
class THvHtmlHelpHook : QObject {
public:
    THvHtmlHelpHook();
    ~THvHtmlHelpHook() override;

    QString HelpFile;
    QString Viewer;  // hh.exe; where it is missing, the desktop opens the file at its first page

    bool OnHelp(int topic = 0);  // 0: the contents. False: no viewer has started

private:
    bool eventFilter(QObject* object, QEvent* event) override;
    void CloseViewer();
    QProcess fProcess;
};

}  // namespace misc
