// LandXML: control points, and set-ups with their observations.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/Xml.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"
#include "PLATFORM/data/DataError.h"
#include "PLATFORM/text/Xml.h"

namespace fieldor {

using namespace raw;

using platform::XmlNode;

namespace {

// `attribute` gives those of one element by their names.
template <class Attribute>
void ReadUnits(FieldImport& import, Attribute attribute) {
    const QString angles = XmlName(attribute(u"angularUnit")), lengths = XmlName(attribute(u"linearUnit"));
    if (angles == u"grads") import.AnglesAreIn(AngleUnit::Gon);
    if (angles == u"radians") import.AnglesAreIn(AngleUnit::Radians);
    if (angles == u"decimaldegrees") import.AnglesAreIn(AngleUnit::Degrees);
    if (angles == u"decimaldd.mm.ss") import.AnglesAreIn(AngleUnit::Dms);
    if (lengths == u"foot") import.LengthsAreIn(LengthUnit::Foot);
    if (lengths == u"USSurveyFoot") import.LengthsAreIn(LengthUnit::SurveyFoot);
    if (!lengths.isEmpty() && !IsOneOf(lengths, u"meter foot USSurveyFoot"))
        import.Remark(QStringLiteral("długości w jednostce %1 wpisano bez przeliczenia").arg(lengths));
}

template <class Attribute>
TargetReading ReadObservation(FieldImport& import, Attribute attribute) {
    return {.direction = import.Number(attribute(u"horizAngle")),
            .distance = import.Length(attribute(u"slopeDistance")),
            .vertical = import.Number(attribute(u"zenithAngle")),
            .targetHeight = import.Length(attribute(u"targetHeight"))};
}

RecordedPosition ReadPosition(FieldImport& import, QStringView text) {
    return Read(import, Record::Words(text.toString().simplified()), "xyh").position;
}

auto AttributesOf(const XmlNode& node) {
    return [&node](QStringView name) { return node.Attribute(name); };
}

class LandXmlDocument {
public:
    explicit LandXmlDocument(FieldImport& import) : fImport(import) {}

    void Read(const XmlNode& root) {
        if (const XmlNode* units = root.Child(u"Units"))
            for (const XmlNode& system : units->children) ReadUnits(fImport, AttributesOf(system));
        if (const XmlNode* points = root.Find(u"CgPoints"))
            for (const XmlNode* point : points->Children(u"CgPoint"))
                fImport.AddPoint(Plain(point->Attribute(u"name")), Plain(point->Attribute(u"code")),
                                 ReadPosition(fImport, point->text));
        if (const XmlNode* survey = root.Find(u"Survey")) ReadSurvey(*survey);
    }

private:
    void ReadSurvey(const XmlNode& survey) {
        for (const XmlNode& child : survey.children) {
            if (child.name == u"ObservationGroup")
                for (const QString& id : IdentifiersIn(child.Attribute(u"id"))) fGroups[id].push_back(&child);
            if (child.name == u"RawObservation") fUngrouped[child.Attribute(u"setupID")].push_back(&child);
        }
        for (const XmlNode* setup : survey.Children(u"InstrumentSetup")) ReadSetup(*setup);
    }

    // A group is named after its set-up: "OG_10" belongs to the set-up "10", not to "1".
    static QSet<QString> IdentifiersIn(const QString& name) {
        constexpr qsizetype kLongest = 64;
        const auto isBorder = [&](qsizetype at) {
            return at == 0 || at == name.size() || !name[at - 1].isDigit() || !name[at].isDigit();
        };
        QSet<QString> identifiers{name};
        if (name.size() > kLongest) return identifiers;
        for (qsizetype from = 0; from < name.size(); ++from)
            for (qsizetype end = from + 1; isBorder(from) && end <= name.size(); ++end)
                if (isBorder(end)) identifiers << name.sliced(from, end - from);
        return identifiers;
    }

