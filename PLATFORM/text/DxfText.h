#pragma once
#include <QByteArray>
#include <QString>

namespace platform {

// A drawing file on its way: pairs of a group code and its value, each on a line.
class DxfText {
public:
    void Add(int code, const QString& value);  // a line break in it becomes a blank
    void Add(int code, const char* value) { Add(code, QString::fromLatin1(value)); }
    void Add(int code, int value) { Add(code, QString::number(value)); }
    void Add(int code, double value, int decimals);
    void Section(const char* name) { Add(0, "SECTION"), Add(2, name); }
    void Table(const char* name) { Add(0, "TABLE"), Add(2, name); }
    void Place(double north, double east, int decimals) { Add(10, east, decimals), Add(20, north, decimals); }

    // Letters that the code page lacks are written as the format has them: "\U+00B2".
    QByteArray Bytes() const;

protected:
    QString fText;
};

}  // namespace platform
