/*
 * Tries the shared controls with mouse, touch, keyboard and accessibility calls in small scenes
 * written in place. A test hands its QML to `show`, acts through `window`, and compares what the
 * handlers wrote to `notes` or where the focus is. Layers, focus and clicks depend on one another
 * and partly on time, so many tests are one long sequence in which a step needs the state left by
 * the step before. The double-click interval is shared by the whole application and is reset after
 * each test.
 */
#include "Views/ScreenTest.h"
#include "Views/TestWindow.h"

#include <QAccessible>
#include <QGuiApplication>
#include <QStyleHints>
#include <QTest>

// The controls that the screens share, in small windows of their own. What happens there is noted in `notes`.
class KitTest : public ScreenTest {
protected:
    // The usual one.
    void TearDown() override { setLongestDoubleClick(-1ms); }
    // A negative time gives the choice back to the platform. The setting outlives a test, which is
    // why it is reset in `TearDown`, where a failed assertion cannot skip it.
    static void setLongestDoubleClick(std::chrono::milliseconds time) {
        QGuiApplication::styleHints()->setMouseDoubleClickInterval(int(time.count()));
    }
    // The content becomes part of a `ModalHost` and can use `root`, `note` and `Box`. An
    // `onClicked` written on a single `Box` runs in addition to the one in the component, so such
    // a box still notes its own text. It is 100 wide and high unless told otherwise, which the
    // positions in the tests count on.
    void show(const QByteArray &content) {
        window.showQml(R"(ModalHost {
            id: root
            property string notes
            function note(text) { notes += text + " " }
            component Box: Pressable { width: 100; height: 100; onClicked: root.note(text) }
            )" + content +
                       "}");
    }
    // Reading empties the notes, so two calls in a row tell apart what happened before and after
    // the first. The space that `note` puts after a text is trimmed at the end: two clicks on
    // "plus" give "plus plus".
    QString takeNotes() {
        const QString notes = window.rootObject()->property("notes").toString().trimmed();
        set("notes", "");
        return notes;
    }
    void set(const char *property, const QVariant &value) {
        window.rootObject()->setProperty(property, value);
        settle();
    }
    // Asks for more than focus: `visualFocus` is true when the keyboard brought the focus, not
    // when a click did. It waits, as the focus may move a little later.
    bool showsKeyboardOn(const QString &name) {
        return waitUntil(
            [&] { return window.focused() == name && window.activeFocusItem()->property("visualFocus").toBool(); });
    }

    TestWindow window{*this};
};

TEST_F(KitTest, AModalLayerHasPointerAndKeyboardAndGivesThemBack) {
    show(R"(
        property bool asks; property bool waits
        Box { text: "open"; onClicked: root.asks = true }
        Box { text: "next"; x: 100 }
        Modal { shown: root.asks; onDismissed: root.asks = false; DialogCard { buttonText: "Yes" } }
        Modal { shown: root.waits; Item {} })");
    window.click("open");
    EXPECT_EQ(takeNotes(), "open");
    // The box lies under the open layer, so this click must be lost.
    window.click("next");
    EXPECT_EQ(takeNotes(), "");
    EXPECT_EQ(window.focused(), "Close");
    // Tab goes round within the layer. "open" and "next" are still there, but out of its reach.
    for (const char *name : {"Yes", "Close", "Yes"}) {
        window.press(Qt::Key_Tab);
        EXPECT_EQ(window.focused(), name);
    }

    set("waits", true);
    // The upper layer has no `onDismissed` and so ignores Escape, yet it must keep the key from
    // the dialog below. Otherwise that dialog would be gone when the upper layer closes.
    window.press(Qt::Key_Escape);
    set("waits", false);
    EXPECT_EQ(window.focused(), "Yes") << "Escape has reached the lower layer";

    // Now the dialog is on top again. It closes, and the focus returns to the box that had it
    // before.
    window.press(Qt::Key_Escape);
    EXPECT_EQ(window.find("Yes"), nullptr);
    EXPECT_EQ(window.focused(), "open");
    window.press(Qt::Key_Tab);
    EXPECT_EQ(window.focused(), "next");
}

