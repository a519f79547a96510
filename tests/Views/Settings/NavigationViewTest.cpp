/*
 * Checks the four groups of gesture switches: trackpad, corner swipes, hyper keys and gyroscope.
 * Most tests go through walk(), which works one switch after another and compares the model, the
 * table and the device's messages after each. The groups share the idea of a master with options
 * but differ in their defaults, in which options exclude each other and in how many messages a
 * change takes. The remaining tests cover failed reads and writes, changes that come from the
 * device, a missing user and the cards of the screen.
 */
#include "Views/Settings/Gestures/NavigationView.h"

#include "SettingsScreenTest.h"
#include "Views/TestWindow.h"

class NavigationViewTest : public SettingsScreenTest {
protected:
    NavigationViewModel &open() { return openMenu<NavigationView>("Nav Swipe").viewModel; }

    // A switch that is worked, the columns that are on afterwards, and what the device hears.
    struct Step {
        const char *column;
        bool value;
        QString expected;
        QStringList messages;
    };

    // The member pointers choose the group, so one loop serves all four. Steps build on each
    // other, and their order matters. Nothing is read from the device between opening and the
    // first step, so a message sent by the opening itself would fail that step.
    void walk(void (NavigationViewModel::*update)(const QString &, bool),
              QProperty<QVariantMap> NavigationViewModel::*shown, auto &table, const QList<Step> &steps) {
        NavigationViewModel &model = open();
        for (const Step &step : steps) {
            SCOPED_TRACE(testing::Message() << step.column << " " << step.value);
            (model.*update)(step.column, step.value);
            // Model and row are held against the same text. on() sorts the names, so a master may
            // stand before or after its option.
            EXPECT_EQ(on((model.*shown).value()), step.expected);
            EXPECT_EQ(on(table.fetchSettings(1)), step.expected);
            EXPECT_EQ(sent(), step.messages);
        }
    }

    NavigationsDBManager &stored = tables.navigations;
};

TEST_F(NavigationViewTest, KeepsTheTrackpadsMasterWithItsOptions) {
    // An option brings the master, and the last one takes it away. The master alone brings
    // twoFingerRight, not the option that was on last. The final step switches off what is off
    // already: nothing changes, but the message is sent all the same.
    walk(&NavigationViewModel::updateTrackpadOption, &NavigationViewModel::trackpad, stored.trackpad,
         {{"easyTrackPadAccess", false, "", {"TrackpadData"}},
          {"twoFingerCloseApplication",
           true,
           "easyTrackPadAccess twoFingerCloseApplication",
           {"TrackpadData easyTrackpadAccess twoFingerTripleTap"}},
          {"twoFingerCloseApplication", false, "", {"TrackpadData"}},
          {"easyTrackPadAccess",
           true,
           "easyTrackPadAccess twoFingerRight",
           {"TrackpadData easyTrackpadAccess twoFingerRightSwipe"}},
          {"twoFingerLastApplication",
           false,
           "easyTrackPadAccess twoFingerRight",
           {"TrackpadData easyTrackpadAccess twoFingerRightSwipe"}}});
}

TEST_F(NavigationViewTest, GivesEachCornerOneAction) {
    const QString master = "cornerSwipeGesturesAccess", data = "CornerSwipeData";
    // Replacing an action by copyPaste, snipShot or takeSnapshot takes two messages, the first
    // with the master alone and the second with the new action. openMediaControl replaces in one,
    // and so does an action that follows none. Switching the master off directly also sends
    // HyperKeyData, which doesn't happen when the last action takes the master along.
    walk(&NavigationViewModel::updateCornerSwipeOption, &NavigationViewModel::cornerSwipe, stored.cornerSwipe,
         {{"cornerSwipeGesturesAccess", false, "", {data, "HyperKeyData"}},
          {"cornerSwipeGesturesAccess",
           true,
           master + " openMediaControl",
           {data + " cornerSwipeGesture openMediaControl"}},
          {"copyPaste",
           true,
           "copyPaste " + master,
           {data + " cornerSwipeGesture", data + " copyOrPaste cornerSwipeGesture"}},
          {"openMediaControl", true, master + " openMediaControl", {data + " cornerSwipeGesture openMediaControl"}},
          {"openMediaControl", false, "", {data}},
          {"takeSnapshot", true, master + " takeSnapshot", {data + " cornerSwipeGesture takeSnapShot"}},
          {"snipShot",
           true,
           master + " snipShot",
           {data + " cornerSwipeGesture", data + " cornerSwipeGesture snipShot"}},
          {"takeSnapshot",
           true,
           master + " takeSnapshot",
           {data + " cornerSwipeGesture", data + " cornerSwipeGesture takeSnapShot"}}});
}

