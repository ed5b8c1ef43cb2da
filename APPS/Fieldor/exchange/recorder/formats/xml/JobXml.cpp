// JobXML: a book of records, always in decimal degrees and metres.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlFormats.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"

namespace fieldor {

using namespace raw;
using namespace Qt::StringLiterals;

namespace {

class JobXmlParser {
public:
    explicit JobXmlParser(FieldImport& book) : fBook(book) { book.AnglesAreIn(AngleUnit::Degrees); }

    void ReadTag(const XmlTag& tag) {
        const QStringView name = tag.name;
        if (name == "Features"_L1 || name == "/Features"_L1) {
            fInFeatures = name == "Features"_L1 && !tag.isEmpty;
        } else if (fInFeatures) {
            return;  // their attributes have names too
        } else if (name == "PointRecord"_L1 || name == "/PointRecord"_L1 || name == "/Point"_L1) {
            EndRecord();
            fInPointRecord = name == "PointRecord"_L1;
        } else if (name == "StationRecord"_L1) {
            fStationId = XmlName(XmlLineAttr(tag.attributes, u"ID"));
        } else if (name == "TargetRecord"_L1) {
            fTargetId = XmlName(XmlLineAttr(tag.attributes, u"ID"));
        } else if (First(name) != u'/' && !tag.text.trimmed().isEmpty()) {
            ReadMeasurement(name, tag.text) || ReadDescription(name, tag.text) || ReadSetUp(name, tag.text);
        }
    }

    void EndRecord() {
        if (!fRecord.isDeleted) {
            StoreJobXmlPoint();
            StoreJobXmlObservation();
        }
        fRecord = {};
    }

private:
    struct Target {
        std::optional<double> prismConstant, height;
    };
    struct Pending {
        ImportedSight sight;
        RecordedPosition position;
        std::optional<Target> target = {};
        QString stationId = {};
        double above = 0;  // the point lies so far above what was aimed at
        bool hasDirection = false, isDeleted = false;
    };
    // Each of these three: false when the tag is none of its own.
    bool ReadMeasurement(QStringView name, QStringView text) {
        TargetReading& reading = fRecord.sight.reading;
        if (name == "HorizontalCircle"_L1 && fInPointRecord) {
            reading.direction = fBook.Number(text);
            fRecord.hasDirection = true;
        } else if (name == "VerticalCircle"_L1 || name == "RawVerticalCircle"_L1) {
            reading.vertical = fBook.Number(text);
        } else if (name == "EDMDistance"_L1 || name == "RawEDMDistance"_L1) {
            reading.distance = fBook.Length(text);
        } else if (name == "LeftRightOffset"_L1) {
            reading.aside = fBook.Length(text).value_or(0);
        } else if (name == "InOutOffset"_L1) {
            reading.along = fBook.Length(text).value_or(0);
        } else if (name == "DownUpOffset"_L1) {
            fRecord.above = fBook.Length(text).value_or(0);
        } else if (name == "TargetID"_L1) {
            fRecord.target = fTargets.value(XmlName(text));
        } else if (name == "StationID"_L1) {
            fRecord.stationId = XmlName(text);
        } else {
            return false;
        }
        return true;
    }

    bool ReadDescription(QStringView name, QStringView text) {
        if (name == "Name"_L1) {
            if (!fInPointRecord || !fRecord.sight.nr.isEmpty()) EndRecord();
            fRecord.sight.nr = XmlName(text);
        } else if (name == "Code"_L1 || name == "Description1"_L1) {
            fRecord.sight.code = XmlName(text).left(kCodeSize);
        } else if (name == "Deleted"_L1) {
            fRecord.isDeleted = text.trimmed() == u"true";
        } else if (name == "Classification"_L1) {
            fRecord.sight.isReference = text.trimmed() == u"BackSight";
        } else if (name == "North"_L1) {
            fRecord.position.X = fBook.Length(text);
        } else if (name == "East"_L1) {
            fRecord.position.Y = fBook.Length(text);
        } else if (name == "Elevation"_L1) {
            fRecord.position.H = fBook.Length(text);
        } else {
            return false;
        }
        return true;
    }

    bool ReadSetUp(QStringView name, QStringView text) {
        if (name == "StationName"_L1) {
            EndRecord();
            StandOn(std::exchange(fStationId, {})).nr = XmlName(text);
        } else if (name == "TheodoliteHeight"_L1) {
            fBook.InstrumentIsAt(fBook.Length(text));
        } else if (name == "PrismConstant"_L1) {
            fTargets[fTargetId].prismConstant = fBook.Length(text);
        } else if (name == "TargetHeight"_L1) {
            fTargets[fTargetId].height = fBook.Length(text);
        } else {
            return false;
        }
        return true;
    }

    // Sights name their station, whose record may stand anywhere.
    ImportedStation& StandOn(const QString& id) {
        if (const auto known = fStations.constFind(id); known != fStations.cend()) {
            fBook.GoOnAt(*known);
            return *fBook.Station();
        }
        if (!id.isEmpty()) fStations[id] = fBook.stations.size();
        return fBook.Begin({});
    }

    void StoreJobXmlObservation() {
        if (!fRecord.hasDirection) return;
        if (!fRecord.stationId.isEmpty()) StandOn(fRecord.stationId);
        if (fRecord.target) {
            if (auto& distance = fRecord.sight.reading.distance) *distance += fRecord.target->prismConstant.value_or(0);
            fTargetHeight = fRecord.target->height;
        }
        if (fTargetHeight) fRecord.sight.reading.targetHeight = *fTargetHeight - fRecord.above;
        fBook.Add(std::move(fRecord.sight));
    }

    void StoreJobXmlPoint() {
        if (fRecord.position.X) fBook.AddPoint(fRecord.sight.nr, fRecord.sight.code, fRecord.position);
    }

    FieldImport& fBook;
    Pending fRecord;
    bool fInPointRecord = false, fInFeatures = false;
    QHash<QString, Target> fTargets;
    QHash<QString, size_t> fStations;
    QString fTargetId, fStationId;  // of what is being described
    std::optional<double> fTargetHeight;
};

}  // namespace

void ParseJobXmlFile(const QByteArray& file, FieldImport& book) {
    JobXmlParser parser(book);
    EachXmlTag(file, book, [&](const XmlTag& tag) { parser.ReadTag(tag); });
    parser.EndRecord();
}

}  // namespace fieldor
