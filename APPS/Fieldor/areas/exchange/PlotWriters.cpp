#include "APPS/Fieldor/areas/exchange/PlotWriters.h"

#include "APPS/Fieldor/core/geometry/EnclosedArea.h"
#include "APPS/Fieldor/core/points/Points.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/system/Stepping.h"
#include "PLATFORM/text/Format.h"

namespace fieldor {
namespace {

using namespace Qt::StringLiterals;
using platform::Format;
using platform::Stepping;

const QString kTitle = u"Eksport działek"_s;

bool IsClosed(const OutlinedPlot& plot) { return plot.boundary.front().Nr == plot.boundary.back().Nr; }

QString CsvField(QString text) {
    return text.contains(u',') || text.contains(u'"') ? u'"' + text.replace(u'"', u"\"\""_s) + u'"' : text;
}

}  // namespace

QString SwdePlotsText(const OutlinedPlots& plots) {
    QString text = u"SWDE.w.2.00.(C) GUGiK 2000;\nSN;\nNS,ZN,Fieldor\nSX;\nSP;\nSX;\nST;\nSX;\nSO;\n"_s;
    for (const OutlinedPlot& plot : Stepping(kTitle, plots)) {
        if (plot.nr.contains(u',') || plot.nr.contains(u';'))
            throw platform::DataError(u"Numer działki w pliku SWDE nie może zawierać przecinka ani średnika: "_s +
                                      plot.nr);
        text += Format(u"RO,,G5DZE,%s,,11;\nGL;\nK,+;\n", {plot.nr});
        for (const Punkt& corner : std::span(plot.boundary).first(plot.boundary.size() - IsClosed(plot)))
            text += Format(u"P,G,%0.2f,%0.2f,;\n", {corner.X, corner.Y});
        text += Format(u"PZ;\nGX;\nD,G5IDD,D,%s\nX;\n", {plot.nr});  // PZ closes the ring
    }
    return text + u"SX;\nSWDEX;\n"_s;
}

QString EwmapaPlotsText(const OutlinedPlots& plots, const QString& prefix, const EwmapaFormat& format, int decimals) {
    QString text;
    for (const OutlinedPlot& plot : Stepping(kTitle, plots)) {
        if (plot.nr.trimmed().isEmpty()) throw platform::DataError(u"Dopisz numer działki"_s);  // it would end the file
        PointXY centre;
        for (const Punkt& corner : plot.boundary) {
            centre.X += corner.X / double(plot.boundary.size());
            centre.Y += corner.Y / double(plot.boundary.size());
        }
        std::vector<Punkt> ring = plot.boundary;
        if (!IsClosed(plot)) ring.push_back(plot.boundary.front());
        text += Format(u"%s\n%0.2f %0.2f %0.2f %0.2f N 5 _\n%d\n",
                       {plot.nr.startsWith(prefix) ? plot.nr : prefix + plot.nr, centre.X, centre.Y, centre.X, centre.Y,
                        qint64(ring.size())});
        for (const Punkt& corner : ring) text += format.FormatPoint2(corner, decimals) + u'\n';
        text += u'\n';
    }
    return text;
}

QString CsvPlotsText(const OutlinedPlots& plots, Points& job) {
    QString text = u"Nr,X,Y,ZRD,BPP,STB,RZG\n"_s;
    for (const OutlinedPlot& plot : Stepping(kTitle, plots)) {
        text += CsvField(plot.nr) + u'\n';
        for (const Punkt& corner : plot.boundary) {
            text += Format(u"%s,%0.2f,%0.2f", {CsvField(corner.Nr), corner.X, corner.Y});
            for (const QStringView column : {u"ZRD", u"BPP", u"STB", u"RZG"})
                text += u',' + job.GetPktField(corner.Nr, column);
            text += u'\n';
        }
        text += u'\n';
    }
    return text;
}

QString DxfPlotsText(const OutlinedPlots& plots) {
    QString text = u"  0\nSECTION\n  2\nENTITIES\n"_s;
    for (const OutlinedPlot& plot : Stepping(kTitle, plots))
        for (const std::vector<Punkt>& loop : LoopsOf(std::span(plot.boundary)))
            for (size_t i = 0; i < loop.size(); ++i) {
                const Punkt &from = loop[i], &to = loop[(i + 1) % loop.size()];
                text += Format(u"  0\nLINE\n 8\n0\n 10\n%0.4f\n 20\n%0.4f\n 11\n%0.4f\n 21\n%0.4f\n",
                               {from.Y, from.X, to.Y, to.X});
            }
    return text + u"  0\nENDSEC\n  0\nEOF\n"_s;
}

}  // namespace fieldor
