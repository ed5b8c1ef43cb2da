#include "APPS/Fieldor/exchange/points/CadastreFormats.h"

#include "PLATFORM/text/CodePage.h"
#include "PLATFORM/text/Numbers.h"

namespace fieldor {
namespace {

constexpr int kLongestText = 30;

// A text of the user as one field of a format.
QString Literally(QString text) { return text.replace(u'%', QLatin1String("%%")).replace(u';', u'.'); }

// The only line in another code page than the rest of the file.
QString InDosCodePage(const QString& header) {
    return platform::Decode(platform::EncodeReplacing(header, platform::CodePage::Dos852));
}

}  // namespace

PointFormat GeoInfoFormat(const GeoInfoPoint& common) {
    const QStringList fields = {common.code ? Literally(*common.code) : QStringLiteral("%s"),
                                QStringLiteral("%s"),
                                Literally(common.document),
                                Literally(common.position),
                                Literally(common.method),
                                Literally(common.coordinates),
                                Literally(common.sheet),
                                Literally(common.precinct),
                                QStringLiteral("%s;%s;%s")};
    return {.line = fields.join(u';'),
            .columns = common.code ? QStringLiteral("nxyh") : QStringLiteral("knxyh"),
            .header = InDosCodePage(QStringLiteral(
                "#PUNKTY_EWIDENCYJNE=Kod;Dotychczasowy_numer;Numer_operatu;Położenie;Metoda_pozysk_danych;"
                "Inf_o_współrzędnych;Numer_arkusza_ew;Numer_obrębu;X_w_ukł_bieżącym;Y_w_ukł_bieżącym;"
                "H_w_ukł_bieżącym")),
            .trailer = QStringLiteral("#KONIEC")};
}

PointFormat GeoInfoVFormat() {
    return {QStringLiteral("GEPPGD;%s;%s;%s;%s"), QStringLiteral("nxyh"),
            QStringLiteral("#Punkty graniczne=_code.n;NRI;_X;_Y;_H"), QStringLiteral("#KONIEC")};
}

QString EwmapaFormat::Feature(const Punkt& point) const {
    switch (featureFrom) {
        case From::Type:
            return QString::number(point.typ);
        case From::Code:
            return QString(point.kod).replace(u' ', u'.');
        default:
            return feature.left(kLongestText);
    }
}

QString EwmapaFormat::Mark(const Punkt& point) const {
    if (markFrom == From::Type) return point.typ == 0 ? QStringLiteral("N") : QStringLiteral("T");
    const QString text = (markFrom == From::Code ? point.kod : mark).toUpper();
    return text.isEmpty() || text == u"N" ? text : QStringLiteral("T");
}

QString EwmapaFormat::FormatPoint(const Punkt& point, int decimals) const {
    return platform::Format(u"  %10s%-10s %10s %10s %8s %2s",
                            {prefix, point.Nr, platform::FixedNumber(point.X, decimals),
                             platform::FixedNumber(point.Y, decimals), Feature(point), Mark(point)});
}

QString EwmapaFormat::FormatPoint2(const Punkt& point, int decimals) const {
    const QString x = platform::FixedNumber(point.X, decimals), y = platform::FixedNumber(point.Y, decimals);
    return platform::Format(u"  %10s%-10s %10s %10s %10s %10s %8s %2s N 7 _",
                            {prefix, point.Nr, x, y, x, y, Feature(point), Mark(point)});
}

QString GivPoint(const Punkt& point) {
    return platform::Format(
        u"A,GEPPGD,1,55002500000509147,,,\n"
        u"B,,%0.4f,%0.4f,,\n"
        u"C,NRI=%s\n"
        u"C,MPD.n=1\n"
        u"C,BLP.n=1\n"
        u"C,TST.n=1\n"
        u"D,1.1,\"\",%0.4f,%0.4f,,,1,,,256\n",
        {point.X, point.Y, point.Nr, point.X, point.Y});
}

}  // namespace fieldor
