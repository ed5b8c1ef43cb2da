// LandXML: control points, and set-ups with their observations.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlFormats.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"
#include "PLATFORM/data/DataError.h"

namespace fieldor {

using namespace raw;

namespace {

void ReadUnits(FieldImport& book, const XmlTag& tag) {
    const auto attribute = [&](QStringView name) { return XmlLineAttr(tag.attributes, name); };
    const QString angles = XmlName(attribute(u"angularUnit")), lengths = XmlName(attribute(u"linearUnit"));
    if (angles == u"grads") book.AnglesAreIn(AngleUnit::Gon);
    if (angles == u"radians" || angles.isEmpty()) book.AnglesAreIn(AngleUnit::Radians);  // the default of the format
    if (angles == u"decimaldegrees") book.AnglesAreIn(AngleUnit::Degrees);
    if (angles == u"decimaldd.mm.ss") book.AnglesAreIn(AngleUnit::Dms);
    if (lengths == u"foot") book.LengthsAreIn(LengthUnit::Foot);
    if (lengths == u"USSurveyFoot") book.LengthsAreIn(LengthUnit::SurveyFoot);
    if (!lengths.isEmpty() && !IsOneOf(lengths, u"meter foot USSurveyFoot"))
        book.Remark(QStringLiteral("długości w jednostce %1 wpisano bez przeliczenia").arg(lengths));
}

TargetReading ReadObservation(FieldImport& book, const XmlTag& tag) {
    const auto attribute = [&](QStringView name) { return XmlLineAttr(tag.attributes, name); };
    return {.direction = book.Number(attribute(u"horizAngle")),
            .distance = book.Length(attribute(u"slopeDistance")),
            .vertical = book.Number(attribute(u"zenithAngle")),
            .targetHeight = book.Length(attribute(u"targetHeight"))};
}

RecordedPosition ReadPosition(FieldImport& book, QStringView text) {
    return Read(book, Record::Words(text.toString().simplified()), "xyh").position;
}

QString NameIn(const XmlTag& tag, QStringView attribute) { return XmlName(XmlLineAttr(tag.attributes, attribute)); }

// Observations stand in their set-up, or anywhere else and name it, themselves or by their group. So they are gathered
// in runs, each a station of the import for the time being, and handed to the set-ups at the end.
class LandXmlDocument {
public:
    explicit LandXmlDocument(FieldImport& book) : fBook(book) {}

    // False: the units were named only after values.
    bool Read(const QByteArray& file) {
        EachXmlTag(file, fBook, [this](const XmlTag& tag) { Follow(tag); });
        if (!fOpen.empty()) Refuse(QStringLiteral("plik jest ucięty: brak końca dokumentu XML"));
        HandOverRuns();
        return !fUnitsCameLate;
    }

private:
    struct Group {
        QString name, setup;
    };
    struct Run {
        QString setup;                    // which its observations name
        std::optional<size_t> group;      // in which they stand
        std::optional<size_t> enclosing;  // the set-up in which they stand
        bool operator==(const Run&) const = default;
    };

    [[noreturn]] void Refuse(const QString& why) const {
        throw platform::DataError(platform::ReadError{why, fBook.line}.Message());
    }

    void Follow(const XmlTag& tag) {
        if (First(tag.name) == u'/') {
            if (fOpen.empty() || fOpen.back() != qHash(tag.name.sliced(1)))
                Refuse(QStringLiteral("błędny znacznik XML <%1>").arg(tag.name.left(40)));
            fOpen.pop_back();
            return End(tag.name.sliced(1));
        }
        if (fOpen.empty()) fIsLandXml = tag.name == u"LandXML";
        if (fIsLandXml) Begin(tag);
        tag.isEmpty ? End(tag.name) : fOpen.push_back(qHash(tag.name));
    }

