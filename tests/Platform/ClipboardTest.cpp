#include "Platform/Windows/Clipboard.h"
#include "Base/MainQueue.h"
#include "support/OtherProgram.h"
#include "support/TestClock.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QThread>

#include <csignal>

class ClipboardTest : public testing::Test {
protected:
    // What can be read when somebody has copied something.
    QString read() {
        EXPECT_TRUE(waitUntil([&] { return changes > 0; }));
        settle();
        changes = 0;
        return clipboard.text();
    }

    MainQueue main;
    Clipboard clipboard;
    int changes = 0;
    Subscription subscription = clipboard.changes.add(main, [&] { ++changes; });
};

TEST_F(ClipboardTest, ReadsWhatAnotherProgramCopies) {
    OtherProgram other("other");
    for (const QByteArray &text :
         {QByteArray("hello"), QByteArray("héllo 😀"), QByteArray("héllo 😀"), QByteArray(3'000'000, 'x')}) {
        other.tell("copy " + text);
        EXPECT_TRUE(read() == QString::fromUtf8(text));
    }
}

TEST_F(ClipboardTest, ReadsWhatItWasGivenAndNothingThatIsNoText) {
    clipboard.setText("from the device");
    EXPECT_EQ(read(), "from the device");
    const auto picture = new QMimeData;
    picture->setData("image/png", "...");
    QGuiApplication::clipboard()->setMimeData(picture);
    EXPECT_EQ(read(), "");
}

TEST_F(ClipboardTest, GoesOnAfterAProgramThatHangs) {
    OtherProgram other("other");
    other.tell("copy and hang");
    ASSERT_TRUE(waitUntil([&] { return clipboard.changeCount() == 1; }));
    QThread::msleep(100); // it is being asked now
    clipboard.setText("next");
    EXPECT_EQ(read(), "next");
    kill(pid_t(other.processId()), SIGCONT);
}
