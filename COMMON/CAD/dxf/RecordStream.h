#pragma once
#include <QFile>
#include <QStringDecoder>
#include <optional>
#include <string_view>
#include <vector>

#include "COMMON/CAD/geometry/CadPoint.h"

namespace cad::dxf {

struct Group {
    int Code = 0;
    std::string_view Value;  // as it stands in the file
    qint64 Line = 0;         // of the value

    // These throw DxfError for what is no finite number.
    double Number() const;
    int Integer() const;
    // The number that the value begins with, or 0.
    double LeadingNumber() const;
    std::string_view Word() const;  // without the blanks around it
};

// A group 0 and the groups up to the next one, but for extended data and embedded objects.
struct Record {
    std::string_view Kind;
    std::vector<Group> Groups;

    const Group* Find(int code) const;  // the first
    double Number(int code, double otherwise = 0) const;
    double LeadingNumber(int code) const;
    int Flags(int code) const;            // 0 for what is no integer
    TCadPoint3D Point(int number) const;  // 0 for the codes 10, 20, 30; 1 for 11, 21, 31 ...
    bool HasPoint(int number) const { return Find(10 + number) && Find(20 + number); }
};

// The records of a text file, one after the other. Throws DxfError for a file that can't be read as such.
class RecordStream {
public:
    explicit RecordStream(const QString& path);

    // Empty at the end of the file, and where something else stands than a record.
    std::string_view NextKind() const { return fNext && fNext->Code == 0 ? fNext->Word() : std::string_view(); }
    // Valid until the next call. A file that ends in a record, or before it, was cut.
    const Record& Read();
    void PassEndOfSection();  // the one record after which a file may end
    [[noreturn]] void Fail(const QString& reason) const;

    // What the header says of the letters.
    void SetRelease(std::string_view acadVer);
    void SetCodePage(std::string_view name);
    QString DecodeGroupText(std::string_view value);

private:
    std::optional<std::string_view> ReadLine();
    void Advance();
    QString DecodeBytes(QByteArrayView bytes);

    QFile fFile;
    QByteArray fCopy;  // of a file that can't be mapped
    std::string_view fRest;
    qint64 fLine = 0;
    std::optional<Group> fNext;
    Record fRecord;
    bool isUTF8 = false, fIsDos = false;
    QStringDecoder fForeignPage;
};

}  // namespace cad::dxf