TEST_F(KitTest, WhatOpensByItselfTakesNoKeyFromWhoeverWrites) {
    show(R"(
        property bool offers; property bool asks
        TextBox { placeholderText: "field"; onAccepted: root.asks = true }
        Box { text: "next"; y: 100 }
        Modal { shown: root.offers; Box { text: "Skip"; focus: true } }
        Modal { shown: root.asks; onDismissed: root.asks = false; DialogCard {} })");
    window.click("field");
    set("offers", true);
    QTest::qWait(600); // longer than anybody takes to the next field
    window.press(Qt::Key_A, "a");
    // A space is also the key that presses a button. Had the offer taken the focus, "Skip" would
    // be pressed and the space missing from the text.
    window.press(Qt::Key_Space, " ");
    EXPECT_EQ(window.find("field")->property("text"), "a ");
    EXPECT_EQ(window.find("Skip"), nullptr);

    // Return sets `asks`, so this dialog follows from what the person did and opens at once, while
    // the offer is still waiting.
    window.press(Qt::Key_Return, "\r");
    EXPECT_EQ(window.focused(), "Close") << "the person has asked for it";
    window.press(Qt::Key_Escape);
    EXPECT_EQ(window.focused(), "field");
    // The click takes the focus out of the field, and then the offer may appear.
    window.click("next");
    EXPECT_EQ(takeNotes(), "next");
    EXPECT_TRUE(waitUntil([&] { return window.focused() == "Skip"; }));
}

TEST_F(KitTest, WhoeverHasLeftTheCursorInATextWritesNoMore) {
    show(R"(
        property bool offers
        onOffersChanged: Modals.guard.longestThought = 1000
        TextBox { placeholderText: "field" }
        Modal { shown: root.offers; Box { text: "Skip"; focus: true } })");
    window.click("field");
    set("offers", true);
    // Four keys, 400 ms apart, take 1600 ms, more than the 1000 ms allowed for a thought. The
    // offer still has to wait, so the time must start anew with a key.
    for (int key = 0; key < 4; ++key) {
        QTest::qWait(400);
        window.press(Qt::Key_A, "a");
    }
    EXPECT_EQ(window.find("field")->property("text"), "aaaa");
    // The cursor is still in the field; the pause alone lets the offer open.
    EXPECT_TRUE(waitUntil([&] { return window.focused() == "Skip"; }));
}

TEST_F(KitTest, AModalLayerGivesTheKeyboardBackFromBelowANotice) {
    show(R"(
        property bool asks; property bool tells
        Box { text: "open"; onClicked: root.asks = true }
        Modal { shown: root.asks; onDismissed: root.asks = false; DialogCard {} }
        Modal { shown: root.tells; blocks: false; Box { text: "notice" } })");
    window.click("open");
    set("tells", true);
    // The notice lies above but does not block, so Escape must reach the dialog, and the focus
    // must find its way back although another layer is still shown.
    window.press(Qt::Key_Escape);
    EXPECT_EQ(window.focused(), "open");
}

TEST_F(KitTest, AModalLayerStaysOverWhatItBelongsTo) {
    show(R"(
        property int place: 100
        Item { x: root.place; Item { y: root.place; width: 100; height: 100; Modal { shown: true; Box { text: "popup" } } } })");
    // The x comes from the outer item and the y from the inner one. With 100 for both, the centre
    // of the 100 wide box is at 100 + 50 = 150; at 300 it moves to 350.
    EXPECT_EQ(window.centreOf("popup"), QPointF(150, 150));
    set("place", 300);
    EXPECT_EQ(window.centreOf("popup"), QPointF(350, 350));
}

