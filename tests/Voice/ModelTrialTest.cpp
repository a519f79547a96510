/*
 * Checks that a damaged model file is refused, and that a file which has passed once is recognised
 * later without another trial.
 */
#include "Voice/ModelTrial.h"
#include "Speech.h"

#include <gtest/gtest.h>

#include <QDateTime>
#include <QTemporaryDir>

class ModelTrialTest : public testing::Test {
protected:
    bool passes(const QByteArray &model) {
        saveFile(path, model);
        return ModelTrial::isPassed(path, preferences);
    }

    const QByteArray sound = contentOf(Speech::model());
    QTemporaryDir folder;
    const QString path = folder.filePath("model.bin");
    Preferences preferences{folder.filePath("preferences.ini")};
};

TEST_F(ModelTrialTest, RefusesADamagedModelWithoutHarm) {
    // The model has to be longer than the largest of these numbers, as chopped() can't take away
    // more than there is.
    for (const qsizetype missing : {1, 1'000, 300'000, 1'000'000, 1'600'000, 2'000'000, 2'088'330})
        EXPECT_FALSE(passes(sound.chopped(missing))) << missing;
    // Puts 2,147,483,647, the largest signed 32-bit number, in place of each of the first 14
    // numbers in turn.
    for (int number = 0; number < 14; ++number) // with which it begins
        EXPECT_FALSE(passes(QByteArray(sound).replace(4 * number, 4, "\xff\xff\xff\x7f", 4))) << number;
}

TEST_F(ModelTrialTest, TriesAFileThatHasPassedNoSecondTime) {
    ASSERT_TRUE(passes(sound));
    const QDateTime time = QFileInfo(path).lastModified();
    // Zeros would fail a trial, so passing with the old size and time shows that none took place.
    saveFile(path, QByteArray(sound.size(), 0));
    QFile file(path);
    ASSERT_TRUE(file.open(QFile::ReadWrite) && file.setFileTime(time, QFile::FileModificationTime));
    file.close();
    preferences.load(); // as after a restart
    EXPECT_TRUE(ModelTrial::isPassed(path, preferences));
    EXPECT_FALSE(passes(QByteArray(sound.size() + 1, 0))) << "it is another file";
}
