#include "Platform/Windows/Clipboard.h"
#include "Base/MainQueue.h"
#include "Platform/Windows/Copied.h"
#include "Platform/Windows/X11Selection.h"
#include "Platform/X11Connection.h"
#include "support/OtherProgram.h"
#include "support/TestClock.h"
#include "support/TestCompositor.h"

#include <gtest/gtest.h>

#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>

#include <future>
#include <thread>

namespace {

// As soon as this is looked at, the person copies something else.
struct CopiedOver : QMimeData {
    explicit CopiedOver(OtherProgram &other) : other(other) {}
    QStringList formats() const override { return {"text/html", "text/plain"}; }
    QVariant retrieveData(const QString &, QMetaType) const override {
        if (isOurs())
            other.tell("copy newer");
        while (isOurs())
            std::this_thread::sleep_for(1ms);
        return "older";
    }
    bool isOurs() const { return x11.isOurs(x11.ownerOf(x11.atom("CLIPBOARD"))); }

    X11Connection x11;
    OtherProgram &other;
};

// Offers a picture, which it then refuses, and a text. Qt's programs refuse nothing that they offer.
class PromisingProgram {
public:
    PromisingProgram() {
        xcb_set_selection_owner(x11, window, x11.atom("CLIPBOARD"), XCB_CURRENT_TIME);
        x11.sync();
    }

    void answerAll() const {
        while (const auto event = X11Connection::Owned<xcb_generic_event_t>(xcb_poll_for_event(x11))) {
            if (event->response_type == XCB_SELECTION_REQUEST)
                answer(reinterpret_cast<const xcb_selection_request_event_t &>(*event));
        }
    }

private:
    void answer(const xcb_selection_request_event_t &question) const {
        const xcb_atom_t forms[] = {x11.atom("image/png"), x11.atom("UTF8_STRING")};
        const auto give = [&](xcb_atom_t type, uint8_t bits, uint32_t count, const void *content) {
            xcb_change_property(x11, XCB_PROP_MODE_REPLACE, question.requestor, question.property, type, bits, count,
                                content);
        };
        if (question.target == x11.atom("TARGETS")) {
            give(XCB_ATOM_ATOM, 32, 2, forms);
        } else if (question.target == forms[1]) {
            std::this_thread::sleep_for(1200ms); // as if it had a photo to convert
            give(forms[1], 8, 4, "text");
        }
        union {
            xcb_selection_notify_event_t event;
            char bytes[32];
        } answer = {{.response_type = XCB_SELECTION_NOTIFY, .requestor = question.requestor}};
        answer.event.property = question.target == forms[0] ? XCB_NONE : question.property;
        xcb_send_event(x11, false, question.requestor, 0, answer.bytes);
        x11.flush();
    }

    const X11Connection x11;
    const xcb_window_t window = x11.createHiddenWindow();
};

} // namespace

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
         {QByteArray("hello"), QByteArray("héllo 😀"), QByteArray("héllo 😀"), QByteArray(1'000'000, 'x')}) {
        other.tell("copy " + text);
        EXPECT_TRUE(read() == QString::fromUtf8(text));
    }
}

TEST_F(ClipboardTest, KeepsAwayFromSecretsAndHugeTexts) {
    const auto password = new QMimeData;
    password->setText("password");
    password->setData("x-kde-passwordManagerHint", "secret");
    QGuiApplication::clipboard()->setMimeData(password);
    EXPECT_EQ(read(), "");
    const auto givenBack = new QMimeData;
    givenBack->setText("copied long ago");
    givenBack->setData(givenBackHint, "1");
    QGuiApplication::clipboard()->setMimeData(givenBack);
    EXPECT_EQ(read(), "");
    QGuiApplication::clipboard()->setText(QString(3'000'000, 'x'));
    EXPECT_EQ(read().size(), 0);
}

// The other program gives the same bytes whatever type it is asked for, and doesn't say beforehand how many they are.
TEST_F(ClipboardTest, ReadsOnlyTextAndDecodesIt) {
    const struct {
        QString form;
        QByteArray content;
        QString text;
    } cases[] = {{"image/png", "PNG", ""},
                 {"STRING", "Gr\xfc\xdf", "Grüß"},
                 {"UTF8_STRING", "Grüß", "Grüß"},
                 {"UTF8_STRING", QByteArray(5'000'000, 'x'), ""}};
    for (const auto &[form, content, text] : cases) {
        QProcess owner;
        owner.start("xclip", {"-quiet", "-selection", "clipboard", "-target", form});
        owner.write(content);
        owner.closeWriteChannel();
        EXPECT_EQ(read().left(10), text);
        QGuiApplication::clipboard()->setText("ends it");
        EXPECT_TRUE(waitUntil([&] { return clipboard.text() == "ends it" && owner.state() == QProcess::NotRunning; }));
        read();
    }
}

TEST_F(ClipboardTest, GoesOnAfterAProgramThatHangs) {
    OtherProgram other("other");
    other.tell("copy and hang");
    ASSERT_TRUE(waitUntil([&] { return other.isStopped(); })) << "it is being asked now";
    QGuiApplication::clipboard()->setText("next");
    EXPECT_EQ(read(), "next");
    other.setStopped(false);
}

TEST_F(ClipboardTest, KeepsNoMixtureOfWhatIsCopiedOneAfterAnother) {
    OtherProgram other("other");
    other.text(); // it has started, and copies at once
    QGuiApplication::clipboard()->setMimeData(new CopiedOver(other));
    std::future<std::optional<Copied>> kept = std::async(readClipboard);
    ASSERT_TRUE(waitUntil([&] { return kept.wait_for(0s) == std::future_status::ready; }));
    EXPECT_EQ(kept.get(), Copied({{"text/plain", "newer"}}));
}

TEST_F(ClipboardTest, KeepsWhatIsCopiedWithoutTheFormsThatAreRefused) {
    const PromisingProgram other;
    std::future<std::optional<Copied>> kept = std::async(readClipboard);
    ASSERT_TRUE(waitUntil([&] {
        other.answerAll();
        return kept.wait_for(0s) == std::future_status::ready;
    }));
    EXPECT_EQ(kept.get(), Copied({{"text/plain", "text"}}));
}

// GTK gives the other form two characters at the end of each line.
TEST(CopiedTest, KeepsTheLinesOfATextAsTheyAre) {
    const auto read = [](const QString &form) { return form == "UTF8_STRING" ? "a\nb" : "a\r\nb"; };
    EXPECT_EQ(readCopied({"text/plain;charset=utf-8", "UTF8_STRING"}, read), Copied({{"text/plain", "a\nb"}}));
}

TEST_F(ClipboardTest, KnowsInAWaylandSessionWhatItHasPutThereItself) {
    TestCompositor compositor;
    Clipboard ofWayland;
    ofWayland.put("hello");
    EXPECT_TRUE(waitUntil([&] { return ofWayland.text() == "hello"; }));
    EXPECT_EQ(ofWayland.changeCount(), 0);
    compositor.copy({{"text/plain", "theirs"}});
    EXPECT_TRUE(waitUntil([&] { return ofWayland.changeCount() == 1; }));
}
