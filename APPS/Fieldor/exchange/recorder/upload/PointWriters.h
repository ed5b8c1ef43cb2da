#pragma once
#include <QStringList>
#include <span>

#include "APPS/Fieldor/core/points/Punkt.h"

// Points in the formats of instruments and field programs: the text of a whole file, whose lines end with LF. Numbers
// always have a decimal point.
namespace fieldor {

struct TSetup;

// The numbers of the points that a format can't hold as they are.
struct Misfits {
    QStringList leftOut = {}, cutNumbers = {}, cutCoordinates = {}, changedCodes = {};
    QStringList zeroHeights = {};  // none is known, but the format must have one
};

struct Upload {
    std::span<const Punkt> points;
    const TSetup& setup;         // for the decimals, where the format leaves them open
    QString answer = {};         // to the format's question: the instrument's job or file
    Misfits* misfits = nullptr;  // is filled by the writer
};

// `text` in so many characters: with leading zeros, or without its beginning.
QString GsiDigits(const QString& text, int width);
QString TopconValue(int width, double value);

struct SdrFormat {
    QString header, record;  // the record takes number, X, Y, H and code
    int numberWidth;         // from 12 on a number is cut at its end, below that at its beginning
};
QString SdrText(const Upload& upload, const SdrFormat& format);

namespace writers {

// To be sent.
QString Gsi8(const Upload& upload);
QString Gif10(const Upload& upload);
QString Gre(const Upload& upload);
QString Gsi16(const Upload& upload);
QString Gsi16FlexLine(const Upload& upload);
QString Gsi16Stonex(const Upload& upload);
QString Gsi16SndCoords(const Upload& upload);
QString Topcon9(const Upload& upload);
QString Topcon10(const Upload& upload);
QString Sdr33(const Upload& upload);
QString SdrToposet(const Upload& upload);
QString Sdr20(const Upload& upload);
QString CsvYX(const Upload& upload);
QString CsvXY(const Upload& upload);
QString Foif(const Upload& upload);
QString CommasXY(const Upload& upload);
QString CommasYX(const Upload& upload);
QString Blanks(const Upload& upload);
QString PavexWorkabout(const Upload& upload);
QString PavexPsion(const Upload& upload);
QString DgCommands(const Upload& upload);
QString Geodimeter(const Upload& upload);
QString Geodimeter400(const Upload& upload);
QString Geodat(const Upload& upload);
QString Geodat600(const Upload& upload);
QString ZeissR5(const Upload& upload);
QString ZeissM5(const Upload& upload);
QString ZeissRec(const Upload& upload);
QString ZeissElta2(const Upload& upload);
QString Target(const Upload& upload);
QString Nikon(const Upload& upload);
QString Pentax(const Upload& upload);

// To be carried over as files.
QString Uom3(const Upload& upload);
QString Gsi8File(const Upload& upload);
QString Gsi16File(const Upload& upload);
QString ZeissM5File(const Upload& upload);
QString South(const Upload& upload);
QString TabbedXY(const Upload& upload);
QString TabbedXYH(const Upload& upload);
QString PocketIni(const Upload& upload);
QString Draw(const Upload& upload);

}  // namespace writers
}  // namespace fieldor
