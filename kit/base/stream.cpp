/*
 * Provides byte streams over memory, over a file for reading, and over a file that is written
 * anew. The first two share reading and seeking, which work on whatever span contents() returns; a
 * large input file is mapped where possible, others are copied into memory. The writer collects
 * its bytes in a temporary file that takes the place of the target only in commit(), so a stream
 * dropped before that leaves the old file alone.
 */
#include "kit/base/stream.h"

#include "kit/base/arena.h"
#include "kit/base/file_mapping_p.h"

#include <QFileInfo>
#include <QSaveFile>
#include <QUuid>

#include <algorithm>
#include <cerrno>
#include <optional>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#ifdef __linux__
#include <linux/limits.h>
#include <sys/xattr.h>
#endif

namespace {

/// Below this size reading is quicker than mapping.
constexpr qint64 kSmallestMapping = 256 * 1024;

OdError fileError(OdResult code, const QString& fileName, const QString& reason) {
    return {code, OdString::format("%ls \"%ls\": %ls", {odResultText(code), fileName, reason})};
}

/// A stream whose bytes are all at hand.
class ContentsStream : public OdStreamBuf {
public:
    explicit ContentsStream(const OdString& fileName) : m_fileName(fileName) {}

    OdString fileName() const override { return m_fileName; }
    uint64_t length() override { return contents().size(); }
    uint64_t tell() const override { return m_position; }

    // The end itself is a valid position, but nothing behind it is: MemoryStream::write() would
    // otherwise leave a gap.
    void seek(uint64_t position) override {
        if (position > length())
            throw OdError(eEndOfFile);
        m_position = position;
    }

    // Returns less than asked at the end: of 10 bytes, a read of 4 at position 8 yields 2 and the
    // next one 0.
    size_t read(void* buffer, size_t size) override {
        const OdSpan<const uint8_t> part = contents().subspan(m_position, size);
        std::copy(part.begin(), part.end(), static_cast<uint8_t*>(buffer));
        m_position += part.size();
        return part.size();
    }

protected:
    size_t m_position = 0;

private:
    OdString m_fileName;
};

class MemoryStream : public ContentsStream {
public:
    explicit MemoryStream(OdSpan<const uint8_t> bytes) : ContentsStream({}), m_bytes(bytes.begin(), bytes.end()) {}

    OdSpan<const uint8_t> contents() override { return m_bytes; }

