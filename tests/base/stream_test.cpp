/*
 * Tests file streams and path lookup on a real file system, in a temporary folder that goes away
 * after each test. Writing goes to a new stream, and the target changes at the commit, so
 * failures, abandoned streams and killed processes must leave the old bytes and no stray files.
 * Reading must survive replacement and truncation of the open file. The last group resolves paths
 * with foreign separators, letter case and drives, and rewrites relative ones for a drawing that
 * moves to another folder.
 */
#include "kit/base/file_search.h"
#include "kit/base/system_services.h"

#include <QDir>
#include <QTemporaryDir>
#include <gtest/gtest.h>

#include <cerrno>
#include <csignal>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <utime.h>

namespace {

// Copies the bytes out before the stream is closed, since contents() only refers to memory of the
// stream.
QByteArray bytesOf(const QString& path) {
    const OdStreamBufPtr stream = odOpenFile(path);
    return {reinterpret_cast<const char*>(stream->contents().data()), int(stream->length())};
}

class Files : public testing::Test {
protected:
    // Hidden files are listed too, so that a leftover with a leading dot is counted.
    QStringList entries() const { return QDir(folder.path()).entryList(QDir::Files | QDir::Hidden); }

    // Has to be declared before target, which is initialised from its path.
    QTemporaryDir folder;
    // The quote, blank, bar and Chinese letter check that names are passed on unchanged.
    const QString target = folder.filePath("a\" b|图.dwg");
};

TEST_F(Files, TheOldFileStaysUntilTheCommit) {
    odReplaceFile(target, "old");
    // This stream is dropped without a commit, which must discard both its text and its working
    // file.
    odCreateFile(target)->write(QByteArray("abandoned"));
    const OdStreamBufPtr stream = odCreateFile(target);
    stream->write(QByteArray("new text"));
    stream->seek(0);
    // Overwrites only the first letter, so the rest of the earlier write must remain: "new text"
    // becomes "New text".
    stream->write(QByteArray("N"));
    EXPECT_EQ(bytesOf(target), "old");
    stream->commit();
    EXPECT_EQ(bytesOf(target), "New text");
    EXPECT_EQ(entries().size(), 1);
}

TEST_F(Files, ReplacingKeepsPermissionsAndLinks) {
    odReplaceFile(target, "old");
    // These rights are 0640, unlike the 0644 a new file gets under the common umask of 022, so a
    // replacement that forgot to copy them would show.
    QFile::setPermissions(target, QFile::ReadOwner | QFile::WriteOwner | QFile::ReadGroup);
    const auto permissions = QFile::permissions(target);
    const QString link = folder.filePath("link");
    QFile::link(target, link);
    // Writing through the link must replace the file it leads to and leave the link itself in
    // place.
    odReplaceFile(link, "new");
    EXPECT_TRUE(QFileInfo(link).isSymLink());
    EXPECT_EQ(bytesOf(target), "new");
    EXPECT_EQ(QFile::permissions(target), permissions);
}

TEST_F(Files, ReplacingKeepsAccessListsAndTakesNoneFromTheFolder) {
    // Owner, user 1234, group, mask, others: as the system stores them.
    const auto list = [](char mask) {
        const std::pair<char, char> entries[] = {{0x01, 6}, {0x02, 4}, {0x04, 0}, {0x10, mask}, {0x20, 0}};
        // A version of 4 bytes comes first, then 8 bytes for each entry: tag and rights in two
        // bytes each, low byte first, and an id in four. User 1234 is 0x04D2, and entries without
        // an id carry FF bytes. The total of 4 + 5 * 8 = 44 bytes fits the buffer below.
        QByteArray bytes("\2\0\0\0", 4);
        for (const auto& [tag, rights] : entries)
            bytes += QByteArray{}.append(tag).append('\0').append(rights).append('\0') +
                     (tag == 0x02 ? QByteArray("\xD2\x04\0\0", 4) : QByteArray(4, '\xFF'));
        return bytes;
    };
    const auto listOf = [](const QString& path) {
        char bytes[100];
        const ssize_t size = getxattr(qPrintable(path), "system.posix_acl_access", bytes, sizeof bytes);
        // A missing list is reported as -1, which becomes an empty array here.
        return QByteArray(bytes, int(std::max<ssize_t>(size, 0)));
    };
    const QString plain = folder.filePath("plain");
    odReplaceFile(target, "old");
    odReplaceFile(plain, "old");
    // The masks differ so that the file's own list cannot be mistaken for the folder's.
    const QByteArray own = list(4), ofFolder = list(6);
    // Some file systems keep no access lists, and there the test has nothing to check.
    if (setxattr(qPrintable(target), "system.posix_acl_access", own.data(), own.size(), 0) != 0)
        GTEST_SKIP() << "no access lists in " << qPrintable(folder.path());
    // New files in the folder inherit this list. It is set after both files exist, so plain has
    // none, and a replacement made as a new file must not bring one in.
    setxattr(qPrintable(folder.path()), "system.posix_acl_default", ofFolder.data(), ofFolder.size(), 0);
    for (const QString& path : {target, plain})
        odReplaceFile(path, "new");
    EXPECT_EQ(listOf(target), own);
    EXPECT_EQ(listOf(plain), "");
}

TEST_F(Files, AFullDiskRaisesAndLosesNothing) {
    odReplaceFile(target, "old");
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    // Only the soft limit is lowered, because a process without privileges could not raise the
    // hard one again.
    const rlimit tiny{100, before.rlim_max};
    // Exceeding the limit would end the process by default. With the signal ignored, the write
    // fails with EFBIG instead.
    signal(SIGXFSZ, SIG_IGN);
    // The small one only fails when it is flushed.
    for (const int size : {200, 1 << 20}) {
        setrlimit(RLIMIT_FSIZE, &tiny);
        try {
            odReplaceFile(target, QByteArray(size, 'x'));
            ADD_FAILURE() << "no error";
        } catch (const OdError& error) {
            EXPECT_TRUE(error.description().endsWith(qt_error_string(EFBIG))) << error.what();
        }
        // Lifted before the checks, so that they run without the limit.
        setrlimit(RLIMIT_FSIZE, &before);
        EXPECT_EQ(bytesOf(target), "old");
        EXPECT_EQ(entries().size(), 1);
    }
}

TEST_F(Files, TheLongestNamesHaveRoomForNoSuffixAndAreWrittenAllTheSame) {
    // 83 letters of 3 bytes and the 4 of the extension make 253 bytes, and common file systems
    // allow 255. A working name built by appending a longer suffix would not fit.
    const QString longest = folder.filePath(QString(83, QChar(u'图')) + ".dwg");
    // The first round creates the file and the second replaces it.
    for (const QByteArray text : {"first", "second"}) {
        odReplaceFile(longest, text);
        EXPECT_EQ(bytesOf(longest), text);
        EXPECT_EQ(entries().size(), 1);
    }
}

TEST_F(Files, AKilledWriterLeavesTheOldFile) {
    odReplaceFile(target, "old");
    const auto writeAndDie = [&] {
        const OdStreamBufPtr stream = odCreateFile(target);
        stream->write(QByteArray(1 << 20, 'x'));
        // This signal cannot be caught, so no destructor runs and the unfinished file has to
        // vanish without help from the program.
        raise(SIGKILL);
    };
    // Runs the writer in a child process, and the checks below look at the folder it left.
    EXPECT_EXIT(writeAndDie(), testing::KilledBySignal(SIGKILL), "");
    EXPECT_EQ(bytesOf(target), "old");
    EXPECT_EQ(entries().size(), 1);
}

TEST_F(Files, AFileThatIsCutWhileOpenReadsAsZerosAndSaysSo) {
    odReplaceFile(target, QByteArray(3 << 20, 'x'));
    const OdStreamBufPtr stream = odOpenFile(target);
    EXPECT_NO_THROW(stream->requireIntact());
    // Touching pages of a mapping beyond the new end normally raises a bus error. The stream must
    // give zeros there instead, so exactly 5000 letters remain.
    ASSERT_TRUE(QFile::resize(target, 5000));
    EXPECT_EQ(std::count(stream->contents().begin(), stream->contents().end(), 'x'), 5000);
    // The length is restored, so comparing sizes would notice nothing, yet the loss must still be
    // reported.
    ASSERT_TRUE(QFile::resize(target, 3 << 20));
    EXPECT_THROW(stream->requireIntact(), OdError);
}

TEST_F(Files, OtherBusErrorsReachTheirHandler) {
    odReplaceFile(target, QByteArray(3 << 20, 'x'));
    const auto touchLostPage = [&] {
        // Ends the child with a code that the byte returned below cannot produce, as that would be
        // 0 or the letter x, which is 120.
        signal(SIGBUS, [](int) { _exit(7); });
        const OdStreamBufPtr stream = odOpenFile(target);
        QFile other(target);
        other.open(QIODevice::ReadWrite);
        // A mapping that does not belong to the stream, so its bus error is not the stream's to
        // repair.
        const uchar* bytes = other.map(0, other.size());
        other.resize(0);
        // Reads 1 MiB into a mapping whose file is now empty, which raises the signal while the
        // stream is still open.
        _exit(bytes[1 << 20]);
    };
    EXPECT_EXIT(touchLostPage(), testing::ExitedWithCode(7), "");
}

TEST_F(Files, WhatIsNoFileIsRefused) {
    EXPECT_THROW(odOpenFile(target), OdError_FileNotFound);
    EXPECT_THROW(odOpenFile(folder.path()), OdError_CantOpenFile);
    // A device that delivers zeros without end could not be read as a whole.
    EXPECT_THROW(odOpenFile("/dev/zero"), OdError_CantOpenFile);
    EXPECT_THROW(odCreateFile(folder.filePath("missing/a")), OdError_CantOpenFile);
    // Opening a pipe for writing normally waits for a reader, so it has to be refused without that
    // wait.
    ASSERT_EQ(mkfifo(qPrintable(folder.filePath("pipe")), 0600), 0);
    EXPECT_THROW(odCreateFile(folder.filePath("pipe")), OdError_CantOpenFile);
}

TEST_F(Files, ContentsSurviveDroppedPagesAndAReplacedFile) {
    // An empty file, one smaller than a page and one of many pages.
    for (const int size : {0, 10, 3 << 20}) {
        const QByteArray bytes(size, 'x');
        odReplaceFile(target, bytes);
        const OdStreamBufPtr stream = odOpenFile(target);
        // The open stream must keep giving the bytes of the file it opened, even when its pages
        // are dropped and have to be fetched again.
        odReplaceFile(target, "other");
        stream->dropPages(stream->contents());
        // Asks for 5 bytes more than there are, so the returned count is checked along with the
        // contents.
        QByteArray read(size + 5, 0);
        read.truncate(int(stream->read(read.data(), read.size())));
        EXPECT_TRUE(read == bytes) << size;
        EXPECT_THROW(stream->seek(size + 1), OdError);
    }
}

TEST_F(Files, AFileThatTellsNoSizeIsReadToItsEnd) {
    // Files under /proc report a length of 0 although they have text, so the length cannot decide
    // how much to read.
    EXPECT_TRUE(bytesOf("/proc/self/status").contains("Threads:"));
}

TEST_F(Files, OpeningForWritingKeepsTheOldBytes) {
    odReplaceFile(target, "12345");
    // Unlike odCreateFile, this mode starts from the existing bytes, so two letters over "12345"
    // leave "ab345".
    const OdStreamBufPtr stream = odSystemServices()->createFile(target, Oda::kFileReadWrite);
    stream->write(QByteArray("ab"));
    stream->commit();
    EXPECT_EQ(bytesOf(target), "ab345");
}

TEST_F(Files, ForeignPathsAreFound) {
    QDir(folder.path()).mkpath("Plans/Refs");
    // Two files whose names differ only in case, one in Plans and one in its subfolder, show which
    // place wins.
    const QString plans = folder.filePath("Plans"), inner = plans + "/Refs/Wall.DWG", beside = plans + "/wall.dwg";
    odReplaceFile(inner, "");
    odReplaceFile(beside, "");
    const QString moved = plans + "/Refs/Stairs.dwg";
    odReplaceFile(moved, "");
    // Relative paths are followed from the search folder, ignoring case and the kind of slash. For
    // an absolute path from elsewhere the bare name is tried before longer endings: Wall.dwg is
    // found directly in Plans, while stairs.dwg is not there and is found as refs/stairs.dwg. A
    // folder such as refs does not count as a file.
    const std::pair<QString, QString> cases[] = {{"refs\\WALL.dwg", inner},
                                                 {"..\\PLANS\\refs\\wall.dwg", inner},
                                                 {"C:\\Work\\Refs\\Wall.dwg", beside},
                                                 {"\\\\server\\share\\WALL.DWG", beside},
                                                 {"D:\\Job 7\\refs\\stairs.dwg", moved},
                                                 {inner.toUpper(), inner},
                                                 {"refs", ""},
                                                 {"door.dwg", ""},
                                                 {"", ""}};
    // The first search folder does not exist and must simply be passed over.
    for (const auto& [path, expected] : cases)
        EXPECT_EQ(odFindFile(path, {folder.filePath("none"), plans}).toStdString(), expected.toStdString());
}

TEST_F(Files, AFileThatComesAfterTheFirstLookIsFound) {
    const utimbuf longAgo{1, 1};
    // With the folder's time set far back, adding a file is sure to change it. A listing
    // remembered from the failed lookup must then not hide the new file.
    utime(qPrintable(folder.path()), &longAgo);
    EXPECT_EQ(odFindFile("door.dwg", {folder.path()}), "");
    const QString door = folder.filePath("Door.DWG");
    odReplaceFile(door, "");
    EXPECT_EQ(odFindFile("door.dwg", {folder.path()}), door);
}

TEST_F(Files, RelativePathsLeadToTheSameFileFromAnotherFolder) {
    for (const char* name : {"Plans/Refs", "Copies/new"})
        QDir(folder.path()).mkpath(name);
    const QString plans = folder.filePath("Plans"), copies = folder.filePath("Copies/new"), link = folder.filePath("l");
    odReplaceFile(plans + "/Refs/Wall.dwg", "");
    QFile::link(copies, link);
    // From Copies/new it takes two steps up to reach Plans, so Refs/Wall.dwg becomes
    // ../../Plans/Refs/Wall.dwg. The kind of slash and a leading dot are kept, and missing files
    // are rewritten as well. For old\refs\wall.dwg the existing file in Refs is found by the end
    // of its path. Absolute paths, shares, web addresses and empty paths stay as they are.
    const std::pair<QString, QString> cases[] = {{"Refs/Wall.dwg", "../../Plans/Refs/Wall.dwg"},
                                                 {".\\refs\\Wall", "..\\..\\Plans\\refs\\Wall"},
                                                 {"Wall.dwg", "../../Plans/Wall.dwg"},
                                                 {"old\\refs\\wall.dwg", "..\\..\\Plans\\Refs\\wall.dwg"},
                                                 {"..\\missing.png", "..\\..\\missing.png"},
                                                 {".\\..\\Copies\\new\\logo.png", ".\\logo.png"},
                                                 {"C:\\Work\\logo.png", "C:\\Work\\logo.png"},
                                                 {"\\\\server\\share\\logo.png", "\\\\server\\share\\logo.png"},
                                                 {"/Plans/Refs/Wall.dwg", "/Plans/Refs/Wall.dwg"},
                                                 {"https://example.org/logo.png", "https://example.org/logo.png"},
                                                 {"", ""}};
    for (const auto& [path, expected] : cases) {
        EXPECT_EQ(odMovedPath(path, plans, copies).toStdString(), expected.toStdString());
        // The link sits one level higher than the folder it leads to, so counting steps from its
        // own path would give one too few.
        EXPECT_EQ(odMovedPath(path, plans, link).toStdString(), expected.toStdString());
        // Both names lead to the same folder, so nothing needs rewriting.
        EXPECT_EQ(odMovedPath(path, copies, link).toStdString(), path.toStdString());
    }
}

TEST(MemoryStream, WritingOverlapsAndExtends) {
    const OdStreamBufPtr stream = odMemoryStream(QByteArray("abc"));
    // X replaces the c at offset 2 and Y extends the stream by one byte.
    stream->seek(2);
    stream->write(QByteArray("XY"));
    EXPECT_EQ(std::string(stream->contents().begin(), stream->contents().end()), "abXY");
}

} // namespace
