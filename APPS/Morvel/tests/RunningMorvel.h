#pragma once
#include <QClipboard>
#include <QDir>
#include <QPlainTextEdit>
#include <QRegularExpression>
#include <QWindow>
#include <QXmlStreamReader>

#include "APPS/Morvel/base/HostCommand.h"
#include "APPS/Morvel/base/testing/TestMorvel.h"
#include "APPS/Morvel/exchange/GmlExchange.h"
#include "APPS/Morvel/exchange/LabelUpdate.h"
#include "APPS/Morvel/exchange/ValidatorWindow.h"
#include "APPS/Morvel/gml/ExchangeReport.h"
#include "APPS/Morvel/gml/Expansion.h"
#include "APPS/Morvel/gml/GmlSettings.h"
#include "APPS/Morvel/gml/Labels.h"
#include "APPS/Morvel/shell/AttributeWindow.h"
#include "APPS/Morvel/shell/MainWindow.h"
#include "COMMON/CAD/bridge/AttributeTexts.h"
#include "COMMON/CAD/bridge/HostObjects.h"
#include "COMMON/CAD/codes/Colors.h"
#include "COMMON/CAD/exchange/ReadElements.h"
#include "COMMON/CAD/model/Entities.h"
#include "COMMON/CAD/standin/core/Copies.h"
#include "COMMON/CAD/standin/core/Geometry.h"
#include "COMMON/CAD/standin/core/Shapes.h"
#include "COMMON/CAD/tools/EntityKinds.h"
#include "COMMON/Misc/attributes/XData.h"
#include "PLATFORM/testing/ScriptedProgress.h"
#include "PLATFORM/text/TextFile.h"
#include "PLATFORM/ui/testing/Driver.h"

// The whole program with a map in a host, as its user works with it.
namespace morvel {

using namespace Qt::StringLiterals;
using namespace cad::standin;
using platform::Driver;

constexpr double kHighest = 2500;  // what is less is a height, which the registers don't keep

inline const QString kSample = TEST_DATA "/../sample/Olszynek.gml";

// What the file says of each object, by its identifier: values, links, and the numbers of its geometry. Labels, which
// get new identifiers, stand under the object that they describe.
inline QMap<QString, QStringList> ContentOf(const QString& path) {
    QMap<QString, QStringList> objects;
    QFile file(path);
    EXPECT_TRUE(file.open(QIODevice::ReadOnly));
    QXmlStreamReader xml(&file);
    QStringList open, facts;
    QString id;
    while (!xml.atEnd()) {
        xml.readNext();
        const bool isLabel = open.value(2) == u"PrezentacjaGraficzna";
        if (xml.isStartElement()) {
            open << xml.name().toString();
            const QString link = xml.attributes().value("http://www.w3.org/1999/xlink", "href").toString().remove(u'#');
            if (open.size() == 3) id = xml.attributes().value("http://www.opengis.net/gml/3.2", "id").toString();
            if (isLabel && !link.isEmpty()) id = u"label of "_s + link;
            if (open.last() == u"interior") facts << u"hole %1"_s.arg(facts.filter(u"hole "_s).size() + 1);
            if (!link.isEmpty()) facts << open.last() + u"->"_s + link;
        } else if (xml.isCharacters() && !xml.isWhitespace() && open.size() > 3) {
            const QString text = xml.text().toString().simplified();
            if (!open.last().startsWith(u"pos") && !open.last().endsWith(u"GorySkarpy"))
                facts << open.last() + u'=' + xml.text().toString();
            else
                for (const QString& number : text.split(u' '))
                    if (number.toDouble() > kHighest) facts << QString::number(number.toDouble(), 'f', 4);
        } else if (xml.isEndElement()) {
            if (open.size() == 3) {
                facts.sort();
                facts.removeDuplicates();
                objects[id] = std::exchange(facts, {});
            }
            open.removeLast();
        }
    }
    EXPECT_FALSE(xml.hasError());
    return objects;
}

inline std::string Differences(const QStringList& given, const QStringList& written) {
    const QSet<QString> a(given.begin(), given.end()), b(written.begin(), written.end());
    QString text;
    for (const QString& fact : a - b) text += u" lost "_s + fact;
    for (const QString& fact : b - a) text += u" added "_s + fact;
    return text.toStdString();
}

inline std::string Reported() {
    QString lines;
    for (const TEntityError& entry : ExchangeReport::The().EntList())
        lines += entry.Desc + u' ' + entry.EntityID + u'\n';
    return lines.toStdString();
}

struct Program : testing::TestWithParam<Road> {
    void SetUp() override {
        UseShippedProjections(dir.path());
        ASSERT_TRUE(window.LoadConfiguration(ShippedConfiguration()));
        window.show();
        driver.Use(window);
    }
    void Import(const QString& path) {
        driver.ReplyFiles("Import GML", QStringList(path));
        driver.Press("ImportGml");
    }
    // The sample as a register that keeps centimetres: its label "112.4" is rounded.
    QString ImportCentimetres() {
        QFile sample(kSample);
        EXPECT_TRUE(sample.open(QIODevice::ReadOnly));
        const QString source = dir.filePath("powiat.gml");
        EXPECT_TRUE(platform::WriteFile(source, sample.readAll().replace(">112.4<", ">112.43<")));
        Import(source);
        return source;
    }
    void Export(const QString& path) {
        driver.OnDialog("TGML_ExportFrm", [](Driver& dialog) { dialog.Press("OK"); });
        driver.ReplyFiles("Eksport do GML", QStringList(path));
        driver.Use(window);
        driver.Press("EksportGml");
    }
    cad::Ref<cad::ICadModelEntity> FirstOn(const QString& layer) {
        if (const auto drawing = cad::CadReadAllElements())
            for (const auto& entity : *drawing)
                if (entity->Get_LayerName() == layer) return entity;
        throw std::runtime_error("nothing on " + layer.toStdString());
    }
    Ref TextThatSays(const QString& text) const {
        std::vector<Ref> texts = host.drawing.entities;
        for (const Ref& entity : host.drawing.entities) std::ranges::copy(entity->parts, std::back_inserter(texts));
        return *std::ranges::find_if(texts, [&](const Ref& one) { return one->Get(1).Text() == text; });
    }
    QString TextOn(const QString& layer) { return cad::As<cad::ICadModelTextEntity>(FirstOn(layer))->Get_TextString(); }

    const QTemporaryDir dir;
    TestHost host{GetParam()};
    Driver driver;
    TMorvelFrm window;
};

// A host copies attributes to the letter.
inline void CopyWhatLiesIn(const Box& place, Drawing& drawing, const Point& by = {100, 7}) {
    for (const Ref& entity : std::vector(drawing.entities)) {
        if (const auto box = BoxOf(drawing, *entity); !box || !place.Holds(*box)) continue;
        const Ref copy = entity->Copy();
        Transform(*copy, Affine::Shift(by));
        drawing.Adopt(copy);
    }
}

}  // namespace morvel
