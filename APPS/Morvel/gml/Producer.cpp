#include "APPS/Morvel/gml/Producer.h"

#include <QFile>
#include <QXmlStreamReader>
#include <algorithm>

#include "COMMON/Misc/settings/AppIni.h"

using namespace Qt::StringLiterals;

namespace morvel {
namespace {

const QByteArray kNamespaceMark = ":przestrzenNazw>PL.PZGiK.";
constexpr qint64 kBlock = 1 << 18;

struct Mark {
    QByteArray Text;
    int Producer;
    bool IsFinal = false;  // such a file has no namespaces to wait for
};

// A producer's address is a setting. One that is empty is not looked for.
QByteArray Address(const QString& key, const char* usual = "") {
    return misc::AppIniReadString(u"GML"_s, key, QString::fromLatin1(usual)).toUtf8();
}

// In the order in which a line is tested. The last one tells nothing, but no mark is to be expected after it.
std::vector<Mark> Marks() {
    std::vector<Mark> marks;
    if (const QByteArray domain = Address(u"TurboEwid"_s); !domain.isEmpty()) marks.push_back({domain, kGmlTurboEwid});
    marks.insert(marks.end(), {{"EWMAPA", kGmlEwMapa},
                               {"Eksporter: EWOPIS ", kGmlEwMapa},
                               {"Utworzono w: C-GEO", kGmlEwMapa},
                               {"<bt:KR_ObiektKarto gml:id=\"OBIEKT_KARTO", kGmlGeoInfo},
                               {"GEO-INFO ", kGmlGeoInfo},
                               {"Utworzono w:    WEGA", kGmlWega},
                               {"<gml:description>Ukl.", kGmlOwn}});
    if (const QByteArray adv = Address(u"AdV"_s, "www.adv-online.de"); !adv.isEmpty())
        marks.push_back({"//" + adv + "/namespaces/adv/", kGmlAdv, true});
    if (const QByteArray service = Address(u"Geoportal"_s, "mapy.geoportal.gov.pl"); !service.isEmpty())
        marks.push_back({"://" + service, kGmlGeoportal, true});
    if (const QByteArray schemas = Address(u"GeoportalSchemas"_s); !schemas.isEmpty())
        marks.push_back({"://" + schemas + "/ewns", kGmlGeoportal, true});
    for (const char* text : {"<wfs:FeatureCollection", ":dzialki>", ":budynki>", ":Osnowa_wysokosciowa>",
                             ":Osnowa_pozioma>", ":kontury_klasyfikacyjne>", ":uzytki>", ":transakcje>"})
        marks.push_back({text, kGmlGeoportal, true});
    marks.push_back({"obiektPrzedstawiany", kGmlUnknown});
    return marks;
}

QByteArray CodeOf(const QString& base, const QByteArray& line) {
    const QByteArray ending = '.' + base.toUtf8();
    for (qsizetype mark = line.indexOf(kNamespaceMark); mark >= 0; mark = line.indexOf(kNamespaceMark, mark + 1)) {
        const qsizetype begin = mark + kNamespaceMark.size();
        const QByteArray name = line.mid(begin, std::max<qsizetype>(0, line.indexOf('<', begin) - begin));
        if (name.endsWith(ending)) return name.chopped(ending.size());
    }
    return {};
}

// Whether none is missing now.
bool FillCodes(std::vector<GmlNamespaceCode>& namespaces, const QByteArray& line) {
    for (auto& [base, code] : namespaces)
        if (code.isEmpty()) code = QString::fromUtf8(CodeOf(base, line));
    return std::ranges::none_of(namespaces, [](const GmlNamespaceCode& pair) { return pair.Code.isEmpty(); });
}

}  // namespace

int DetectGmlProducer(const QString& path) {
    std::vector<GmlNamespaceCode> none;
    return DetectGmlProducer(path, none);
}

int DetectGmlProducer(const QString& path, std::vector<GmlNamespaceCode>& namespaces) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return kGmlUnknown;
    int producer = kGmlUnknown;
    const std::vector<Mark> all = Marks();
    while (!file.atEnd()) {
        // Few blocks of lines have any mark, and a block is searched much faster than its lines.
        QByteArray block = file.read(kBlock);
        block += file.readLine();
        if (block.isEmpty()) break;
        std::vector<Mark> marks = all;
        std::erase_if(marks, [&](const Mark& mark) { return !block.contains(mark.Text); });
        for (const QByteArray& line : marks.empty() ? QByteArrayList{block} : block.split('\n')) {
            const bool hasAllCodes = FillCodes(namespaces, line);
            const auto mark = std::ranges::find_if(marks, [&](const Mark& m) { return line.contains(m.Text); });
            if (mark == marks.end()) continue;
            if (mark->Producer != kGmlUnknown) producer = mark->Producer;
            if (mark->IsFinal || hasAllCodes) return producer;
        }
    }
    return producer;
}

int DetectGmlEdition(const QString& path) {
    const int ours = GmlEdition::The().Version;
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return ours;
    QXmlStreamReader reader(&file);
    reader.readNextStartElement();
    bool isOld = false;
    for (const QXmlStreamNamespaceDeclaration& declared : reader.namespaceDeclarations())
        for (const GmlFamily& family : GmlFamilies()) {
            if (family.Namespace != declared.namespaceUri()) continue;
            if (family.FirstYear == 2021) return 3;  // some of these files declare those of 2015 too
            isOld |= family.LastYear == 2015;
        }
    return isOld ? std::min(ours, 2) : ours;  // 2013 and 2015 share theirs
}

}  // namespace morvel