    // Overwrites first and then grows: 4 bytes at position 8 of 10 make the length 12. Growing may
    // move the bytes, so a span from contents() must not be kept across a write.
    void write(const void* data, size_t size) override {
        m_bytes.resize(std::max(m_bytes.size(), m_position + size));
        std::copy_n(static_cast<const uint8_t*>(data), size, m_bytes.data() + m_position);
        m_position += size;
    }

private:
    std::vector<uint8_t> m_bytes;
};

class InputFile : public ContentsStream {
public:
    explicit InputFile(const OdString& fileName) : ContentsStream(fileName), m_file(fileName) {
        if (!m_file.exists())
            throw OdError_FileNotFound(fileName);
        if (isDevice())
            throw OdError_CantOpenFile(fileName, "Not a regular file");
        if (!m_file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
            throw OdError_CantOpenFile(fileName, m_file.errorString());
        if (!map())
            readAll();
    }

    OdSpan<const uint8_t> contents() override { return m_mapping ? m_mapping->bytes() : m_copy; }
    void write(const void*, size_t) override { throw OdError(eNotOpenForWrite); }

    void dropPages(OdSpan<const uint8_t> part) override {
        if (m_mapping)
            m_mapping->dropPages(part);
    }

    // Bytes in `m_copy` can no longer change; a mapping still depends on the file, whose present
    // size must not be below the mapped length.
    void requireIntact() override {
        if (m_mapping && (m_mapping->hasLostPages() || uint64_t(m_file.size()) < length()))
            throw fileError(eFileReadError, fileName(), "The file was cut short while it was read");
    }

private:
    /// A device may never end.
    bool isDevice() const {
        // stat() follows links, so a link to a device counts too. When it fails, as for a Qt
        // resource, the answer is no and open() decides.
        struct stat status;
        return stat(QFile::encodeName(m_file.fileName()).constData(), &status) == 0 &&
               (S_ISCHR(status.st_mode) || S_ISBLK(status.st_mode));
    }

    bool map() {
        const qint64 size = m_file.size();
        const bool isResource = m_file.handle() < 0;
        // An empty span means that mapping failed; the reset sends contents() to `m_copy`, which
        // readAll() then fills.
        if (!isResource && size >= kSmallestMapping && m_mapping.emplace(m_file.handle(), size).bytes().empty())
            m_mapping.reset();
        return m_mapping.has_value();
    }

    /// Pipes and some file systems tell no true size, so this reads until nothing comes.
    void readAll() {
        size_t filled = 0;
        // The spare byte lets a file of the stated size end without growing the buffer: for 1000
        // bytes the first read may fill 1000 of 1001, and the next returns 0. A stated size of 0
        // starts with 1 byte and grows to 4098 once that is filled.
        m_copy.resize(size_t(m_file.size()) + 1);
        while (const qint64 count = m_file.read(reinterpret_cast<char*>(&m_copy[filled]), m_copy.size() - filled)) {
            if (count < 0)
                throw fileError(eFileReadError, fileName(), m_file.errorString());
            filled += size_t(count);
            if (filled == m_copy.size())
                m_copy.resize(2 * filled + 4096);
        }
        m_copy.resize(filled);
        m_file.close();
    }

    QFile m_file;
    std::optional<FileMapping> m_mapping;
    OdHugeVector<uint8_t> m_copy;
};

/// The name under which a file is written. QSaveFile adds a suffix, for which the longest names have no room.
QString writableName(const QString& fileName) {
    constexpr int kLongestName = 255, kSuffix = 7;
    const QFileInfo target(fileName);
    // Counted in encoded bytes, not characters: 248 + 7 still fits, while 249 gets a made-up name
    // in the same folder, which takeName() replaces after the commit.
    return QFile::encodeName(target.fileName()).size() + kSuffix <= kLongestName
               ? fileName
               : target.path() + '/' + QUuid::createUuid().toString(QUuid::WithoutBraces);
}

/// Qt copies the mode alone, and a new file may have got a list from its folder.
void copyAccessList(const QString& from, int to) {
#ifdef __linux__
    constexpr char kList[] = "system.posix_acl_access";
    const QByteArray path = QFile::encodeName(from);
    QByteArray list(XATTR_SIZE_MAX, Qt::Uninitialized);
    // When the old file has no list, one that the new file inherited must go; any other error
    // leaves the new file as it is.
    const ssize_t size = getxattr(path.constData(), kList, list.data(), size_t(list.size()));
    if (size >= 0)
        fsetxattr(to, kList, list.constData(), size_t(size), 0);
    else if (errno == ENODATA)
        fremovexattr(to, kList);
#endif
}

class ReplacingFile : public OdStreamBuf {
public:
    explicit ReplacingFile(const OdString& fileName) : m_fileName(fileName), m_file(writableName(fileName)) {
        const QFileInfo target(fileName);
        // The rename would put a file in the place of a device or a pipe.
        if (target.exists() && !target.isFile())
            throw OdError_CantOpenFile(fileName, "Not a regular file");
        if (!m_file.open(QIODevice::WriteOnly))
            throw OdError_CantOpenFile(fileName, m_file.errorString());
        // Others of the group keep their access. Not being allowed to arrange that is no reason not to save.
        if (target.exists()) {
            // As a rule only root may give a file to another owner; -1 keeps the owner and changes
            // the group alone.
            std::ignore = fchown(m_file.handle(), geteuid() == 0 ? target.ownerId() : uid_t(-1), target.groupId());
            copyAccessList(fileName, m_file.handle());
        }
    }

    OdString fileName() const override { return m_fileName; }
    uint64_t length() override { return m_length; }
    uint64_t tell() const override { return uint64_t(m_file.pos()); }
    size_t read(void*, size_t) override { throw OdError(eNotApplicable); }
    OdSpan<const uint8_t> contents() override { throw OdError(eNotApplicable); }

    void seek(uint64_t position) override {
        if (position > m_length)
            throw OdError(eEndOfFile);
        requireOpen();
        attempt([&] { return m_file.seek(qint64(position)); });
    }

