/*
 * Checks the expansion of Android sparse images into raw ones. The first test compares the result
 * with that of simg2img; the others build small images from hex, where expand() returns either the
 * raw bytes or the error text, so that one table can hold both. Damaged input and a file size
 * limit must end in an error or a result, not in a crash.
 */
#include "Updates/MediaTek/SparseImage.h"
#include "support/PrintTo.h"
#include "support/TestUpdates.h"
#include "Updates/UpdateRun.h"

#include <gtest/gtest.h>

#include <csignal>
#include <random>
#include <sys/resource.h>
#include <sys/stat.h>

using namespace TestUpdates;

class SparseImageTest : public testing::Test {
protected:
    // All in hex. `sizes` are those of the two kinds of headers and of a block; `count` is the number of chunks.
    static QByteArray image(const QByteArray &sizes, const QByteArray &count, const QByteArray &chunks) {
        // Numbers are little-endian: `count` is the lowest byte of a 32-bit field, filled up by
        // the zeros after it. The total number of blocks is left at 0 even for images that expand
        // to something.
        return QByteArray::fromHex("3AFF26ED 01000000" + sizes + "00000000" + count + "000000 00000000" + chunks);
    }

    // The raw image, or the error.
    QByteArray expand(const QByteArray &sparse) {
        files.write("a.img", sparse);
        try {
            expandSparseImage(files.path() + "/a.img", raw);
            return contentOf(raw);
        } catch (const UpdateError &error) {
            return error.description.toUtf8();
        }
    }

    const TestFiles files{};
    const QString raw = files.path() + "/raw";
    // A file header of 28 bytes, chunk headers of 12 and blocks of 4.
    const QByteArray plain = "1C00 0C00 04000000";
    // A raw chunk, a checksum, a fill that says it has no data, and one that nobody cares about; all with longer
    // headers.
    const QByteArray everyKind = image("2000 1000 04000000", "04",
                                       "EEEEEEEE C1CA0000 01000000 14000000 EEEEEEEE 61626364"
                                       "C4CA0000 00000000 14000000 EEEEEEEE 99999999"
                                       "C2CA0000 02000000 00000000 EEEEEEEE 7778797A"
                                       "C3CA0000 01000000 10000000 EEEEEEEE");
};

TEST_F(SparseImageTest, BecomesWhatAndroidsOwnToolMakesOfItWithHolesLeftAsHoles) {
    const QByteArray hole(8 << 20, 0);
    // The data comes to about 2.2 MiB beside two holes of 8 MiB. The fill is 300 blocks of 4096
    // bytes, the block size that img2simg uses by default.
    files.write("plain", noise(1 << 20) + hole + QByteArray("fill").repeated(300 << 10) + noise(4096) + hole);
    ASSERT_TRUE(shell(files.path(), "img2simg plain sparse; simg2img sparse theirs"));
    EXPECT_FALSE(isSparseImage(files.path() + "/plain"));
    EXPECT_TRUE(isSparseImage(files.path() + "/sparse"));

    EXPECT_TRUE(expand(contentOf(files.path() + "/sparse")) == contentOf(files.path() + "/theirs"));
    struct stat status;
    stat(qPrintable(raw), &status);
    // st_blocks counts units of 512 bytes. Writing out even one of the holes would exceed the
    // bound.
    EXPECT_LT(status.st_blocks * 512, hole.size());
}

TEST_F(SparseImageTest, IsReadChunkByChunkOrRefused) {
    const QByteArray bad = "a.img: bad sparse header", truncated = "a.img: truncated sparse image";
    // everyKind gives 4 raw bytes, 2 fill blocks of "wxyz" and 4 zeros for the chunk nobody cares
    // about, 16 in all. Among the bad ones, a raw chunk claims 2 blocks, or 8 bytes, but has 16 -
    // 12 = 4. The two huge chunks come to nearly 2^63 bytes each, so only their sum exceeds a
    // signed 64-bit size.
    const std::pair<QByteArray, QByteArray> cases[] = {
        {everyKind, QByteArray("abcdwxyzwxyz\0\0\0\0", 16)},
        {image(plain, "00", ""), ""},
        {QByteArray(28, 'x'), "a.img: not a sparse image"},
        {image("1400 0C00 04000000", "00", ""), bad},
        {image("1C00 0C00 00000000", "00", ""), bad},
        {image(plain, "01", "C1CA0000 02000000 10000000 61626364"), bad},
        {image(plain, "01", "C4CA0000 00000000 08000000"), bad},
        {image("1C00 0C00 FFFFFFFF", "02", QByteArray("C3CA0000 FFFFFF7F 0C000000").repeated(2)), bad},
        {image(plain, "01", "C1CA0000 01000000 10000000 6162"), truncated},
        {image(plain, "01", "C4CA0000 00000000 10000000 99"), truncated},
        {image(plain, "01", ""), truncated},
        {image(plain, "01", "C5CA0000 00000000 0C000000"), "a.img: unknown chunk type 0xCAC5"},
    };
    for (const auto &[sparse, result] : cases)
        EXPECT_EQ(expand(sparse), result) << sparse.toHex().constData();
}

TEST_F(SparseImageTest, MutatedOrTooLargeForTheDiskEndsCleanly) {
    rlimit before;
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit smallDisk{1 << 16, before.rlim_max};
    // Without this, writing past the limit would end the process by signal; ignored, it makes the
    // write fail with "File too large".
    signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &smallDisk);

    // 0x10000 blocks of 4 bytes are 256 KiB, four times the limit of 64 KiB.
    const QByteArray tooLarge = expand(image(plain, "01", "C2CA0000 00000100 10000000 61626364"));
    std::minstd_rand random;
    int refused = 0;
    for (int round = 0; round < 500; ++round) {
        QByteArray mutant = everyKind;
        for (int change = 0; change <= round % 3; ++change)
            mutant[random() % mutant.size()] = char(random());
        refused += expand(mutant).startsWith("a.img: ");
    }
    // The limit holds for the whole process, so it is lifted before the expectations can report
    // anything.
    setrlimit(RLIMIT_FSIZE, &before);
    EXPECT_EQ(tooLarge, "File too large");
    EXPECT_GT(refused, 0);
}
