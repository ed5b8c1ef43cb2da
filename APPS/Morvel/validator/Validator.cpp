#include "APPS/Morvel/validator/Validator.h"

#include <QDir>
#include <QUrl>
#include <QXmlStreamReader>
#include <xercesc/framework/LocalFileInputSource.hpp>
#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/framework/URLInputSource.hpp>
#include <xercesc/framework/XMLPScanToken.hpp>
#include <xercesc/parsers/SAXParser.hpp>
#include <xercesc/sax/ErrorHandler.hpp>
#include <xercesc/sax/SAXParseException.hpp>
#include <xercesc/util/SecurityManager.hpp>
#include <xercesc/util/XMLEntityResolver.hpp>

#include "COMMON/Misc/settings/Language.h"
#include "PLATFORM/system/Progress.h"

using namespace Qt::StringLiterals;
using misc::GetTranslatedMessage;
namespace xml = xercesc;

namespace morvel {
namespace {

QString TextOf(const XMLCh* text) { return text ? QString::fromUtf16(text) : QString(); }
const XMLCh* XmlText(const QString& text) { return reinterpret_cast<const XMLCh*>(text.utf16()); }

QFileInfoList SchemasIn(const QString& folder) { return QDir(folder).entryInfoList({u"*.xsd"_s}, QDir::Files); }

QString TargetNamespaceOf(const QString& schema) {
    QFile file(schema);
    if (!file.open(QIODevice::ReadOnly)) return {};
    QXmlStreamReader reader(&file);
    return reader.readNextStartElement() ? reader.attributes().value("targetNamespace"_L1).toString() : QString();
}

class Library {
public:
    Library() { xml::XMLPlatformUtils::Initialize(); }
    Library(const Library&) = delete;
    ~Library() { xml::XMLPlatformUtils::Terminate(); }
};

class SchemaFinder : public xml::XMLEntityResolver {
public:
    SchemaFinder(QString document, QString folder, QString mirror)
        : fDocument(std::move(document)), fFolder(std::move(folder)), fMirror(std::move(mirror)) {}

    xml::InputSource* resolveEntity(xml::XMLResourceIdentifier* wanted) override {
        if (wanted->getResourceIdentifierType() == xml::XMLResourceIdentifier::ExternalEntity)
            return new xml::MemBufInputSource(nullptr, 0, "");
        const QString location = TextOf(wanted->getSystemId()), base = TextOf(wanted->getBaseURI());
        const bool isNamedByDocument = base.isEmpty() || base == fDocument;
        const QUrl from =
            IsWeb(QUrl(base)) ? QUrl(base) : QUrl::fromLocalFile(isNamedByDocument ? fFolder + u'/' : base);
        const QUrl url = from.resolved(QUrl(location));

        QString file = IsWeb(url) ? fMirror + u'/' + url.host() + url.path() : url.toLocalFile();
        if (!QFileInfo(file).isFile()) file = InFolder(url.fileName(), TextOf(wanted->getNameSpace()));
        if (!file.isEmpty()) return new xml::LocalFileInputSource(XmlText(QDir::cleanPath(file)));
        return IsWeb(url) ? new xml::URLInputSource(xml::XMLURL(XmlText(url.toString()))) : nullptr;
    }

private:
    static bool IsWeb(const QUrl& url) { return url.scheme() == u"http" || url.scheme() == u"https"; }

    QString InFolder(const QString& name, const QString& nameSpace) const {
        const QFileInfoList schemas = SchemasIn(fFolder);
        for (const QFileInfo& schema : schemas)
            if (schema.fileName().compare(name, Qt::CaseInsensitive) == 0) return schema.filePath();
        for (const QFileInfo& schema : schemas)
            if (!nameSpace.isEmpty() && TargetNamespaceOf(schema.filePath()) == nameSpace) return schema.filePath();
        return {};
    }

    const QString fDocument, fFolder, fMirror;
};

class ErrorList : public xml::ErrorHandler {
public:
    explicit ErrorList(QString document) : fDocument(std::move(document)) {}

    void warning(const xml::SAXParseException&) override {}
    void error(const xml::SAXParseException& e) override {
        const QString file = TextOf(e.getSystemId()), reason = TextOf(e.getMessage());
        if (file == fDocument) return errors.push_back({qint64(e.getLineNumber()), {}, reason});
        errors.push_back({0, u"%1:%2"_s.arg(file, QString::number(e.getLineNumber())), reason});  // of a schema
    }
    void fatalError(const xml::SAXParseException& e) override { error(e); }
    void resetErrors() override {}

