#include "COMMON/Misc/text/WindowsFiles.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QTemporaryDir>

#include "PLATFORM/text/TextFile.h"

namespace misc {
namespace {

TEST(Files, HaveTheirNamesCut) {
    const struct {
        const char *path, *base, *without;
    } cases[] = {
        {"C:\\Mapy\\plan.dgn", "plan", "C:\\Mapy\\plan"},
        {"/mapy.2024/plan", "plan", "/mapy.2024/plan"},
        {"a.txt.txt", "a", "a"},
        {"a.b.c", "a.b", "a.b"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(ExtractFileBaseName(c.path), c.base);
        EXPECT_EQ(RemoveFileExt(c.path), c.without);
    }
    EXPECT_EQ(RemoveDoubleBackslashes(u"\\\\\\serwer\\\\mapy\\a"_qs), u"\\\\serwer\\mapy\\a"_qs);
    EXPECT_EQ(RemoveDoubleBackslashes(u"C:\\\\mapy"_qs), u"C:\\mapy"_qs);
}

TEST(Files, AreListedByAMask) {
    const QTemporaryDir folder;
    for (const auto name : {"B.DWG", "a.dwg", "c.dgn", ".d.dwg"})
        ASSERT_TRUE(platform::WriteFile(folder.filePath(name), {}));
    const QString mask = folder.path() + u"/*.dwg"_qs;
    EXPECT_EQ(ListFiles(mask, ListedAs::Name, Hidden::Skipped), QStringList({"a.dwg", "B.DWG"}));
    EXPECT_EQ(ListFiles(mask, ListedAs::Name).size(), 3);
    EXPECT_EQ(ListFiles(folder.path() + u"/*.*"_qs, ListedAs::BaseName, Hidden::Skipped), QStringList({"a", "B", "c"}));
    EXPECT_EQ(ListFiles(folder.path() + u"/c*"_qs, ListedAs::Path), QStringList(folder.filePath(u"c.dgn"_qs)));
}

TEST(Files, HoldTexts) {
    const QTemporaryDir folder;
    const QString path = folder.filePath(u"a.txt"_qs);
    const auto bytes = [&] {
        QFile file(path);
        return file.open(QIODevice::ReadOnly) ? file.readAll() : "?";
    };
    EXPECT_EQ(LoadTextFileToStr(path), QString());
    ASSERT_TRUE(SaveTextFile(u"żółw\n"_qs, path));
    EXPECT_EQ(bytes(), "\xBF\xF3\xB3w\n");
    ASSERT_TRUE(SaveStrToTextFile(path, u"ż\nb\r\n\nc"_qs));
    EXPECT_EQ(bytes(), "\xBF\r\nb\r\n\r\nc\r\n");
    EXPECT_EQ(LoadTextFileToStr(path), u"ż\r\nb\r\n\r\nc\r\n"_qs);
    ASSERT_TRUE(platform::WriteFile(path, "\xEF\xBB\xBF\xC5\xBC"));
    EXPECT_EQ(LoadTextFileToStr(path), u"ż\r\n"_qs);
    EXPECT_FALSE(SaveTextFile(u"Ж"_qs, path));
    EXPECT_FALSE(SaveTextFile(u"a"_qs, folder.filePath(u"brak/a.txt"_qs)));
    EXPECT_FALSE(LoadTextFileToStr(folder.path()));
    EXPECT_NE(UniqueTempFileName(), UniqueTempFileName());
}

}  // namespace
}  // namespace misc