TEST_F(KitTest, AModalLayerGoesWithItsScreen) {
    show(R"(
        property bool isThere: true
        Box { text: "below" }
        Loader { anchors.fill: parent; active: root.isThere; sourceComponent: Item { Modal { shown: true; DialogCard {} } } })");
    EXPECT_NE(window.find("Close"), nullptr);
    set("isThere", false);
    // `shown` stays true to the end. The loader destroys the layer together with its screen, and a
    // cover left behind would swallow the click below.
    EXPECT_EQ(window.find("Close"), nullptr);
    window.click("below");
    EXPECT_EQ(takeNotes(), "below");
}

TEST_F(KitTest, TheKeyboardGoesOnToWhatTakesThePlaceOfItsControl) {
    show(R"(
        property bool asks
        ListModel { id: names; ListElement { name: "deleted" } ListElement { name: "asked about" } }
        Row {
            Box { text: "first" }
            Repeater { model: names; Box { text: name; onClicked: name === "deleted" ? names.remove(0) : root.asks = true } }
            Box { text: "hidden"; onClicked: visible = false }
            Box { text: "disabled"; onClicked: enabled = false }
            Box { text: "last"; onClicked: visible = false }
        }
        Modal { shown: root.asks; Item { Box { text: "yes"; onClicked: { names.clear(); root.asks = false } } } })");
    // The first Tab reaches "first", the second "deleted".
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Tab);
    // Return removes "deleted", and the focus goes to "asked about". That opens the question with
    // "yes", which removes the box that asked, so the focus goes on to "hidden" instead of back.
    // This one hides itself, the next is disabled, and after "last" there is nothing further, so
    // it starts over at "first".
    for (const char *name : {"asked about", "yes", "hidden", "disabled", "last", "first"}) {
        window.press(Qt::Key_Return);
        // Return goes to whatever has the focus, so after one wrong step the remaining ones would
        // mean nothing; hence an assertion that ends the test.
        ASSERT_TRUE(showsKeyboardOn(name)) << name << ", not " << window.focused().toStdString();
    }
}

TEST_F(KitTest, ADialogShowsWhereTheKeyboardIsOnlyToWhoeverUsesIt) {
    show(R"(
        property bool asks
        Box { text: "open"; onClicked: root.asks = true }
        Modal { shown: root.asks; DialogCard { onClosed: root.asks = false } })");
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Space);
    EXPECT_TRUE(showsKeyboardOn("Close"));
    // The same dialog is now closed and opened with the mouse, so the button must not be marked as
    // it was after Space.
    window.click("Close");
    window.click("open");
    EXPECT_EQ(window.find("Close")->property("visualFocus"), false);
}

TEST_F(KitTest, TabGoesThroughAListInTheOrderThatIsSeen) {
    show(R"(ListView {
        width: 100; height: 800
        model: ListModel { id: names; ListElement { name: "a" } ListElement { name: "c" } }
        delegate: Box { text: name; onClicked: names.insert(1, { name: "b" }) }
    })");
    // "b" is inserted between the others but created last. By order of creation, Tab would go from
    // "a" to "c".
    window.click("a");
    // A list view may create its new row later than the model changes.
    ASSERT_TRUE(waitUntil([&] { return window.find("b"); }));
    window.press(Qt::Key_Tab);
    EXPECT_EQ(window.focused(), "b");
}

TEST_F(KitTest, KeysLeadThroughListsAndSlidersAsOnEveryDesktop) {
    show(R"(
        ColoredScrollView {
            width: 100; height: 300
            contentHeight: column.height
            Column { id: column; Repeater { model: 10; Box { text: "box " + index } } }
        }
        CustomSlider { x: 200; text: "slider"; to: 100; shownPlace: 50; onWanted: place => root.note(place) })");
    window.click("box 0");
    // The view is 300 high and shows three boxes, so a page is three boxes: from 9 to 6 and from 0
    // to 3.
    for (const auto &[key, name] : {std::pair{Qt::Key_End, "box 9"},
                                    {Qt::Key_PageUp, "box 6"},
                                    {Qt::Key_Up, "box 5"},
                                    {Qt::Key_Home, "box 0"},
                                    {Qt::Key_PageDown, "box 3"},
                                    {Qt::Key_Down, "box 4"}}) {
        window.press(key);
        EXPECT_EQ(window.focused(), name);
    }
    takeNotes();
    window.find("slider")->forceActiveFocus();
    // `onWanted` takes a note but moves nothing, so the slider stays at 50 and each key counts
    // from there: a page is 20 (30 and 70), an arrow 5 (45 and 55).
    for (const Qt::Key key : {Qt::Key_Home, Qt::Key_End, Qt::Key_PageDown, Qt::Key_PageUp, Qt::Key_Left, Qt::Key_Up})
        window.press(key);
    EXPECT_EQ(takeNotes(), "0 100 30 70 45 55");
}