    void Begin(const XmlTag& tag) {
        const QStringView name = tag.name;
        if (name == u"RawObservation") return AddSight(tag, {.nr = {}, .reading = ReadObservation(fBook, tag)});
        if (name == u"TargetPoint" || name == u"BacksightPoint") return NameSight(tag);
        if (name == u"Backsight") return ReadBacksight(tag);
        if (name == u"CgPoint") return ReadPoint(tag);
        if (name == u"InstrumentSetup") return ReadSetup(tag);
        if (name == u"InstrumentPoint" && fEnclosing) {
            ImportedStation& station = fSetups[*fEnclosing];
            const RecordedPosition position = ReadPosition(fBook, tag.text);
            std::tie(station.X, station.Y, station.H) = std::tie(position.X, position.Y, position.H);
        } else if (name == u"ObservationGroup") {
            fGroup = fGroups.size();
            fGroups.push_back({NameIn(tag, u"id"), NameIn(tag, u"setupID")});
        } else if (name == u"Metric" || name == u"Imperial") {
            fUnitsCameLate = !fRuns.empty() || !fSetups.empty() || !fBook.points.empty();
            ReadUnits(fBook, tag);
        }
    }

    void End(QStringView name) {
        if (name == u"RawObservation" || name == u"Backsight") fAwaitsTarget = false;
        if (name == u"InstrumentSetup") fEnclosing.reset();
        if (name == u"ObservationGroup") fGroup.reset();
    }

    void ReadPoint(const XmlTag& tag) {
        const bool onlyRefers = tag.text.trimmed().isEmpty() && !NameIn(tag, u"pntRef").isEmpty();
        if (onlyRefers) return;
        const QString role = NameIn(tag, u"role");
        fBook.AddPoint(NameIn(tag, u"name"), NameIn(tag, u"code"), ReadPosition(fBook, tag.text),
                       role.isEmpty() ? std::nullopt : std::optional(role == u"measured"));
    }

    void ReadSetup(const XmlTag& tag) {
        fEnclosing = fSetups.size();
        if (const QString id = NameIn(tag, u"id"); !id.isEmpty()) fSetupById[id] = *fEnclosing;
        fSetups.push_back({.nr = NameIn(tag, u"stationName"),
                           .instrumentHeight = fBook.Length(XmlLineAttr(tag.attributes, u"instrumentHeight")),
                           .line = fBook.line});
    }

    void ReadBacksight(const XmlTag& tag) {
        AddSight(tag, {.nr = {},
                       .reading = {.direction = fBook.Number(XmlLineAttr(tag.attributes, u"circle")),
                                   .targetHeight = fBook.Length(XmlLineAttr(tag.attributes, u"targetHeight"))},
                       .isReference = true});
    }

    void AddSight(const XmlTag& tag, ImportedSight sight) {
        const Run run{NameIn(tag, u"setupID"), fGroup, fEnclosing};
        if (fRuns.empty() || fRuns.back() != run) {
            fRuns.push_back(run);
            fBook.Begin({});
            if (fGroup && fGroups[*fGroup].setup.isEmpty()) fGroups[*fGroup].setup = run.setup;
        }
        fBook.Add(std::move(sight));
        fAwaitsTarget = true;
    }

    void NameSight(const XmlTag& tag) {
        if (!std::exchange(fAwaitsTarget, false)) return;
        QString& nr = fBook.LastSight()->nr;
        for (const char16_t* attribute : {u"name", u"pntRef", u"desc"})
            if (nr.isEmpty()) nr = NameIn(tag, attribute);
    }

    std::optional<size_t> SetupCalled(const QString& id) const {
        const auto setup = fSetupById.find(id);
        return setup == fSetupById.end() ? std::nullopt : std::optional(*setup);
    }

    // "OG_10" belongs to the set-up "10", not to "1".
    std::optional<size_t> SetupInName(const QString& name) const {
        constexpr qsizetype kLongest = 64;
        const auto isBorder = [&](qsizetype at) {
            return at == 0 || at == name.size() || !name[at - 1].isDigit() || !name[at].isDigit();
        };
        if (name.size() > kLongest) return SetupCalled(name);
        for (qsizetype size = name.size(); size > 0; --size)
            for (qsizetype from = 0; from + size <= name.size(); ++from)
                if (isBorder(from) && isBorder(from + size))
                    if (const auto setup = SetupCalled(name.sliced(from, size))) return setup;
        return {};
    }

