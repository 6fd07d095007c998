#include "core/reporting/installer_signature.h"

#include "core/services/product.h"

#include <QFile>
#include <QThread>

#include <memory>
#include <openssl/evp.h>

namespace {

constexpr int kSignatureSize = 64;

struct Release {
    void operator()(EVP_MD_CTX* context) const { EVP_MD_CTX_free(context); }
    void operator()(EVP_PKEY* key) const { EVP_PKEY_free(key); }
};
using Context = std::unique_ptr<EVP_MD_CTX, Release>;
using Key = std::unique_ptr<EVP_PKEY, Release>;

const uchar* bytes(const QByteArray& array) {
    return reinterpret_cast<const uchar*>(array.constData());
}

/// The SHA-256 of the next `size` bytes; empty when there are fewer, or when the thread is to end.
QByteArray hashOf(QFile& file, qint64 size) {
    constexpr qint64 kChunkSize = 1 << 20;
    const Context context(EVP_MD_CTX_new());
    if (!context || EVP_DigestInit_ex(context.get(), EVP_sha256(), nullptr) != 1)
        return {};
    while (size > 0 && !QThread::currentThread()->isInterruptionRequested()) {
        const QByteArray chunk = file.read(qMin(size, kChunkSize));
        if (chunk.isEmpty() || EVP_DigestUpdate(context.get(), chunk.constData(), size_t(chunk.size())) != 1)
            return {};
        size -= chunk.size();
    }
    if (size > 0)
        return {};
    QByteArray hash(EVP_MD_size(EVP_sha256()), 0);
    return EVP_DigestFinal_ex(context.get(), reinterpret_cast<uchar*>(hash.data()), nullptr) == 1 ? hash : QByteArray();
}

bool isSignatureOf(const QByteArray& text, const QByteArray& signature, const QByteArray& publisherKey) {
    const Key key(
        EVP_PKEY_new_raw_public_key(EVP_PKEY_ED25519, nullptr, bytes(publisherKey), size_t(publisherKey.size())));
    const Context context(EVP_MD_CTX_new());
    return key && context && EVP_DigestVerifyInit(context.get(), nullptr, nullptr, nullptr, key.get()) == 1 &&
           EVP_DigestVerify(context.get(), bytes(signature), size_t(signature.size()), bytes(text),
                            size_t(text.size())) == 1;
}

} // namespace

bool isSignedInstaller(const QString& path, int versionNumber, const QByteArray& publisherKey) {
    QFile file(path);
    if (!file.open(QIODevice::ReadOnly) || file.size() <= kSignatureSize)
        return false;
    const QByteArray hash = hashOf(file, file.size() - kSignatureSize);
    const QByteArray signature = file.read(kSignatureSize);
    if (hash.isEmpty() || signature.size() != kSignatureSize)
        return false;
    // The version keeps an old installer, once signed, from being passed off as a new one.
    const QByteArray text =
        QByteArray(Product::name) + '\n' + QByteArray::number(versionNumber) + '\n' + hash.toHex() + '\n';
    return isSignatureOf(text, signature, publisherKey);
}
