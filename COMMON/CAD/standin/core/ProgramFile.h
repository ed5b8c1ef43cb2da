#pragma once
#include <QStringList>

namespace cad::standin {

// A text file that a LISP or BASIC program has open. What is written reaches it at Close, whole, so that whoever waits
// for the file never reads half of it.
class ProgramFile {
public:
    enum Mode { Read, Write, Append };
    ProgramFile(const QString& path, Mode mode);  // throws HostError

    void Print(const QString& text);
    bool AtEnd() const { return fText.isEmpty(); }
    QString ReadLine();
    void Close();  // throws HostError

private:
    QString fPath, fText;  // what is still to be read
    QByteArray fPrinted;
    bool fMustWrite;
};

}  // namespace cad::standin
