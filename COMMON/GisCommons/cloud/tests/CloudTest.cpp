#include <gtest/gtest.h>

#include <QProcess>
#include <QSslKey>

#include "COMMON/GisCommons/cloud/CloudClip.h"
#include "COMMON/Misc/settings/AppIni.h"
#include "COMMON/Misc/text/WindowsFiles.h"
#include "PLATFORM/testing/LocalServer.h"
#include "PLATFORM/testing/Print.h"
#include "PLATFORM/text/TextFile.h"

using namespace gis;

namespace {

struct Cloud : testing::Test {
    const QTemporaryDir dir;
    platform::LocalServer server;
    QByteArray answer;

    Cloud() {
        misc::AppIniWriteString("Cloud", "Address", server.Address() + "/cloud");
        server.Answer = [this](const auto&) { return answer; };
    }
};

// Of a server on this machine whose certificate nobody has signed.
QSslConfiguration SelfSigned(const QTemporaryDir& dir) {
    const QString path = dir.filePath("server.pem");
    QProcess openssl;
    openssl.setStandardOutputFile(path);
    openssl.startCommand(
        "openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -keyout - -subj /CN=test "
        "-addext subjectAltName=IP:127.0.0.1");
    EXPECT_TRUE(openssl.waitForFinished());
    const QByteArray pem = misc::LoadTextFileToStr(path).value_or(QString()).toLatin1();
    QSslConfiguration tls = QSslConfiguration::defaultConfiguration();
    tls.setLocalCertificate(QSslCertificate(pem));
    tls.setPrivateKey(QSslKey(pem, QSsl::Ec));
    tls.setPeerVerifyMode(QSslSocket::VerifyNone);
    return tls;
}

}  // namespace

TEST_F(Cloud, TheKeyGoesOnlyToAServerThatProvesItsName) {
    const QSslConfiguration tls = SelfSigned(dir);
    platform::LocalServer secure(tls);
    secure.Answer = [](const auto&) { return "token=t"; };
    misc::AppIniWriteString("Cloud", "Address", secure.Address());
    EXPECT_FALSE(CloudGetToken("Pointra", "secret"));
    EXPECT_TRUE(secure.heard.empty());

    const QSslConfiguration usual = QSslConfiguration::defaultConfiguration();
    QSslConfiguration trusting = usual;
    trusting.addCaCertificate(tls.localCertificate());
    QSslConfiguration::setDefaultConfiguration(trusting);
    EXPECT_EQ(CloudGetToken("Pointra", "secret").value_or("refused"), "t");
    QSslConfiguration::setDefaultConfiguration(usual);
}

TEST_F(Cloud, TheFileWithTheKeyIsItsUsersAlone) {
    misc::AppIniWriteString("Cloud", "Key", "secret");
    QFile ini(misc::GetAppIniFileName());
    ASSERT_TRUE(ini.setPermissions(ini.permissions() | QFile::ReadGroup | QFile::ReadOther));
    EXPECT_EQ(CloudUserKey(), "secret");
    misc::AppIniWriteString("Other", "Saved", "later");
    EXPECT_FALSE(QFile::permissions(ini.fileName()).testAnyFlags(QFile::ReadGroup | QFile::ReadOther));
}

TEST_F(Cloud, NothingIsSentWithoutAnAddressOrInTheClear) {
    for (const char* address : {"", "http://example.invalid/cloud/", "ftp://127.0.0.1/"}) {
        misc::AppIniWriteString("Cloud", "Address", address);
        EXPECT_TRUE(CloudGetToken("Pointra", "secret").error().contains("usługi Halvane Cloud")) << address;
    }
    misc::AppIniWriteString("Cloud", "Address", "example.invalid/cloud");
    EXPECT_EQ(*CloudAddress(), "https://example.invalid/cloud/");
}

TEST_F(Cloud, AsksForTheToken) {
    answer = "user=jan|token=a(b==|files=x\r\n";
    EXPECT_EQ(*CloudGetToken("Pointra", "secret"), "a(b==");
    answer = "user=";
    EXPECT_EQ(*CloudGetToken("Pointra", "secret"), "");
    EXPECT_EQ(server.heard[0].path, "/cloud/info.php");
    EXPECT_TRUE(
        server.heard[0].body.contains("name=\"key\"\r\nContent-Type: text/plain\r\n"
                                      "Content-Transfer-Encoding: quoted-printable\r\n\r\nsecret\r\n--1294"));
    EXPECT_NE(server.heard[0].body, server.heard[1].body);
    server.Answer = {};
    EXPECT_FALSE(CloudGetToken("Pointra", "secret"));
}

TEST_F(Cloud, LongLinesComeBackWhole) {
    const QString text = QString(60, u'a') + "\r\n" + QString(70, u'ż') + "\r\nm²\r\n";
    ASSERT_TRUE(platform::WriteNotes(dir.filePath("up"), text));
    answer = "ok";
    ASSERT_EQ(*CloudUploadFile("t", dir.filePath("up")), "ok");
    const QByteArray content = server.heard[0].body.mid(server.heard[0].body.indexOf("binary\r\n\r\n") + 10);
    EXPECT_EQ(content.indexOf("\r\n"), 76);
    answer = content.left(content.indexOf("\r\n--"));
    ASSERT_TRUE(CloudDownloadFile("t", "up", dir.filePath("down")));
    EXPECT_EQ(*misc::LoadTextFileToStr(dir.filePath("down")), text);

    answer = "!!!%%%no_file";
    EXPECT_EQ(CloudDownloadFile("t", "up", dir.filePath("down")).error(), "Halvane Cloud: no_file");
    EXPECT_EQ(*misc::LoadTextFileToStr(dir.filePath("down")), text);
}
