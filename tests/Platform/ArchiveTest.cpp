#include "Platform/Files/Archive.h"
#include "support/PrintTo.h"
#include "support/TestUpdates.h"

#include <gtest/gtest.h>

using namespace TestUpdates;

class ArchiveTest : public testing::Test {
protected:
    // `script` makes "../archive" in a folder that holds the files below.
    QString unpack(const QString &script) {
        EXPECT_TRUE(shell(files.path(), "rm -rf archive out; mkdir out; cd in; " + script));
        return unpackArchive(files.path() + "/archive", out);
    }

    const TestFiles files{{"in/fw/größe.img", noise(600'000)},
                          {"in/fw/._größe.img", "x"},
                          {"in/__MACOSX/fw/a.img", "x"},
                          {"secret", "secret"}};
    const QString out = files.path() + "/out";
};

TEST_F(ArchiveTest, GivesFilesProgramsAndLinksButNotWhatMacOSAdds) {
    ASSERT_TRUE(shell(files.path(), "cd in; echo >tool; chmod 4755 tool; ln tool same; ln -s ../tool fw/link"));
    for (const char *script : {"zip -qry -fz ../a.zip .; mv ../a.zip ../archive", "tar czf ../archive ."}) {
        EXPECT_EQ(unpack(script), "");
        EXPECT_TRUE(contentOf(out + "/fw/größe.img") == noise(600'000));
        EXPECT_TRUE(shell(out, "test -x fw/link -a -h fw/link -a -x same -a ! -u tool -a ! -x fw/größe.img"));
        EXPECT_TRUE(shell(out, "test ! -e __MACOSX -a ! -e fw/._größe.img"));
    }
}

TEST_F(ArchiveTest, ThatLeadsOutOfItsFolderOrIsDamagedIsRefused) {
    for (const char *script : {
             "echo evil >x; tar cPf ../archive --transform s,x,../secret, x",
             "tar cPf ../archive --transform s,x,$PWD/../secret, x",
             "ln -s ../secret up; tar cf ../archive up",
             "ln -s .. parent; tar cf ../archive parent --transform s,^x,parent/secret, x",
             "ln -s . here; ln -s here/.. round; tar cf ../archive here round",
             "ln x y; tar cPf ../archive --transform s,^x,../secret,RS x y",
             "mkfifo pipe; tar cf ../archive pipe",
             "zip -qr - fw | head -c 300000 >../archive",
             "zip -qr0 ../a.zip fw; printf damage | dd of=../a.zip seek=600 conv=notrunc status=none; mv ../a.zip "
             "../archive",
             "echo '<html>' >../archive",
         }) {
        EXPECT_NE(unpack(script), "") << script;
        EXPECT_EQ(contentOf(files.path() + "/secret"), "secret") << script;
    }
}
