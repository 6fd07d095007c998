#pragma once

#include "kit/base/rx_object.h"
#include "kit/base/span.h"

#include <cstdint>

/// Bytes with a position and a file name. One thread at a time; the bytes of contents() may be read by many.
class OdStreamBuf : public OdRxObject {
    OD_RX_CLASS(OdStreamBuf, OdRxObject, "OdStreamBuf");

    virtual OdString fileName() const = 0;
    virtual uint64_t length() = 0;
    virtual uint64_t tell() const = 0;
    /// Counted from the start; raises eEndOfFile behind the end.
    virtual void seek(uint64_t position) = 0;

    /// Returns how many bytes there were.
    virtual size_t read(void* buffer, size_t size) = 0;
    /// Raises eFileWriteError (a full disk) or eNotOpenForWrite.
    virtual void write(const void* data, size_t size) = 0;
    void write(OdSpan<const uint8_t> bytes) { write(bytes.data(), bytes.size()); }
    void write(const QByteArray& bytes) { write(bytes.constData(), size_t(bytes.size())); }

    /// All bytes, mapped or read in one go, whatever the position. Valid until the next write or the stream's end.
    /// Nothing may be read behind them.
    virtual OdSpan<const uint8_t> contents() = 0;
    /// Tells that a part of contents() has been dealt with, so that its memory can go. It stays readable.
    /// Safe to call from any thread.
    virtual void dropPages(OdSpan<const uint8_t> /*part*/) {}
    /// To be called after reading. Raises eFileReadError if the file has lost bytes meanwhile, which read as zeros.
    virtual void requireIntact() {}

    /// Makes what was written the file's content. A stream that ends without it leaves no trace.
    virtual void commit() {}
};

using OdStreamBufPtr = OdSmartPtr<OdStreamBuf>;

/// A stream in memory that can be read and written, positioned at its start.
OdStreamBufPtr odMemoryStream(OdSpan<const uint8_t> bytes = {});
OdStreamBufPtr odMemoryStream(const QByteArray& bytes);

/// Opens a file, or a resource when the name begins with ":", for reading.
/// Raises OdError_FileNotFound or OdError_CantOpenFile.
OdStreamBufPtr odOpenFile(const OdString& fileName);

/// The one way to make or replace a file: bytes go to a new file beside the target, which commit() flushes and
/// renames over it. Permissions and access lists are kept and symbolic links followed. The stream can seek, but not be
/// read. Raises OdError_CantOpenFile.
OdStreamBufPtr odCreateFile(const OdString& fileName);

/// odCreateFile(), write and commit in one call.
void odReplaceFile(const OdString& fileName, const QByteArray& bytes);
