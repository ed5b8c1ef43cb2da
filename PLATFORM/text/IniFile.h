#pragma once
#include <QString>
#include <QStringList>
#include <expected>
#include <vector>

#include "PLATFORM/text/CodePage.h"

namespace platform {

// An ini file as the programs and their users write it. Names are compared without regard to case. Comments, blank and
// foreign lines and the order of everything stay as they are. Nothing is written before Save().
//
// The file is one-byte text; once a value needs a character that the code page lacks, it becomes UTF-8 with its mark.
class IniFile {
public:
    IniFile() = default;
    explicit IniFile(const QString& path, CodePage page = CodePage::Windows1250);  // a missing file is an empty one
    static IniFile FromText(const QString& text);

    const QString& Path() const { return fPath; }

    // A pair of quotes around a value is dropped. What can't be read as the type asked gives the default.
    QString ReadString(const QString& section, const QString& key, const QString& ifMissing = {}) const;
    int ReadInteger(const QString& section, const QString& key, int ifMissing = 0) const;      // also 0x1F
    bool ReadBool(const QString& section, const QString& key, bool ifMissing = false) const;   // any integer but 0
    double ReadFloat(const QString& section, const QString& key, double ifMissing = 0) const;  // "2.5" and "2,5"

    // A line break in a value would start a new line of the file: it is written as a blank. A name that can't stand in
    // a line ("a=b") is a std::invalid_argument.
    void WriteString(const QString& section, const QString& key, const QString& value);
    void WriteInteger(const QString& section, const QString& key, int value);
    void WriteBool(const QString& section, const QString& key, bool value);     // 1 or 0
    void WriteFloat(const QString& section, const QString& key, double value);  // all its digits, with a point

    QStringList Sections() const;
    QStringList Keys(const QString& section) const;
    bool HasKey(const QString& section, const QString& key) const;
    void DeleteKey(const QString& section, const QString& key);
    void EraseSection(const QString& section);

    // The lines of a section as they stand, for sections that hold lists of plain lines.
    QStringList Lines(const QString& section) const;
    void AppendLines(const QString& section, const QStringList& lines);

    QString Text() const;

    // Replaces the file once the new one is complete; the error is the system's. Does nothing if nothing changed.
    std::expected<void, QString> Save();
    std::expected<void, QString> SaveAs(const QString& path);

private:
    struct Line {
        QString raw, key, value;  // `key` is empty for comments and foreign lines
    };
    struct Section {
        QString name, header;
        std::vector<Line> lines;
    };
    void Parse(const QString& text);
    static Line ParseLine(const QString& raw);
    const Line* Find(const QString& section, const QString& key) const;
    Section& SectionFor(const QString& name);

    QString fPath;
    CodePage fPage = CodePage::Windows1250;
    bool fUnicode = false;  // the file began with a byte-order mark
    bool fChanged = false;
    std::vector<Section> fSections = std::vector<Section>(1);  // the first: what stands before any header
};

}  // namespace platform