TEST_F(KitTest, AKeyThatIsHeldOrPressedTwiceCountsOnce) {
    setLongestDoubleClick(1h); // however busy the machine is
    show(R"(
        Box { text: "box" }
        TextBox { y: 100; placeholderText: "field"; onAccepted: next.forceActiveFocus(Qt.TabFocusReason) }
        Box { id: next; text: "next"; y: 200 }
        Box { text: "switch"; x: 100; readonly property bool takesEachClick: true })");
    window.click("box");
    EXPECT_EQ(takeNotes(), "box");
    // A key held down as Qt reports it: a press, then a release and a press marked as repeats,
    // then the real release.
    const auto hold = [this](Qt::Key key, const QString &text) {
        QTest::simulateEvent(&window, true, key, {}, text, false);
        for (const bool isPress : {false, true})
            QTest::simulateEvent(&window, isPress, key, {}, text, true);
        QTest::simulateEvent(&window, false, key, {}, text, false);
    };
    // Each key is held twice within the long interval and counts once. The click before does not
    // use up Space, nor does Space use up Return.
    for (const Qt::Key key : {Qt::Key_Space, Qt::Key_Return}) {
        hold(key, {});
        hold(key, {});
        EXPECT_EQ(takeNotes(), "box");
    }
    window.press(Qt::Key_Tab);
    // Writing is exempt: the press and its repeat give two spaces.
    hold(Qt::Key_Space, " ");
    EXPECT_EQ(window.find("field")->property("text"), "  ");
    // The first press moves the focus to "next" while Return is still down. Neither its repeats
    // nor the second Return may press that box.
    hold(Qt::Key_Return, "\r");
    hold(Qt::Key_Return, "\r");
    EXPECT_EQ(window.focused(), "next");
    EXPECT_EQ(takeNotes(), "");

    window.find("switch")->forceActiveFocus();
    // `takesEachClick` lets the second press count, but not the repeats: two notes, not four.
    hold(Qt::Key_Space, {});
    hold(Qt::Key_Space, {});
    EXPECT_EQ(takeNotes(), "switch switch");
}