    std::vector<XmlError> errors;

private:
    const QString fDocument;
};

// A few lines of entities can grow to gigabytes. The import's reader refuses them, and no file without a DTD has any.
std::optional<XmlError> FindGrowingEntity(const QString& path) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly)) return std::nullopt;
    QXmlStreamReader reader(&file);
    bool hasEntities = false;
    while (!reader.atEnd() && !reader.isStartElement()) {
        reader.readNext();
        hasEntities |= !reader.entityDeclarations().isEmpty();
    }
    while (hasEntities && !reader.atEnd()) reader.readNext();
    if (!hasEntities || !reader.hasError()) return std::nullopt;
    return XmlError{reader.lineNumber(), {}, reader.errorString()};
}

// Piece by piece, so that the user can stop it.
void Scan(xml::SAXParser& parser, const xml::InputSource& source) {
    platform::Progress progress(u"Walidacja"_s);
    xml::XMLPScanToken token;
    for (bool goesOn = parser.parseFirst(source, token); goesOn; goesOn = parser.parseNext(token)) progress.Step();
}

void AddSourceTexts(std::vector<XmlError>& errors, const QString& path) {
    constexpr int kLongest = 300;  // some files are one line
    QMultiMap<qint64, XmlError*> byLine;
    for (XmlError& error : errors)
        if (error.Line > 0) byLine.insert(error.Line, &error);
    QFile file(path);
    if (byLine.isEmpty() || !file.open(QIODevice::ReadOnly)) return;
    for (qint64 line = 1; line <= byLine.lastKey() && !file.atEnd(); ++line) {
        const QByteArray text = file.readLine();
        if (!byLine.contains(line)) continue;
        const QString beginning = QString::fromUtf8(text.trimmed().left(kLongest));
        for (XmlError* error : byLine.values(line)) error->SourceText = beginning;
    }
}

QString Label(const char* key, const QString& polish) { return GetTranslatedMessage(key, polish) + u": "_s; }

}  // namespace

bool HoldsSchemas(const QString& folder) { return !SchemasIn(folder).isEmpty(); }

XmlValidation ValidateXmlFile(const QString& path, const QString& schemaFolder, const QString& mirrorFolder) {
    const QString document = QDir::cleanPath(QFileInfo(path).absoluteFilePath());
    if (!QFileInfo(document).isFile() || !QFileInfo(document).isReadable()) return {};
    if (const auto error = FindGrowingEntity(document)) return {true, {*error}};
    const Library library;
    SchemaFinder finder(document, QDir(schemaFolder).absolutePath(), QDir(mirrorFolder).absolutePath());
    ErrorList found(document);
    xml::SecurityManager limits;
    try {
        xml::SAXParser parser;
        parser.setValidationScheme(xml::SAXParser::Val_Always);
        parser.setDoNamespaces(true);
        parser.setDoSchema(true);
        parser.setHandleMultipleImports(true);
        parser.setLoadExternalDTD(false);
        parser.setDisableDefaultEntityResolution(true);
        parser.setSecurityManager(&limits);
        parser.setXMLEntityResolver(&finder);
        parser.setErrorHandler(&found);
        Scan(parser, xml::LocalFileInputSource(XmlText(document)));
    } catch (const xml::XMLException&) {
        return {};
    } catch (const xml::SAXException&) {
        return {};
    }
    AddSourceTexts(found.errors, document);
    return {true, std::move(found.errors)};
}

QString XmlValidation::Messages() const {
    if (!IsLoaded) return GetTranslatedMessage(u"msgFileNotLoaded"_s, u"Nie udało się wczytać pliku."_s);
    if (IsValid()) return GetTranslatedMessage(u"msgNoSyntaxErrors"_s, u"Nie znaleziono błędów składniowych."_s);
    const QString line = Label("msgLineNumber", u"Numer wiersza"_s), text = Label("msgSourceText", u"Tekst źródłowy"_s),
                  reason = Label("msgErrorReason", u"Przyczyna błędu"_s);
    QStringList lines{GetTranslatedMessage(u"msgSyntaxErrorsFound"_s, u"Znaleziono błędy składniowe."_s),
                      {},
                      Label("msgErrorsCount", u"Liczba błędów"_s) + QString::number(Errors.size()),
                      {},
                      Label("msgErrorList", u"Lista błędów"_s)};
    int number = 0;
    for (const XmlError& error : Errors)
        lines << QString::number(++number) + u'.' << line + QString::number(error.Line) << text << error.SourceText
              << reason + error.Reason << QString();
    return lines.join(u'\n');
}

}  // namespace morvel
