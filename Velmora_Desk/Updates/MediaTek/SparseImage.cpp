#include "Updates/MediaTek/SparseImage.h"

#include "Updates/UpdateRun.h"

#include <QFileInfo>
#include <QtEndian>

#include <limits>

namespace {

constexpr quint32 sparseMagic = 0xED26FF3A;
constexpr qint64 pieceSize = 1 << 18; // stays in the processor's cache between reading and writing

struct FileHeader {
    quint32_le magic;
    quint16_le majorVersion, minorVersion;
    quint16_le fileHeaderSize, chunkHeaderSize;
    quint32_le blockSize, totalBlocks, totalChunks, checksum;
};

struct ChunkHeader {
    enum Type : quint16 { Raw = 0xCAC1, Fill = 0xCAC2, DontCare = 0xCAC3, Crc32 = 0xCAC4 };

    quint16_le type, reserved;
    quint32_le blocks;
    quint32_le totalSize; // in the sparse file, with the header
};

static_assert(sizeof(FileHeader) == 28 && sizeof(ChunkHeader) == 12);

class Expander {
public:
    Expander(const QString &sparsePath, const QString &rawPath, std::stop_token stop)
        : sparse(sparsePath), raw(rawPath), stop(stop) {}

    void expand() {
        check(sparse.open(QFile::ReadOnly), sparse);
        check(raw.open(QFile::WriteOnly | QFile::Unbuffered), raw);
        const auto header = read<FileHeader>();
        if (header.magic != sparseMagic)
            throw sparseError("not a sparse image");
        if (header.fileHeaderSize < sizeof(FileHeader) || header.chunkHeaderSize < sizeof(ChunkHeader) ||
            header.blockSize == 0)
            throw badHeader();
        skip(header.fileHeaderSize - sizeof(FileHeader));
        for (quint32 chunk = 0; chunk < header.totalChunks; ++chunk)
            expandChunk(header);
        check(raw.resize(offset), raw);
    }

private:
    void expandChunk(const FileHeader &file) {
        const auto chunk = read<ChunkHeader>();
        skip(file.chunkHeaderSize - sizeof(ChunkHeader));
        const qint64 dataSize = qint64(chunk.totalSize) - file.chunkHeaderSize;
        const quint64 length = quint64(chunk.blocks) * file.blockSize;
        if (chunk.type == ChunkHeader::Crc32) {
            if (dataSize < 0)
                throw badHeader();
            return skip(dataSize);
        }
        if (length > quint64(std::numeric_limits<qint64>::max() - offset))
            throw badHeader();

        switch (chunk.type) {
        case ChunkHeader::Raw:
            if (dataSize != qint64(length))
                throw badHeader();
            write(length, [this](qint64 size) { readExactly(piece.data(), size); });
            break;
        case ChunkHeader::Fill:
            if (const auto pattern = read<quint32>()) {
                std::fill_n(piece.begin(), (std::min<qint64>(length, pieceSize) + 3) / 4, pattern);
                write(length, [](qint64) {});
            }
            break;
        case ChunkHeader::DontCare:
            break;
        default:
            throw sparseError(QString::asprintf("unknown chunk type 0x%04X", quint16(chunk.type)));
        }
        offset += qint64(length);
    }

    // Writes piece by piece. Before each, `prepare` gets its size.
    void write(qint64 length, const std::function<void(qint64)> &prepare) {
        check(raw.seek(offset), raw);
        for (; length > 0; length -= pieceSize) {
            if (stop.stop_requested())
                throw UpdateCancelled();
            const qint64 size = std::min(length, pieceSize);
            prepare(size);
            if (raw.write(reinterpret_cast<const char *>(piece.data()), size) != size)
                throw UpdateError{qt_error_string()}; // Qt keeps no reason for a write that was cut short
        }
    }

    template <class T>
    T read() {
        T value;
        readExactly(&value, sizeof value);
        return value;
    }

    void readExactly(void *target, qint64 size) {
        if (sparse.read(static_cast<char *>(target), size) != size)
            throw sparseError("truncated sparse image");
    }

    void skip(qint64 size) {
        if (size > 0 && sparse.skip(size) != size)
            throw sparseError("truncated sparse image");
    }

    static void check(bool hasWorked, const QFile &file) {
        if (!hasWorked)
            throw UpdateError{file.errorString()};
    }

    UpdateError sparseError(const QString &message) const { return {QFileInfo(sparse).fileName() + ": " + message}; }
    UpdateError badHeader() const { return sparseError("bad sparse header"); }

    QFile sparse, raw;
    const std::stop_token stop;
    std::vector<quint32> piece = std::vector<quint32>(pieceSize / 4);
    qint64 offset = 0; // in the raw file
};

} // namespace

bool isSparseImage(const QString &path) {
    QFile file(path);
    const QByteArray start = file.open(QFile::ReadOnly) ? file.read(4) : QByteArray();
    return start.size() == 4 && qFromLittleEndian<quint32>(start.constData()) == sparseMagic;
}

void expandSparseImage(const QString &sparsePath, const QString &rawPath, std::stop_token stop) {
    Expander(sparsePath, rawPath, stop).expand();
}