TEST_F(KitTest, ADoubleClickIsOneDeedWhereASecondOneMightHarm) {
    setLongestDoubleClick(1h); // however busy the machine is
    show(R"(
        property bool model
        Box { text: "box"; DragSource { token: "dragged" } }
        Box { text: "plus"; x: 100; readonly property bool takesEachClick: true }
        Box { text: "minus"; x: 200; width: 10; readonly property bool takesEachClick: true }
        CustomToggle { text: "switch"; y: 150; isOn: root.model; onSwitched: on => { root.model = on; root.note(on) } }
        SectionCard { title: "card"; y: 200; onHeaderClicked: root.note("header"); onClicked: root.note("card") }
        ListModel { id: steps; ListElement {} ListElement {} ListElement {} ListElement {} ListElement {} }
        Row {
            x: 500
            Repeater {
                model: steps
                Box {
                    required property int index
                    readonly property bool takesEachClick: true

                    text: "step " + index
                    onClicked: steps.remove(index)
                }
            }
        }
        Box { text: "target"; x: 400; DropTarget { onDropped: token => root.note(token) } })");
    // The pointer first goes far away, so that it arrives anew at the place and no earlier click
    // there has a part in the result.
    const auto clickTwice = [this](QPointF place) {
        window.mouse(QEvent::MouseMove, {800, 800});
        window.clickAt(place);
        window.grabWindow(); // puts everything in its place
        window.clickAt(place);
        return takeNotes();
    };
    // After "step 1" is removed, the next box moves under the pointer and takes over the name, so
    // the second click removes that one. The centre of the card lies on its header, which counts a
    // double click once.
    for (const auto &[name, notes] : {std::pair{"box", "box"},
                                      {"plus", "plus plus"},
                                      {"switch", "true false"},
                                      {"step 1", "step 1 step 1"},
                                      {"card", "header"}})
        EXPECT_EQ(clickTwice(window.centreOf(name)), notes);
    EXPECT_EQ(clickTwice({10, 202}), "card") << "beside its controls";

    // "plus" ends at x = 200, where "minus" begins. The clicks are 10 apart but on two controls,
    // so both count.
    window.clickAt({195, 50});
    window.clickAt({205, 50});
    EXPECT_EQ(takeNotes(), "plus minus");

    window.click("box");
    // A drag begins with a press at the same place just after a click, and must not be taken for
    // the second half of a double click.
    window.drag("box", "target");
    EXPECT_EQ(takeNotes(), "box dragged");

    setLongestDoubleClick(-1ms);
    QTest::qSleep(600);
    EXPECT_EQ(clickTwice(window.centreOf("step 1")), "step 1 step 1") << "also where something has been seen for long";
}

TEST_F(KitTest, AScreenReaderWorksAllControls) {
    show(R"(
        property bool model
        property real place: 50
        Box { text: "button" }
        Box { text: "only dragged"; x: 100; onClicked: if (visualFocus) root.note("added") }
        Choice { text: "choice"; x: 200; width: 100; height: 100; onClicked: root.note(text) }
        CustomToggle { text: "switch"; y: 100; isOn: root.model; onSwitched: on => { root.model = on; root.note(on) } }
        CustomSlider { text: "slider"; y: 200; to: 100; shownPlace: root.place; onDropped: place => { root.place = place; root.note(place) } }
        CustomSlider { text: "stuck"; y: 300; to: 100; shownPlace: 500; onWanted: root.note("wanted") })");
    // Presses the control as assistive software does, without a mouse or key event.
    const auto press = [this](const char *name) {
        QAccessibleInterface *control = QAccessible::queryAccessibleInterface(window.find(name));
        control->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
        return takeNotes();
    };
    // "only dragged" adds its second note if it has `visualFocus`, so the press must also give it
    // the keyboard's mark. The switch is pressed twice because its model follows: on, then off.
    for (const auto &[name, notes] : {std::pair{"button", "button"},
                                      {"only dragged", "only dragged added"},
                                      {"choice", "choice"},
                                      {"switch", "true"},
                                      {"switch", "false"}})
        EXPECT_EQ(press(name), notes);

    QAccessibleValueInterface *slider = QAccessible::queryAccessibleInterface(window.find("slider"))->valueInterface();
    // Setting a value here counts as the person's own act: it goes through `onDropped`, which
    // stores and notes it.
    for (const double place : {70., 20.}) {
        slider->setCurrentValue(place);
        EXPECT_EQ(slider->currentValue(), place);
        EXPECT_EQ(takeNotes(), QString::number(place));
    }
    set("place", 40);
    EXPECT_EQ(slider->currentValue(), 40);
    // The new place comes from the model and must not be reported back. "stuck" stands at 500 on a
    // scale to 100 and would have noted "wanted" had it tried to correct itself.
    EXPECT_EQ(takeNotes(), "") << "only what the person asks for is stored";
}