    void ReadSetup(const XmlNode& setup) {
        Values station{.nr = Plain(setup.Attribute(u"stationName")),
                       .instrumentHeight = fImport.Length(setup.Attribute(u"instrumentHeight"))};
        if (const XmlNode* point = setup.Child(u"InstrumentPoint"))
            station.position = ReadPosition(fImport, point->text);
        Take(fImport, Role::Station, station);
        const QString id = setup.Attribute(u"id");
        if (fGroups.isEmpty()) ReadGroup(setup, id);
        for (const XmlNode* group : fGroups.value(id)) ReadGroup(*group, id);
        for (const XmlNode* observation : fUngrouped.value(id)) ReadSight(*observation);
    }

    void ReadGroup(const XmlNode& group, const QString& setup) {
        for (const XmlNode& child : group.children) {
            if (child.name == u"Backsight") ReadBacksight(child);
            if (child.name != u"RawObservation") continue;
            if (const QString own = child.Attribute(u"setupID"); !own.isEmpty() && own != setup)
                return fImport.Remark(QStringLiteral("w grupie %1 pominięto pomiary od pierwszego ze stanowiska %2")
                                          .arg(group.Attribute(u"id"), own));
            ReadSight(child);
        }
    }

    void ReadSight(const XmlNode& observation) {
        fImport.Add({.nr = NameOf(observation.Find(u"TargetPoint")),
                     .reading = ReadObservation(fImport, AttributesOf(observation))});
    }

    void ReadBacksight(const XmlNode& sight) {
        fImport.Add({.nr = NameOf(sight.Find(u"BacksightPoint")),
                     .reading = {.direction = fImport.Number(sight.Attribute(u"circle")),
                                 .targetHeight = fImport.Length(sight.Attribute(u"targetHeight"))},
                     .isReference = true});
    }

    static QString NameOf(const XmlNode* point) { return point ? Plain(point->Attribute(u"name")) : QString(); }

    FieldImport& fImport;
    QHash<QString, std::vector<const XmlNode*>> fGroups, fUngrouped;  // by the identifier of their set-up
};

// "P12@1" and "$P13" are references.
void NameTarget(ImportedSight& sight, const XmlTag& tag) {
    const QStringView name = XmlLineAttr(tag.attributes, u"name");
    sight.isReference = name.contains(u'@') || name.startsWith(u'$');
    sight.nr = XmlName(From(Before(name, u'@'), name.startsWith(u'$') ? 1 : 0));
    sight.code = XmlName(XmlLineAttr(tag.attributes, u"desc"));
}

}  // namespace

void ParseLandXmlFile(const QByteArray& file, FieldImport& import) {
    import.pointsMessage = QStringLiteral("Wczytano %d punktów");
    if (file.trimmed().isEmpty()) return;
    const auto root = platform::ParseXml(file);
    if (!root) throw platform::DataError(root.error().Message());
    if (root->name == u"LandXML") LandXmlDocument(import).Read(*root);
}

void ParseLandXmlSurveyFile(const QByteArray& file, FieldImport& import) {
    bool inSurvey = false, inPoints = false;
    EachXmlTag(file, import, [&](const XmlTag& tag) {
        const auto attribute = [&](QStringView name) { return XmlLineAttr(tag.attributes, name); };
        if (tag.name == u"RawObservation") {
            if (inSurvey && import.NeedStation()) import.Add({.nr = {}, .reading = ReadObservation(import, attribute)});
        } else if (tag.name == u"TargetPoint") {
            if (inSurvey && import.LastSight()) NameTarget(*import.LastSight(), tag);
        } else if (tag.name == u"InstrumentSetup") {
            import.Begin(XmlName(attribute(u"stationName"))).instrumentHeight =
                import.Length(attribute(u"instrumentHeight"));
        } else if (tag.name == u"CgPoint" && inPoints) {
            const QStringView name =
                attribute(u"name").isEmpty() ? Record::Split(tag.attributes, u"\"")[2] : attribute(u"name");
            import.AddPoint(XmlName(Before(name, u'@')), {}, ReadPosition(import, tag.text));
        } else if (tag.name == u"Survey" || tag.name == u"/Survey") {
            inSurvey = tag.name == u"Survey";
        } else if (tag.name == u"CgPoints" || tag.name == u"/CgPoints") {
            inPoints = tag.name == u"CgPoints";
        } else if (tag.name == u"Metric" || tag.name == u"Imperial") {
            ReadUnits(import, attribute);
        }
    });
}

}  // namespace fieldor
