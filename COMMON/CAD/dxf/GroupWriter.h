#pragma once
#include <QIODevice>
#include <QMap>
#include <string>
#include <string_view>

#include "COMMON/CAD/geometry/CadPoint.h"

namespace cad::dxf {

// The lines of a DXF file on their way to a device. Group codes are given as texts, with the blanks that they have in
// the file. Throws std::runtime_error when the device fails or a number is not finite.
class GroupWriter {
public:
    explicit GroupWriter(QIODevice& device) : fDevice(device) {}

    void Lines(std::string_view lines);                      // that never change, with "|" between them
    void Text(std::string_view code, QStringView value);     // in Windows-1250, see AppendEncoded()
    void Escaped(std::string_view code, QStringView value);  // in ASCII
    // Of a table's entry, in Windows-1250. A character that no such name may hold is written like "_002F_".
    void Name(std::string_view code, const QString& name);
    void BlockName(std::string_view code, const QString& name);  // may also begin with "*"
    void Integer(std::string_view code, qint64 value, int blanks = 0);
    void Fixed(std::string_view code, double value, int decimals = 8);
    void General(std::string_view code, double value);
    void Point(int number, const TCadPoint3D& p);  // 0 for the codes 10, 20, 30; 1 for 11, 21, 31 ...
    void Raw(std::string_view bytes) { fBuffer += bytes; }

    qint64 Position() const { return fWritten + std::ssize(fBuffer); }
    void Flush();

    QMap<QString, QString> ChangedNames;  // as written, by what they were

private:
    void NameAfter(qsizetype kept, std::string_view code, const QString& name);
    void Group(std::string_view code, std::string_view value);

    QIODevice& fDevice;
    std::string fBuffer, fValue;
    qint64 fWritten = 0;
};

enum class Letters { Ascii, Windows1250 };

// Appends a value such that it stays on its line and is read back as it was: control characters, letters outside of
// the set and a backslash that would be taken for such an escape are written like "\U+0141", and a caret as "^ ".
void AppendEncoded(std::string& bytes, QStringView value, Letters letters);

}  // namespace cad::dxf
