/*
 * Sends typing and clipboard messages as a device would and compares what the input fake records.
 * Plain text is typed as a whole, while names in braces and a lone line break become key presses.
 * Keys sent with keyDown stay held until keyUp or until the device is gone. The log is read as
 * well, because typed and pasted text must not show up in it.
 */
#include "Input/TextFromDevice.h"
#include "InputTest.h"

class TextFromDeviceTest : public InputTest {
protected:
    QString after(const QByteArray &method, const QByteArray &keys) {
        // The keys go into the JSON unescaped, so "\\n" in a case reaches the program as a line
        // break, and a bare quote would spoil the message.
        receive(R"({"method":")" + method + R"(","dataType":"KeyboardTypingData","typedKeys":")" + keys + "\"}");
        return input.take();
    }

    Clock::Duration ignored{0};
    TextFromDevice text{hub, input, [this](Clock::Duration duration, const QString &) { ignored = duration; }};
};

TEST_F(TextFromDeviceTest, Types) {
    const struct {
        const char *keys;
        QString done;
    } cases[] = {
        {"hello, wörld", "type hello, wörld"},
        {"{BACKSPACE}", "+51: -51:"},
        {"{BACKSPACE:3}", "+51: -51: +51: -51: +51: -51:"},
        {"{BACKSPACE:99999999999999999999}", QString("+51: -51: ").repeated(100).trimmed()},
        {"{BACKSPACE:x}", "type {BACKSPACE:x}"},
        {"{ESC}", "+53: -53:"},
        {"\\n", "+36: -36:"},
        {"a\\nb", "type a\nb"},
        {"", ""},
    };
    for (const auto &[keys, done] : cases)
        EXPECT_EQ(after("typing", keys), done) << keys;
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("hello"));
}

TEST_F(TextFromDeviceTest, HoldsKeysUntilTheDeviceLetsGoOrGoes) {
    EXPECT_EQ(after("keyDown", "shift"), "+56 modifiers");
    // Shift is already down, so a second keyDown presses nothing.
    EXPECT_EQ(after("keyDown", "shift"), "");
    EXPECT_EQ(after("keyDown", "A"), "+0");
    EXPECT_EQ(after("keyUp", "A"), "-0");
    EXPECT_EQ(after("keyDown", "CTRL"), "+59 modifiers");
    EXPECT_EQ(after("keyUp", "CTRL"), "-59");
    EXPECT_EQ(after("keyDown", "F5"), "+96");
    EXPECT_EQ(after("keyUp", "F5"), "-96");
    EXPECT_EQ(after("keyDown", "NO KEY"), "");
    EXPECT_EQ(after("other", "A"), "");

    hub.setReceiverActive(ReceiverType::usb, true);
    disconnect();
    // Shift is the one key without a keyUp above, so it alone is released when the device goes.
    EXPECT_EQ(input.take(), "-56");
}

TEST_F(TextFromDeviceTest, PastesWithoutSendingItBack) {
    receive(R"({"method":"create","dataType":"ClipboardPaste","content":"pass word","contentType":"text"})");
    EXPECT_EQ(input.take(), "paste pass word");
    EXPECT_EQ(ignored, 2500ms);
    for (const QByteArray &line : log.take())
        EXPECT_FALSE(line.contains("pass"));
    // Without a contentType the message is not taken for text, and nothing is pasted.
    receive(R"({"method":"create","dataType":"ClipboardPaste","content":"x"})");
    EXPECT_EQ(input.take(), "");
}
