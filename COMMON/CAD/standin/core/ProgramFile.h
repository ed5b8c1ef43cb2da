#pragma once
#include <QSaveFile>
#include <QStringList>
#include <memory>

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
    QString fText;  // what is still to be read
    std::unique_ptr<QSaveFile> fWritten;
};

}  // namespace cad::standin