    std::optional<size_t> SetupOf(const Run& run) const {
        if (!run.setup.isEmpty()) return SetupCalled(run.setup);
        if (run.enclosing || !run.group) return run.enclosing;
        const Group& group = fGroups[*run.group];
        return group.setup.isEmpty() ? SetupInName(group.name) : SetupCalled(group.setup);
    }

    void HandOverRuns() {
        for (size_t i = 0; i < fRuns.size(); ++i) {
            std::vector<ImportedSight>& sights = fBook.stations[i].sights;
            const auto setup = SetupOf(fRuns[i]);
            if (!setup)
                fBook.remarks.push_back(
                    {QStringLiteral("pomiary z nieznanego stanowiska wpisano jako osobne stanowisko bez numeru"),
                     sights.front().line});
            std::vector<ImportedSight>& its = setup ? fSetups[*setup].sights : fSetups.emplace_back().sights;
            if (its.empty())
                its = std::move(sights);
            else
                std::ranges::move(sights, std::back_inserter(its));
        }
        fBook.stations = std::move(fSetups);
    }

    FieldImport& fBook;
    std::vector<size_t> fOpen;  // the elements around this place, by the hashes of their names
    std::vector<ImportedStation> fSetups;
    QHash<QString, size_t> fSetupById;
    std::vector<Group> fGroups;
    std::vector<Run> fRuns;
    std::optional<size_t> fEnclosing, fGroup;
    bool fIsLandXml = false, fAwaitsTarget = false, fUnitsCameLate = false;
};

// "P12@1" and "$P13" are references.
void NameTarget(ImportedSight& sight, const XmlTag& tag) {
    const QStringView name = XmlLineAttr(tag.attributes, u"name");
    sight.isReference = name.contains(u'@') || name.startsWith(u'$');
    sight.nr = XmlName(From(Before(name, u'@'), name.startsWith(u'$') ? 1 : 0));
    sight.code = XmlName(XmlLineAttr(tag.attributes, u"desc"));
}

}  // namespace

void ParseLandXmlFile(const QByteArray& file, FieldImport& book) {
    book.pointsMessage = QStringLiteral("Wczytano %1");
    if (LandXmlDocument(book).Read(file)) return;
    // The units stood behind the values. Now they are known.
    book.stations.clear();
    book.points.clear();
    book.remarks.clear();
    LandXmlDocument(book).Read(file);
}

void ParseLandXmlSurveyFile(const QByteArray& file, FieldImport& book) {
    bool inSurvey = false, inPoints = false;
    EachXmlTag(file, book, [&](const XmlTag& tag) {
        const auto attribute = [&](QStringView name) { return XmlLineAttr(tag.attributes, name); };
        if (tag.name == u"RawObservation") {
            if (inSurvey && book.NeedStation()) book.Add({.nr = {}, .reading = ReadObservation(book, tag)});
        } else if (tag.name == u"TargetPoint") {
            if (inSurvey && book.LastSight()) NameTarget(*book.LastSight(), tag);
        } else if (tag.name == u"InstrumentSetup") {
            book.Begin(XmlName(attribute(u"stationName"))).instrumentHeight =
                book.Length(attribute(u"instrumentHeight"));
        } else if (tag.name == u"CgPoint" && inPoints) {
            const QStringView name =
                attribute(u"name").isEmpty() ? Record::Split(tag.attributes, u"\"")[2] : attribute(u"name");
            book.AddPoint(XmlName(Before(name, u'@')), {}, ReadPosition(book, tag.text));
        } else if (tag.name == u"Survey" || tag.name == u"/Survey") {
            inSurvey = tag.name == u"Survey";
        } else if (tag.name == u"CgPoints" || tag.name == u"/CgPoints") {
            inPoints = tag.name == u"CgPoints";
        } else if (tag.name == u"Metric" || tag.name == u"Imperial") {
            ReadUnits(book, tag);
        }
    });
}

}  // namespace fieldor
