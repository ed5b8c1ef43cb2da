#pragma once
#include <QByteArray>
#include <QString>
#include <QStringList>

namespace platform {

// The name of a layer, a block or a style as every reader takes it: characters that such a name can't hold are written
// like "_002F_". All writers of drawings name things through it.
QString DxfName(QStringView name);
bool IsDxfName(QStringView name);  // it stays as it is

// A drawing file on its way: pairs of a group code and its value, each on a line.
class DxfText {
public:
    void Add(int code, const QString& value);  // any text; a line break in it becomes a blank
    void Name(int code, const QString& name);  // of a layer, a block or a style
    void Add(int code, const char* value) { Add(code, QString::fromLatin1(value)); }
    void Add(int code, int value) { Add(code, QString::number(value)); }
    void Add(int code, double value, int decimals);
    void Header();  // with the code page: without it, Polish letters are read as western ones
    void Section(const char* name) { Add(0, "SECTION"), Add(2, name); }
    void Table(const char* name) { Add(0, "TABLE"), Add(2, name); }
    void Place(double north, double east, int decimals) { Add(10, east, decimals), Add(20, north, decimals); }

    // Letters that the code page lacks are written as the format has them: "\U+00B2".
    QByteArray Bytes() const;

    QStringList ChangedNames;  // as they were given

protected:
    QString fText;
};

}  // namespace platform