    void write(const void* data, size_t size) override {
        requireOpen();
        attempt(
            [&] { return size == 0 || m_file.write(static_cast<const char*>(data), qint64(size)) == qint64(size); });
        // Rewriting an earlier part doesn't lengthen the file: after 100 bytes, a seek to 10 and 4
        // more, tell() is 14 and the length stays 100.
        m_length = std::max(m_length, tell());
#ifdef __linux__
        // The disk works while we do, which leaves commit() little to wait for.
        if (m_length - m_handedToDisk >= (4 << 20)) {
            // Starts the writing without waiting for its end and promises nothing, so commit()
            // still needs fsync().
            sync_file_range(m_file.handle(), off_t(m_handedToDisk), off_t(m_length - m_handedToDisk),
                            SYNC_FILE_RANGE_WRITE);
            m_handedToDisk = m_length;
        }
#endif
    }

    // The order matters: Qt's buffer goes to the system, the system's to the disk, and only then
    // does the rename show the new file, lest a crash leave a half-written one under the target's
    // name. Repeating it after success does nothing; after a failure it raises again.
    void commit() override {
        if (m_state == Committed)
            return;
        requireOpen();
        // QSaveFile::commit() overlooks a failure of these two, which is where a full disk often shows.
        attempt([&] { return m_file.flush(); });
        if (fsync(m_file.handle()) != 0 && errno != EINVAL && errno != ENOTSUP)
            fail(qt_error_string(errno));
        attempt([&] { return m_file.commit(); });
        if (m_file.fileName() != m_fileName)
            attempt([&] { return takeName(); });
        m_state = Committed;
    }

private:
    void requireOpen() const {
        if (m_state != Open)
            throw OdError(m_state == Failed ? eFileWriteError : eNotOpenForWrite);
    }

    // Runs one step and turns its failure into an exception. Clearing `errno` first keeps an older
    // error out of the message. The byte written as a probe can't reach the target, since fail()
    // bars every later commit().
    template <class Work> void attempt(Work work) {
        errno = 0;
        if (work())
            return;
        // A full disk cuts a write short without a word. The next one tells.
        if (errno == 0 && m_file.isOpen())
            std::ignore = ::write(m_file.handle(), "", 1);
        fail(errno != 0 ? qt_error_string(errno) : m_file.errorString());
    }

    bool takeName() {
        const QFileInfo old(m_fileName);
        if (old.exists())
            QFile::setPermissions(m_file.fileName(), old.permissions());
        // Resolving links replaces the file that a link points to and keeps the link.
        const QString target = old.exists() ? old.canonicalFilePath() : QString(m_fileName);
        if (rename(QFile::encodeName(m_file.fileName()), QFile::encodeName(target)) == 0)
            return true;
        // remove() may change `errno`, from which attempt() makes its message.
        const int reason = errno;
        QFile::remove(m_file.fileName());
        errno = reason;
        return false;
    }

    [[noreturn]] void fail(const QString& reason) {
        m_state = Failed;
        throw fileError(eFileWriteError, fileName(), reason);
    }

    OdString m_fileName;
    QSaveFile m_file;
    uint64_t m_length = 0, m_handedToDisk = 0;
    enum { Open, Failed, Committed } m_state = Open;
};

} // namespace

OdStreamBufPtr odMemoryStream(OdSpan<const uint8_t> bytes) {
    return odCreate<MemoryStream>(bytes);
}

OdStreamBufPtr odMemoryStream(const QByteArray& bytes) {
    return odMemoryStream({reinterpret_cast<const uint8_t*>(bytes.data()), size_t(bytes.size())});
}

OdStreamBufPtr odOpenFile(const OdString& fileName) {
    return odCreate<InputFile>(fileName);
}

OdStreamBufPtr odCreateFile(const OdString& fileName) {
    return odCreate<ReplacingFile>(fileName);
}

// When write() raises, commit() is not reached and the old contents stay.
void odReplaceFile(const OdString& fileName, const QByteArray& bytes) {
    const OdStreamBufPtr file = odCreateFile(fileName);
    file->write(bytes);
    file->commit();
}