TEST_F(KitTest, AControlShowsItsModelAndNothingElse) {
    show(R"(
        property bool model
        ToggleCard { title: "switch"; isOn: root.model; onSwitched: on => root.note(on) }
        SectionCard { y: 200; title: "card"; isExpanded: root.model; onHeaderClicked: root.note("header"); Box { text: "inner" } })");
    // The handlers take notes but leave the model alone. With the model off, a click asks for
    // "true" while the switch still shows off, and the card stays closed until the model opens it.
    for (const bool model : {false, true, false}) {
        set("model", model);
        window.click("switch");
        window.click("card");
        EXPECT_EQ(takeNotes(), model ? "false header" : "true header");
        EXPECT_EQ(window.find("switch")->property("isOn"), model);
        EXPECT_EQ(window.find("inner") != nullptr, model);
    }
}

TEST_F(KitTest, ALongTextShowsItsBeginningAndGoesOnAtItsEnd) {
    show(R"(TextBox { placeholderText: "field"; width: 100; text: "much longer than its field" })");
    const QQuickItem *field = window.find("field");
    EXPECT_EQ(field->property("cursorPosition"), 0);
    // Tab moves the cursor from the beginning to the end, so the next character is appended and
    // replaces nothing.
    window.press(Qt::Key_Tab);
    window.press(Qt::Key_Exclam, "!");
    EXPECT_EQ(field->property("text"), "much longer than its field!");
}

TEST_F(KitTest, ALongMessageStaysInTheWindow) {
    show(R"(ToastOver { toast: ({ showToast: true, toastMessage: "x".repeat(500) }) })");
    // A single word of 500 letters offers no space to wrap at, so the width has to be limited in
    // another way.
    const QQuickItem *message = window.find(QString(500, 'x'));
    ASSERT_TRUE(message);
    EXPECT_LT(message->width(), window.width());
}

TEST_F(KitTest, ADragEndsAtTheInnermostTargetOrNowhere) {
    show(R"(
        Flickable { width: 100; height: 300; contentHeight: 900; Box { text: "tile"; DragSource { token: "7" } } }
        Box {
            text: "outer"; x: 300; width: 400; height: 400
            DropTarget { onDropped: token => root.note("outer:" + token) }
            Box { text: "inner"; DropTarget { onDropped: (token, place) => root.note(`inner:${token}@${place.x}`) } }
            Box { text: "choosy"; y: 300; DropTarget { accepts: token => token !== "7"; onDropped: root.note("choosy") } }
        }
        Box { text: "nowhere"; y: 500 }
        Connections { target: Dragging; function onEnded(token, isDropped) { root.note(isDropped) } })");
    // "inner" lies on "outer", and the drop is heard by the inner one alone, with the place in its
    // own coordinates: 50, not 350. "choosy" refuses "7", so the drop falls through to "outer".
    // The tile is in a list that could scroll, yet the drag must win.
    for (const auto &[to, notes] : {std::pair{"inner", "inner:7@50 true"},
                                    {"outer", "outer:7 true"},
                                    {"choosy", "outer:7 true"},
                                    {"nowhere", "false"}}) {
        window.drag("tile", to);
        EXPECT_EQ(takeNotes(), notes) << to;
    }
    // Without movement it stays a click, and no end of a drag is noted.
    window.click("tile");
    EXPECT_EQ(takeNotes(), "tile");

    const QPointF inner = window.centreOf("inner");
    window.mouse(QEvent::MouseButtonPress, window.centreOf("tile"));
    // A stop on the way lets the drag begin before the pointer reaches the target.
    window.mouse(QEvent::MouseMove, inner / 2);
    window.mouse(QEvent::MouseMove, inner);
    // Escape ends the drag over a target that would take it. The release afterwards must not drop
    // anything.
    window.press(Qt::Key_Escape);
    window.mouse(QEvent::MouseButtonRelease, inner);
    EXPECT_EQ(takeNotes(), "false");
}

