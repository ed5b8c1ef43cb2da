// JobXML: a book of records, always in decimal degrees and metres.
#include "APPS/Fieldor/exchange/recorder/formats/Records.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/Xml.h"
#include "APPS/Fieldor/exchange/recorder/formats/xml/XmlLines.h"

namespace fieldor {

using namespace raw;

namespace {

class JobXmlParser {
public:
    explicit JobXmlParser(FieldImport& import) : fImport(import) { import.AnglesAreIn(AngleUnit::Degrees); }

    void ReadTag(const XmlTag& tag) {
        const QStringView name = tag.name;
        if (name == u"PointRecord" || name == u"/PointRecord" || name == u"/Point") {
            EndRecord();
            fInPointRecord = name == u"PointRecord";
        } else if (name == u"TargetRecord") {
            fTargetId = XmlName(XmlLineAttr(tag.attributes, u"ID"));
        } else if (First(name) != u'/' && !tag.text.trimmed().isEmpty()) {
            ReadMeasurement(name, tag.text) || ReadDescription(name, tag.text) || ReadSetUp(name, tag.text);
        }
    }

    void EndRecord() {
        if (!fRecord.isDeleted) {
            StoreJobXmlObservation();
            StoreJobXmlPoint();
        }
        fRecord = {};
    }

private:
    struct Pending {
        ImportedSight sight;
        RecordedPosition position;
        double above = 0;  // the point lies so far above what was aimed at
        bool hasDirection = false, isDeleted = false;
    };
    struct Target {
        std::optional<double> prismConstant, height;
    };

    // Each of these three: false when the tag is none of its own.
    bool ReadMeasurement(QStringView name, QStringView text) {
        TargetReading& reading = fRecord.sight.reading;
        if (name == u"HorizontalCircle" && fInPointRecord) {
            reading.direction = fImport.Number(text);
            fRecord.hasDirection = true;
        } else if (name == u"VerticalCircle" || name == u"RawVerticalCircle") {
            reading.vertical = fImport.Number(text);
        } else if (name == u"EDMDistance" || name == u"RawEDMDistance") {
            reading.distance = fImport.Length(text);
        } else if (name == u"LeftRightOffset") {
            reading.aside = fImport.Length(text).value_or(0);
        } else if (name == u"InOutOffset") {
            reading.along = fImport.Length(text).value_or(0);
        } else if (name == u"DownUpOffset") {
            fRecord.above = fImport.Length(text).value_or(0);
        } else if (name == u"TargetID") {
            AimAt(fTargets.value(XmlName(text)));
        } else {
            return false;
        }
        return true;
    }

    bool ReadDescription(QStringView name, QStringView text) {
        if (name == u"Name") {
            if (!fInPointRecord || !fRecord.sight.nr.isEmpty()) EndRecord();
            fRecord.sight.nr = XmlName(text);
        } else if (name == u"Code" || name == u"Description1") {
            fRecord.sight.code = XmlName(text).left(kCodeSize);
        } else if (name == u"Deleted") {
            fRecord.isDeleted = text.trimmed() == u"true";
        } else if (name == u"Classification") {
            fRecord.sight.isReference = text.trimmed() == u"BackSight";
        } else if (name == u"North") {
            fRecord.position.X = fImport.Length(text);
        } else if (name == u"East") {
            fRecord.position.Y = fImport.Length(text);
        } else if (name == u"Elevation") {
            fRecord.position.H = fImport.Length(text);
        } else {
            return false;
        }
        return true;
    }

    bool ReadSetUp(QStringView name, QStringView text) {
        if (name == u"StationName") {
            EndRecord();
            fImport.Begin(XmlName(text));
        } else if (name == u"TheodoliteHeight" && fImport.Station()) {
            fImport.Station()->instrumentHeight = fImport.Length(text);
        } else if (name == u"PrismConstant") {
            fTargets[fTargetId].prismConstant = fImport.Length(text);
        } else if (name == u"TargetHeight") {
            fTargets[fTargetId].height = fImport.Length(text);
        } else {
            return false;
        }
        return true;
    }

    void AimAt(const Target& target) {
        if (auto& distance = fRecord.sight.reading.distance) *distance += target.prismConstant.value_or(0);
        fTargetHeight = target.height;
    }

    void StoreJobXmlObservation() {
        if (!fRecord.hasDirection) return;
        fRecord.sight.reading.targetHeight =
            fRecord.above == 0 ? fTargetHeight : fTargetHeight.value_or(0) - fRecord.above;
        fImport.Add(fRecord.sight);
    }

    void StoreJobXmlPoint() {
        if (fRecord.position.X) fImport.AddPoint(fRecord.sight.nr, fRecord.sight.code, fRecord.position);
    }

    FieldImport& fImport;
    Pending fRecord;
    bool fInPointRecord = false;
    QHash<QString, Target> fTargets;
    QString fTargetId;  // of the target that is being described
    std::optional<double> fTargetHeight;
};

}  // namespace

void ParseJobXmlFile(const QByteArray& file, FieldImport& import) {
    JobXmlParser parser(import);
    EachXmlTag(file, import, [&](const XmlTag& tag) { parser.ReadTag(tag); });
    parser.EndRecord();
}

}  // namespace fieldor
