/*
 * Checks how a firmware folder becomes a plan of partitions to write and to erase. planOf() stores
 * a scatter file beside the images, builds the plan and turns it, or its error, into one line of
 * text. The cases cover a usable scatter file, the fallback to image names, refused names and
 * random damage. The last test expands the sparse images of a finished plan.
 */
#include "Updates/MediaTek/PartitionPlan.h"
#include "support/PrintTo.h"
#include "support/TestUpdates.h"

#include <gtest/gtest.h>

#include <random>

class PartitionPlanTest : public testing::Test {
protected:
    static QByteArray block(const QByteArray &partition, const QByteArray &file, const QByteArray &download = "true") {
        return "- partition_index: SYS0\r\n  partition_name: " + partition + "\r\n  file_name: " + file +
               "\r\n  is_download: " + download + "\r\n";
    }

    // "PARTITION=FILE … | ERASED …", or the error.
    QString planOf(const QByteArray &scatter) {
        files.write("fw/MT6765_Android_Scatter.TXT", scatter);
        try {
            const PartitionPlan plan = buildPartitionPlan(folder, [](const QString &) {});
            QStringList words;
            for (const auto &entry : plan.queue) {
                // Runs for each planned file, so every test that uses planOf() also checks that no
                // path leaves the folder.
                EXPECT_EQ(QFileInfo(entry.file).path(), folder);
                words += entry.partition + '=' + QFileInfo(entry.file).fileName();
            }
            return (words << "|" << plan.eraseTargets).join(' ');
        } catch (const UpdateError &error) {
            return error.description;
        }
    }

    // The secret lies one level above fw, so that "../secret" names a file that exists. The folder
    // is searched for before any scatter file is written, so the images alone must lead to fw and
    // not to a.
    const TestFiles files{{"a/other.img", "x"},     {"fw/boot.img", "x"},        {"fw/Super.IMG", "x"},
                          {"fw/userdata.img", "x"}, {"fw/preloader_a.bin", "x"}, {"secret", "x"}};
    const QString folder = findFirmwareFolder(files.path());
    // One block for each outcome: super and boot_a are written, metadata has no download and is
    // erased, boot_b and the missing logo are left alone, and UserData is erased although an image
    // for it exists. The preloader does not enter the queue.
    const QByteArray usual = block("preloader", "preloader_a.bin") + block("super", "Super.IMG", "TRUE") +
                             block("metadata", "none", "false") + block("boot_a", "boot.img") +
                             block("boot_b", "boot.img", "false") + block("logo", "missing.bin") +
                             block("UserData", "userdata.img");
};

TEST_F(PartitionPlanTest, FollowsTheScatterFileElseTheImagesNames) {
    const QString byName = "Super=Super.IMG boot=boot.img | userdata", refused = "The package holds an unusable name: ";
    // Bare carriage returns also end lines. An empty scatter file, or one with the byte FF, which
    // UTF-8 never contains, gives the plan by image names.
    const std::pair<QByteArray, QString> cases[] = {
        {usual, "super=Super.IMG boot_a=boot.img | metadata userdata"},
        {QByteArray(usual).replace("\r\n", "\r"), "super=Super.IMG boot_a=boot.img | metadata userdata"},
        {block("boot", "boot.img"), "boot=boot.img |"},
        {"", byName},
        {usual + "\xFF\n", byName},
        {block("boot", "../secret"), refused + "../secret"},
        {block("boot,super", "boot.img"), refused + "boot,super"},
        {block("--help", "boot.img"), refused + "--help"},
    };
    for (const auto &[scatter, plan] : cases)
        EXPECT_EQ(planOf(scatter), plan);
}

TEST_F(PartitionPlanTest, APreloaderThatTheToolWouldTakeForTwoFilesIsRefused) {
    files.write("fw/preloader,b.bin", "EMMC_BOOT");
    EXPECT_EQ(planOf(usual), "The flasher can't be given a path with a comma: " + folder + "/preloader,b.bin");
}

TEST_F(PartitionPlanTest, AMutatedScatterFileNeverLeadsOutOfTheFolderOrWritesTheUsersData) {
    // The length is given because the text contains a null byte, at which it would otherwise end.
    const QByteArray mischief("-:,/. \r\n\0\xC3", 10);
    std::minstd_rand random;
    for (int round = 0; round < 200; ++round) {
        QByteArray mutant = usual;
        // Replaces zero, one or two bytes with one, so the text grows, keeps its length or
        // shrinks.
        for (int change = 0; change < 4; ++change)
            mutant.replace(random() % mutant.size(), random() % 3, mischief.mid(random() % mischief.size(), 1));
        EXPECT_FALSE(planOf(mutant).split(' ').contains("userdata=userdata.img", Qt::CaseInsensitive));
    }
}

TEST_F(PartitionPlanTest, SparseImagesOfOneStemGetARawFileEach) {
    // A header for blocks of 4 bytes and one fill chunk of one block. Its size of 16 is 12 bytes
    // of chunk header and the 4 bytes appended below, so each file expands to those 4 bytes.
    const QByteArray filledWith = QByteArray::fromHex("3AFF26ED 01000000 1C000C00 04000000 01000000 01000000 00000000"
                                                      "C2CA0000 01000000 10000000");
    files.write("fw/boot.img", filledWith + "aaaa");
    files.write("fw/boot.bin", filledWith + "bbbb");
    // boot.img and boot.bin differ only in their suffix, so raw files named by the stem alone
    // would overwrite each other. Super.IMG holds just "x", is not sparse and keeps its content.
    PartitionPlan plan{
        .queue = {{"a", folder + "/boot.img"}, {"b", folder + "/boot.bin"}, {"c", folder + "/Super.IMG"}}};
    expandSparseImages(plan, files.path() + "/raw", [](const QString &) {});
    QByteArray written;
    for (const QString &file : plan.files())
        written += contentOf(file);
    EXPECT_EQ(written, "aaaabbbbx");
    EXPECT_EQ(plan.queue[1].size, 4);
}
