/*
 * Checks the microphone and keyboard settings and the choice of a speech model, through the view's
 * setters or through clicks in a window. The setters are expected to change view, table and device
 * together, or nothing if the table can't be written. The menu id decides how the screen opens:
 * InputMic unfolds the microphone card, Inputs leaves it folded. The accuracy is kept in the
 * preferences instead of a table.
 */
#include "Views/Settings/Inputs/KeyboardView.h"

#include "SettingsScreenTest.h"
#include "Views/TestWindow.h"
#include "Voice/ModelTrial.h"

class KeyboardViewTest : public SettingsScreenTest {
protected:
    KeyboardView &open(const char *id = "Inputs") { return openMenu<KeyboardView>(id); }
    QString storedAccuracy() { return preferences.value<QString>("selectedAccuracy"); }
};

TEST_F(KeyboardViewTest, MakesAndSendsMissingRowsOnceWithThoseOfTheOthers) {
    // Only user 2 has a row, so the one for user 1 has to be made, with all three flags on.
    tables.mic.replaceAll({{2, false, false, false}});
    tables.keyboard.deleteAll();
    KeyboardView &view = open("InputMic");
    EXPECT_TRUE(view.isExpandedMic && view.speechToText && view.instantMic && view.holdToActivateMic);
    const QByteArrayList lines = sentLines();
    ASSERT_EQ(lines.size(), 2);
    // A message carries the rows of all users, so user 2 goes along unchanged.
    EXPECT_EQ(fromLine<MicDataModel>(lines[0])->micData, QList<MicData>({{1, true, true, true}, {2}}));
    EXPECT_EQ(fromLine<KeyboardDataModel>(lines[1])->keyboardData, QList<KeyboardData>({{1, true}}));
    EXPECT_FALSE(open().isExpandedMic);
}

TEST_F(KeyboardViewTest, TypesSpeechWhileOneTriggerModeIsOn) {
    KeyboardView &view = open();
    sent();
    // The flags of MicData are speech, instant and hold, in this order. Speech without a mode gets
    // hold, choosing one mode ends the other, and switching off the current mode ends speech too.
    const std::tuple<void (KeyboardView::*)(bool), bool, MicData> steps[] = {
        {&KeyboardView::setSpeechToText, false, {1, false, false, false}},
        {&KeyboardView::setSpeechToText, true, {1, true, false, true}},
        {&KeyboardView::setPushToStart, true, {1, true, true, false}},
        {&KeyboardView::setPushToStart, false, {1, false, false, false}},
        {&KeyboardView::setPushToTalk, true, {1, true, false, true}},
    };
    for (const auto &[set, value, expected] : steps) {
        (view.*set)(value);
        EXPECT_EQ(MicData({1, view.speechToText, view.instantMic, view.holdToActivateMic}), expected);
        // Comparing whole lines also proves that a step sends exactly one message.
        EXPECT_EQ(sentLines(), QByteArrayList({toLine(MicDataModel{"create", "MicData", {expected}})}));
    }
}

TEST_F(KeyboardViewTest, NeitherOverwritesWhatItCouldNotReadNorShowsWhatItCouldNotStore) {
    tables.mic.upsert({1, true, true, false});
    tables.keyboard.upsert({1, true});
    KeyboardView *view;
    // The view opens while its microphone row can't be read, and is used further once the table is
    // back.
    without("MicSettings", [&] { view = &open(); });
    refuse("INSERT ON KeyboardSettings");
    view->setDesktopKeyboardOverlay(false);
    EXPECT_TRUE(view->desktopKeyboardOverlay);
    EXPECT_EQ(sent(), QStringList());

    view->setSpeechToText(true);
    // instantMic comes from the stored row. Had the view gone by its own unread state, speech
    // would have started with the hold mode.
    EXPECT_EQ(sent(), QStringList("MicData instantMic speechToText"));
}

TEST_F(KeyboardViewTest, AClickOnThePlainPartOfAnOpenCardFoldsIt) {
    TestWindow window(*this);
    KeyboardView &view = open("InputMic");
    // A click on an option inside the card must not count as one on the card itself.
    window.click("Push to Start");
    EXPECT_TRUE(view.isExpandedMic);
    window.click("Voice To Text");
    EXPECT_FALSE(view.isExpandedMic);
}

TEST_F(KeyboardViewTest, TakesAnAccuracyOnlyOnceItsModelIsThere) {
    TestWindow window(*this);
    KeyboardView &view = open("InputMic");
    // Items shift while the menu narrows, so a click before that could miss.
    ASSERT_TRUE(waitUntil([&] { return window.find("Inputs")->width() < 90; })) << "the menu has narrowed";
    const auto choose = [&](const char *accuracy) {
        window.click("Select Accuracy");
        window.click(accuracy);
    };
    choose("Standard");
    EXPECT_TRUE(window.find("Download"));
    window.press(Qt::Key_Escape);
    EXPECT_FALSE(window.find("Download"));
    // Rapid is what the view shows as long as nothing is stored. Closing the dialog leaves both as
    // they were.
    EXPECT_EQ(view.selectedAccuracy.value(), "Rapid");
    EXPECT_EQ(storedAccuracy(), "");

    // Opening it for writing creates an empty file, which is enough for the first choice.
    QFile(VoiceModelDownloadService::modelFile("Standard")).open(QFile::WriteOnly);
    choose("Standard");
    EXPECT_FALSE(voiceModelDialog.isPresented);
    EXPECT_EQ(storedAccuracy(), "Standard");

    // The empty file fails its trial, and after that the same choice leads to the download again.
    EXPECT_FALSE(ModelTrial::isPassed(VoiceModelDownloadService::modelFile("Standard"), preferences));
    choose("Standard");
    EXPECT_TRUE(window.find("Download")) << "a damaged one is offered anew";
    window.press(Qt::Key_Escape);
    choose("Rapid");
    EXPECT_EQ(storedAccuracy(), "Rapid");
}
