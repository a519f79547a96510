#include "Input/KeyCaptureModel.h"
#include "Base/KeyCodes.h"
#include "Base/MainQueue.h"
#include "Base/SystemClock.h"
#include "Input/KeyShortcuts.h"
#include "support/RecordingWindow.h"
#include "support/TestDesktopActions.h"
#include "support/TestRunningApplications.h"
#include "support/TestTextFocus.h"

#include <gtest/gtest.h>

#include <QProcess>

// Keys of a real keyboard, in layouts that people use, are recorded so that playing them presses the same keys.
TEST(KeyCaptureModel, RecordsWhatIsPressed) {
    class Window : public RecordingWindow {
    public:
        KeyCaptureModel model;

    protected:
        void keyPressEvent(QKeyEvent *event) override {
            RecordingWindow::keyPressEvent(event);
            model.press(*event);
        }
    } window;
    TestDesktopActions desktop;
    TestRunningApplications running;
    TestTextFocus focus;
    SystemClock clock;
    MainQueue main;
    const auto input = InputEvents::create(desktop, running, focus, clock, main, main);

    window.setKeyboardGrabEnabled(true); // as while keys are recorded
    const struct {
        const char *layout, *pressed, *codes, *shown;
    } cases[] = {
        {"us", "55+1", "55+1", "CTRL + S"},
        {"us", "59+8", "59+8", "CTRL + C"}, // Command and C would copy in a terminal, too
        {"us", "59+123", "59+123", "CTRL + LEFT"},
        {"us", "59+48", "59+48", "CTRL + TAB"},
        {"us", "56+59+20", "56+59+20", "SHIFT + CTRL + 3"},
        {"us", "59+58+46", "59+58+46", "CTRL + ALT + M"},
        {"us", "56+58+0", "56+58+0", "SHIFT + ALT + A"}, // Alt is another key with Shift
        {"us", "389+14", "389+14", "WIN + E"},
        {"us", "58+118", "58+118", "ALT + F4"},
        {"us", "363", "363", "PRINT"},
        {"de", "364+12", "364+12", "ALTGR + Q"},
        {"us", "56+58", "56+58", "SHIFT + ALT"},
        {"us", "56+20", "56+20", "SHIFT + 3"},
        {"us", "59+61+117", "55+58+117", "CTRL + ALT + FORWARD DELETE"},
        {"de", "59+6", "59+6", "CTRL + Z"},
        {"us", "55+56+0+1+2+3+4", "56+55+0+1+2", "SHIFT + CTRL + A + S + D"},
        {"us", "122", "122", "F1"},
        {"us", "55+55+43", "55+43", "CTRL + ,"},
        {"us", "56+115", "56+115", "SHIFT + HOME"},
        {"us", "76", "76", "KEYPAD ENTER"},
        {"us", "105", "105", "F13"},
        {"de", "55+30", "55+30", "CTRL + +"},
        {"de", "42", "42", "#"},
        {"de", "44", "44", "ß"},
        {"de", "24", "24", "´"},
        {"de", "56+27", "56+27", "SHIFT + -"},
        {"fr", "55+18", "55+18", "CTRL + 1"},
        {"ru", "55+1", "55+1", "CTRL + S"},
        {"us", "57", "57", "CAPS LOCK"},
        {"us", "55+56+8", "56+55+8", "SHIFT + CTRL + C"}, // while Caps Lock is on
        {"us", "57", "57", "CAPS LOCK"},
    };
    for (const auto &[layout, pressed, codes, shown] : cases) {
        QProcess::execute("setxkbmap", {layout});
        window.model.clear();
        postKeyShortcut(*input, "0");
        window.take();
        EXPECT_EQ(window.model.keyCodesText(), "") << "capture is off";
        window.model.setCaptureEnabled(true);
        postKeyShortcut(*input, pressed);
        window.take();
        window.model.setCaptureEnabled(false);
        EXPECT_EQ(window.model.keyCodesText(), codes);
        EXPECT_EQ(window.model.displayKeysText(), shown);
    }
    QProcess::execute("setxkbmap", {"us"});
}
