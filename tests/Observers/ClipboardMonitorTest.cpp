#include "Observers/ClipboardMonitor.h"
#include "ObserverTest.h"

#include <QClipboard>
#include <QGuiApplication>

class ClipboardMonitorTest : public ObserverTest {
protected:
    void copy(const QString &text) {
        const int before = clipboard.changeCount();
        QGuiApplication::clipboard()->setText(text);
        waitUntil([&] { return clipboard.changeCount() > before; });
        settle();
    }

    static QByteArray message(const QByteArray &content, const QByteArray &type) {
        return R"({"method":"create","dataType":"clipBoard","content":")" + content + R"(","contentType":")" + type +
               "\"}";
    }

    Clipboard clipboard;
    ClipboardMonitor monitor{hub, clock, main, clipboard};
};

TEST_F(ClipboardMonitorTest, SendsEachNewTextOnce) {
    copy("before the start");
    monitor.start();
    log.take();
    for (const char *text : {"  hello\n", "hello", " \n", "12345"})
        copy(text);
    EXPECT_EQ(take(), QList<QByteArray>({message("hello", "text"), message("12345", "others")}));
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("hello")) << line.constData();

    monitor.stop();
    copy("after the end");
    EXPECT_EQ(take(), QList<QByteArray>());
}

TEST_F(ClipboardMonitorTest, KeepsTheDevicesOwnTextToItself) {
    monitor.start();
    monitor.ignoreClipboardFor(2500ms, "from the device ");
    copy("from the device");
    clock.advance(2499ms);
    copy("too soon");
    clock.advance(1ms);
    copy("from the device"); // comes back, as in a Wayland session behind an emoji
    EXPECT_EQ(take(), QList<QByteArray>());
    copy("mine");
    EXPECT_EQ(take(), QList<QByteArray>({message("mine", "text")}));
}

TEST(ClipboardText, IsClassified) {
    const struct {
        const char *text, *type;
    } cases[] = {
        {"https://example.com/a?b=c", "link"},
        {"http://example.com", "link"},
        {"HTTP://example.com", "text"},
        {"ftp://example.com", "text"},
        {"https://", "text"},
        {"https://example.com and more", "text"},
        {"let x = foo(a[0]);", "code"}, // a word and six signs
        {"let x = foo(a)", "text"},     // a word and three signs
        {"<b>\n</b>\n", "code"},        // signs and a closing tag
        {"if (a) return true", "code"}, // three words
        {"Hello, world", "text"},
        {"Привет", "text"},
        {"12345", "others"},
        {"---", "others"},
    };
    for (const auto &[text, type] : cases)
        EXPECT_EQ(classifyClipboardText(text), type) << text;
}