TEST_F(KitTest, APressIsNotForWhatHasJustComeUnderThePointer) {
    setLongestDoubleClick(1h);
    show(R"(
        property bool asks
        ListModel { id: names; ListElement { name: "first" } ListElement { name: "second" } }
        Row { Repeater { model: names; Box { text: name; onClicked: names.remove(0) } } }
        Box { text: "bin"; y: 200; onClicked: root.asks = true }
        Box { text: "more"; y: 400 }
        Modal {
            shown: root.asks
            onDismissed: root.note("dismissed")
            Item { Box { text: "delete"; y: 200 } }
        })");
    // Clicks once on the control and twice more at that place, the last time 6 pixels off in both
    // directions, since a quick hand does not hit the same point.
    const auto clickThrice = [this](const QString &name) {
        const QPointF place = window.centreOf(name);
        window.click(name);
        window.clickAt(place);
        window.clickAt(place + QPointF(6, 6)); // a hand in haste
        return takeNotes();
    };
    // Removing "first" brings "second" under the pointer, which must not hear the other clicks.
    EXPECT_EQ(clickThrice("first"), "first");
    // The opened layer has "delete" exactly over "bin". The late clicks must neither press it nor
    // dismiss the layer.
    EXPECT_EQ(clickThrice("bin"), "bin");

    set("asks", false);
    window.click("more");
    EXPECT_EQ(takeNotes(), "more");
    const std::unique_ptr<QPointingDevice> finger(QTest::createTouchDevice());
    const QPoint place = window.centreOf("bin").toPoint();
    // The same with a finger: the first tap opens the layer, the second falls on "delete" and is
    // lost.
    for (int tap = 0; tap < 2; ++tap) {
        QTest::touchEvent(&window, finger.get()).press(0, place);
        QTest::touchEvent(&window, finger.get()).release(0, place);
        settle();
    }
    EXPECT_EQ(takeNotes(), "bin");

    set("asks", false);
    for (const char *name : {"more", "bin"})
        window.mouse(QEvent::MouseMove, window.centreOf(name));
    set("asks", true);
    // The pointer was already resting here when the layer opened, so nobody has aimed at "delete".
    // With the interval at an hour, clicks and keys alike go unheard.
    window.clickAt(place);
    window.click("delete");
    for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape})
        window.press(key);
    EXPECT_EQ(takeNotes(), "") << "it has opened by itself, on the way to what it covers";
    setLongestDoubleClick(-1ms);
    // Tries again and again, as the layer starts to listen after a while under the platform's own
    // interval.
    const auto isHeard = [this] {
        window.click("delete");
        return takeNotes() == "delete";
    };
    EXPECT_TRUE(waitUntil(isHeard));
}

TEST_F(KitTest, ABusyProgramKnowsADoubleClickByWhenItWasMade) {
    show(R"(
        property bool asks
        Box { text: "bin"; onClicked: root.asks = true }
        Modal { shown: root.asks; Item { Box { text: "delete" } } })");
    // Press and release carry a time of the test's choosing, which can differ from the moment when
    // the program handles them.
    const auto clickAt = [this](quint64 time) {
        for (const QEvent::Type type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease}) {
            const bool isPress = type == QEvent::MouseButtonPress;
            QMouseEvent event(type, {50, 50}, window.mapToGlobal(QPointF(50, 50)), Qt::LeftButton,
                              isPress ? Qt::LeftButton : Qt::NoButton, {});
            event.setTimestamp(time);
            QCoreApplication::sendEvent(&window, &event);
        }
        settle();
    };
    clickAt(1000);
    ASSERT_TRUE(waitUntil([&] { return window.find("delete"); }));
    // The program is busy for 600 ms, but the second click was made 200 ms after the first. Judged
    // by its arrival, it would count as a click of its own and press "delete".
    QTest::qSleep(600);
    clickAt(1200);
    EXPECT_EQ(takeNotes(), "bin");

    // The lambda keeps `time` between calls, so that the clicks are 333 ms apart by their own time
    // as well. One of them must be heard in the end: ignored clicks may not put off the moment for
    // ever.
    const auto isHeard = [&, time = quint64(1200)]() mutable {
        QTest::qSleep(333);
        clickAt(time += 333);
        return takeNotes() == "delete";
    };
    EXPECT_TRUE(waitUntil(isHeard)) << "who goes on clicking in haste";
}