TEST_F(NavigationViewTest, GivesTheHyperKeysOneActionAndTakesTheButtonsForIt) {
    // The master starts with switchApp. A new action replaces the old one in a single message,
    // unlike at the corners.
    walk(&NavigationViewModel::updateHyperKeyOption, &NavigationViewModel::hyperKey, stored.hyperKey,
         {{"smartContext", true, "smartContext switchApp", {"HyperKeyData smartContext switchApp"}},
          {"copyPaste", true, "copyPaste smartContext", {"HyperKeyData copyOrPaste smartContext"}},
          {"copyPaste", false, "", {"HyperKeyData"}},
          {"mutePlayPause", true, "mutePlayPause smartContext", {"HyperKeyData muteOrPlayPause smartContext"}}});
    // The last step left the hyper keys on, so the program must be holding the extra buttons.
    // Switching the master off gives them back.
    EXPECT_TRUE(TestSurroundings::extraButtons.handler);
    open().updateHyperKeyOption("smartContext", false);
    EXPECT_EQ(sent(), QStringList("HyperKeyData"));
    EXPECT_FALSE(TestSurroundings::extraButtons.handler);
}

TEST_F(NavigationViewTest, GivesTheGyroscopeOneMode) {
    // gameMode is stored without its master. The sensitivity doesn't show up in the expected
    // texts, because on() lists only columns whose value is 1.
    store(stored.gyroscope, {{"gameMode", 1}, {"sensitivityValue", 50}});
    // The master switches fileNavigation on and leaves the stored gameMode alone. Choosing
    // fileNavigation itself ends gameMode, and switching off the only mode left ends the master.
    walk(&NavigationViewModel::updateGyroscopeOption, &NavigationViewModel::gyroscope, stored.gyroscope,
         {{"useGyroscope",
           true,
           "fileNavigation gameMode useGyroscope",
           {"GyroscopeData fileNavigation gameMode useGyroScope"}},
          {"fileNavigation", false, "gameMode useGyroscope", {"GyroscopeData gameMode useGyroScope"}},
          {"fileNavigation", true, "fileNavigation useGyroscope", {"GyroscopeData fileNavigation useGyroScope"}},
          {"fileNavigation", false, "", {"GyroscopeData"}},
          {"gameMode", true, "gameMode useGyroscope", {"GyroscopeData gameMode useGyroScope"}},
          {"useGyroscope", false, "", {"GyroscopeData"}}});
}

TEST_F(NavigationViewTest, ShowsAMasterOnWhoseOptionIsOnAndMakesMissingRows) {
    store(stored.trackpad, {{"twoFingerLeft", 1}});
    stored.gyroscope.deleteAll();
    NavigationViewModel &model = open();
    // The master is shown on for the sake of its option, while the row below stays as it was
    // stored. The accessibility screen does the opposite and shows such an option as off.
    EXPECT_EQ(on(model.trackpad), "easyTrackPadAccess twoFingerLeft");
    EXPECT_EQ(on(stored.trackpad.fetchSettings(1)), "twoFingerLeft");
    // The missing row is made with the defaults, and making it sends nothing.
    EXPECT_EQ(on(stored.gyroscope.fetchSettings(1)), "fileNavigation useGyroscope");
    EXPECT_EQ(sent(), QStringList());
}

TEST_F(NavigationViewTest, KeepsAllOfAChangeOrNothing) {
    NavigationViewModel &model = open();
    const QString before = on(model.cornerSwipe);
    // Only statements that set snipShot are stopped, so one that clears the former action could
    // still pass. Neither the row, the model nor the device may be left with such a half.
    refuse("UPDATE OF snipShot ON CornerSwipeSettings");
    model.updateCornerSwipeOption("snipShot", true);
    EXPECT_EQ(on(model.cornerSwipe), before);
    EXPECT_EQ(on(stored.cornerSwipe.fetchSettings(1)), before);
    EXPECT_EQ(sent(), QStringList());
}

