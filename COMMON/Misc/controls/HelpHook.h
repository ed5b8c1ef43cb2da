#pragma once
#include <QProcess>
#include <QString>

namespace misc {

// Shows the help file in the system's viewer for ".chm" files, one window at a time. The last one closes with the
// program.
class THvHtmlHelpHook {
public:
    THvHtmlHelpHook();
    ~THvHtmlHelpHook() { CloseViewer(); }

    QString HelpFile;
    QString Viewer;  // hh.exe; where it is missing, the desktop opens the file at its first page

    bool OnHelp(int topic = 0);  // 0: the contents. False: no viewer has started

private:
    void CloseViewer();
    QProcess fProcess;
};

}  // namespace misc