TEST_F(NavigationViewTest, FollowsTheDeviceAndChangesOnlyWhatThePersonHasTouched) {
    NavigationViewModel &model = open();
    // The row changes behind the model's back. The 80 must survive the next switch, which
    // therefore may write only the columns it concerns.
    stored.gyroscope.replaceAll({{.userId = 1, .gyroScopeSettings = {.sensitivityValue = 80}}});
    model.updateGyroscopeOption("gameMode", true);
    EXPECT_EQ(*stored.gyroscope.fetchSettings(1),
              Settings({{"useGyroscope", 1}, {"fileNavigation", 0}, {"gameMode", 1}, {"sensitivityValue", 80}}));

    settle(); // the device has it then, and changes one switch of it
    GyroscopeData theirs{.userId = 1};
    theirs.gyroScopeSettings = {.gameMode = true, .sensitivityValue = 80};
    device.sendLine(toLine(GyroscopeDataModel{"create", "GyroscopeData", {theirs}}));
    settle();
    // What the device sends is shown as it came, here with the mode on and its master off.
    EXPECT_EQ(on(model.gyroscope), "gameMode");
    // The one message belongs to the gameMode switch above, which hasn't been read until now.
    EXPECT_TRUE(sentLines().join().count("GyroscopeData") == 1) << "reading sends nothing";
}

TEST_F(NavigationViewTest, DestroysNothingThatItCouldNotRead) {
    NavigationViewModel *model;
    without("TrackpadSettings", [&] {
        model = &open();
        model->updateTrackpadOption("twoFingerLastApplication", true);
    });
    EXPECT_EQ(sent(), QStringList());
    model->updateTrackpadOption("twoFingerLastApplication", true);
    // Seven columns are on because the old row survived. A row written from the unread state would
    // have only this option and its master.
    EXPECT_EQ(stored.trackpad.fetchSettings(1)->keys(1).size(), 7);
}

TEST_F(NavigationViewTest, MovesOnlyTheSwitchWithoutAUser) {
    constants.setCurrentUser(std::nullopt);
    NavigationViewModel &model = open();
    model.updateHyperKeyOption("undoRedo", true);
    model.updateCornerSwipeOption("snipShot", true);
    model.updateCornerSwipeOption("takeSnapshot", true);
    // Without a user the master doesn't follow its option, and neither table nor device hears of
    // it. Corner actions still exclude each other.
    EXPECT_EQ(on(model.hyperKey), "undoRedo");
    EXPECT_EQ(on(model.cornerSwipe), "takeSnapshot");
    EXPECT_EQ(on(stored.hyperKey.fetchSettings(1)), "");
    EXPECT_EQ(sent(), QStringList());
}

TEST_F(NavigationViewTest, OpensTheCardThatThePersonHasComeFor) {
    // The last part of the id names the card to unfold. An id that fits neither card leaves both
    // folded.
    for (const auto &[id, trackpad, gyroscope] : {std::tuple("Nav Swipe Gestures", true, false),
                                                  {"Nav Swipe Game", false, true},
                                                  {"Nav Swipe Navbar", false, false}}) {
        NavigationView &view = openMenu<NavigationView>(id);
        EXPECT_FALSE(view.isExpanded);
        EXPECT_EQ(view.isExpandedGyroscope, gyroscope) << id;
        // The gyroscope card is open at once, but the trackpad card waits for a timer, which runs
        // only when the test moves the clock.
        clock.advance(150ms);
        EXPECT_EQ(view.isExpanded, trackpad) << id;
    }
}

TEST_F(NavigationViewTest, StoresAndSendsTheSensitivityAtEveryMove) {
    TestWindow window(*this);
    openMenu<NavigationView>("Nav Swipe Game").viewModel.setSensitivity(73.6);
    // The fraction is cut off, not rounded. The closing brace in the text makes sure that no
    // further digits follow.
    EXPECT_TRUE(sentLines().value(0).contains(R"("sensitivityValue":73})"));

    ASSERT_TRUE(waitUntil([&] { return window.find("Inputs")->width() < 90; })) << "the menu has narrowed";
    // The drag ends beyond the low end of the slider, so the last value is 0. More than two
    // messages show that the moves on the way were sent too.
    window.drag("Sensitivity", "Inputs");
    const QByteArrayList lines = sentLines();
    ASSERT_GT(lines.size(), 2);
    EXPECT_TRUE(lines.constLast().contains(R"("sensitivityValue":0})"));
    EXPECT_EQ(stored.gyroscope.fetchSettings(1)->value("sensitivityValue"), 0);

    refuse("UPDATE ON GyroscopeSettings");
    window.click("Sensitivity");
    // A click on the middle would set a higher value. As the write is refused, the slider goes
    // back to the stored 0.
    EXPECT_EQ(window.find("Sensitivity")->property("value"), 0);
}
