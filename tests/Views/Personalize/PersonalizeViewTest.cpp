/*
 * Drives the screen on which the home screen is arranged, through its model and, in some tests,
 * through keys and clicks in a test window. A test opens it with a given layout, acts on a
 * catalogue, the grid or the drawer, and compares the layout and what the device was sent. Cells
 * are numbered row by row from 1, four to a row, and a widget is named with its first cell. Taking
 * the sent messages removes them, so a later check sees only what came afterwards.
 */
#include "Views/Personalize/PersonalizeTest.h"
#include "Views/TestWindow.h"

using Ids = QList<qint64>;

class PersonalizeViewTest : public PersonalizeTest {
protected:
    static QVariantMap entry(const EntryList &list, const QString &title) {
        for (const QVariantMap &candidate : list.all())
            if (candidate["title"] == title)
                return candidate;
        ADD_FAILURE() << "No entry " << qPrintable(title);
        return {};
    }
    // The centre of a cell whose side is 112.5: number 16 is column 3, row 3 from zero, which
    // gives (3.5, 3.5) * 112.5 = (393.75, 393.75).
    static QPointF cell(int number) {
        return QPointF(cellOfNumber(number)->x + 0.5, cellOfNumber(number)->y + 0.5) * 112.5;
    }

    // Begins to drag a widget out of a section, and returns its token.
    static QString take(PersonalizeView &view, const EntryList &list, const QString &title) {
        view.startWidgetDrag(entry(list, title)["id"].toString());
        return entry(list, title)["token"].toString();
    }
};

TEST_F(PersonalizeViewTest, AClickPlacesOrSaysWhyNot) {
    PersonalizeView &view = openWith({builtIn("MusicPlayer2x4Widget", 1), builtIn("Calendar2x2Widget", 9)});
    const auto click = [&](const EntryList &list, const QString &title) {
        // Gives an earlier toast time to vanish, so that the message returned belongs to this
        // click. Calendar, clicked right after a refusal, would otherwise return the old text.
        stayConnected(1500ms);
        view.addWidgetByClick(entry(list, title)["id"].toString());
        return personalize.toast.showToast ? personalize.toast.toastMessage.value() : QString();
    };
    EXPECT_EQ(view.catalogue.rowCount(), 22);

    EXPECT_EQ(click(view.applications, "Safari"), "");
    // The player fills cells 1 to 8 and the calendar 9, 10, 13 and 14, so Safari gets 11. That
    // leaves 12, 15 and 16, which cannot hold the Clipboard.
    expectEverywhere("MusicPlayer2x4Widget@1 Calendar2x2Widget@9 Safari@11");
    EXPECT_EQ(click(view.applications, "Safari"), "Safari already exists.");
    EXPECT_EQ(click(view.applications, "Microsoft Word"), "Microsoft Word is not installed.");
    EXPECT_EQ(click(view.catalogue, "Clipboard"), "No space available on grid.");
    EXPECT_EQ(click(view.catalogue, "Calendar"), "");
    EXPECT_TRUE(takeSent<PersonalizeSyncDataModel>().isEmpty());
}

TEST_F(PersonalizeViewTest, ADropNeedsItsOwnTokenAndItsDrag) {
    PersonalizeView &view = openWith({builtIn("Audio1x1Widget", 1)});
    const QString token = take(view, view.catalogue, "Calendar");
    view.grid.dropUpdated(token, cell(16));
    // Cell 16 is the bottom right corner, where a two by two widget would stick out, so the
    // highlight is pushed back to column 2, row 2.
    EXPECT_EQ(view.grid.highlight.value(), QRect(2, 2, 2, 2));

    // A token other than that of the running drag is refused, and after endDrag the right one
    // comes too late.
    view.grid.performDrop("widget:Gmail1x1Widget", cell(16));
    view.grid.endDrag();
    view.grid.performDrop(token, cell(16));

    EXPECT_EQ(shown(), "Audio1x1Widget@1");
    EXPECT_TRUE(view.grid.highlight.value().isEmpty());
}

TEST_F(PersonalizeViewTest, TheDrawerTakesAnApplicationOnceAndThenGivesWayToIt) {
    PersonalizeView &view = openWith({builtIn("AppDrawer2x2Widget", 1, {1})});
    EXPECT_FALSE(view.grid.drawerAccepts(take(view, view.catalogue, "Mail")));

    const QString safari = take(view, view.applications, "Safari");
    // The drawer covers cells 1, 2, 5 and 6, so a drop on 6 lands in it: Safari, whose id is 2,
    // joins application 1 and the layout stays as it was.
    view.grid.dropUpdated(safari, cell(6));
    EXPECT_TRUE(view.grid.drawer.isDrawerHovered);
    view.grid.performDrop(safari, cell(6));
    expectEverywhere("AppDrawer2x2Widget@1");
    EXPECT_EQ(pinned(), (Ids{1, 2}));

    // The token still works because endDrag has not been called. Safari is in the drawer now, so a
    // second drop there sends nothing, while a drop on cell 1 goes to the grid and pushes the
    // drawer down a row.
    view.grid.dropOnDrawer(safari);
    EXPECT_TRUE(takeSent<PersonalizeSyncDataModel>().isEmpty());
    view.grid.performDrop(safari, cell(1));
    expectEverywhere("Safari@1 AppDrawer2x2Widget@5");

    // A deleted drawer keeps its applications, and is on offer as long as it has any.
    view.grid.deleteWidget(entry(view.grid.widgets, "App Drawer")["id"].toString());
    EXPECT_EQ(inDrawer(), (Ids{1, 2}));
    EXPECT_EQ(view.catalogue.rowCount(), 23);
    view.grid.drawer.removeItem(1);
    view.grid.drawer.removeItem(2);
    EXPECT_EQ(view.catalogue.rowCount(), 22);
    EXPECT_EQ(pinned(), Ids());
}

TEST_F(PersonalizeViewTest, TheOpenDrawerHidesWhatTouchesItsRowsAndTheDeviceFollows) {
    PersonalizeView &view = openWith({builtIn("Calendar2x2Widget", 3), builtIn("AppDrawer2x2Widget", 5, {1}),
                                      builtIn("Audio1x1Widget", 1), builtIn("Gmail1x1Widget", 15)});
    const auto hidden = [&] {
        QStringList titles;
        for (const QVariantMap &widget : view.grid.widgets.all())
            if (widget["isHidden"].toBool())
                titles += widget["title"].toString();
        return titles.join(u' ');
    };
    view.grid.drawer.toggleLeftExpansion();
    settle();
    EXPECT_EQ(device.takeWritten(),
              R"({"method":"appDrawerDetails","command":{"isExpanded":true,"isLeftBar":true,"isRightBar":true}})"
              "\n");
    // The drawer lies in the second and third rows. Calendar reaches into the second, while Audio
    // in the first and Gmail in the fourth stay visible.
    EXPECT_EQ(hidden(), "Calendar");

    view.grid.moveWidget(entry(view.grid.widgets, "App Drawer")["id"].toString(), 1, 1);
    // The fallback says expanded, so the test also fails if moving the drawer sends no message at
    // all.
    EXPECT_FALSE(takeSent<AppDrawerDetails>().value(0, {.command = {true}}).command.isExpanded);
    EXPECT_EQ(hidden(), "");

    view.grid.drawer.toggleRightExpansion();
    EXPECT_TRUE(view.grid.drawer.isExpandedLeft && view.grid.drawer.isExpandedRight);
}

TEST_F(PersonalizeViewTest, RapidTasksComeInTwoSizesOfWhichOneCanBePlaced) {
    store({builtIn("Audio1x1Widget", 1)});
    auto &view = openMenu<PersonalizeView>("PersonalizeFromRapid");
    EXPECT_EQ(view.expandedSection.value(), "rapidTasks");
    const QVariantMap wide = view.rapidWidgets.all().first()["wide"].toMap();
    view.addWidgetByClick(wide["id"].toString());
    // Cell 1 is taken, so the wide size goes to cells 2 and 3, which withdraws the offer of the
    // square one.
    EXPECT_EQ(stored().layouts[1].layoutId, (Ids{2, 3}));
    EXPECT_FALSE(view.rapidWidgets.all().first()["square"].toMap()["isOffered"].toBool());

    ASSERT_TRUE(db.run("DELETE FROM categories"));
    settle();
    EXPECT_EQ(view.rapidWidgets.rowCount(), 0);
    EXPECT_TRUE(view.rapidTasks.isRapidLoadComplete);
}

TEST_F(PersonalizeViewTest, TheKeyboardMovesAndDeletesWidgets) {
    openWith({builtIn("Audio1x1Widget", 1), builtIn("Gmail1x1Widget", 2)});
    TestWindow window(*this);
    window.click("Audio on grid");

    // Only the first key follows a click, so the focus has to stay with the moved widget. Right
    // swaps it with Gmail, and Down adds four to its cell number, from 2 to 6.
    window.press(Qt::Key_Right);
    expectEverywhere("Gmail1x1Widget@1 Audio1x1Widget@2");
    window.press(Qt::Key_Down);
    expectEverywhere("Gmail1x1Widget@1 Audio1x1Widget@6");
    window.press(Qt::Key_Delete);
    expectEverywhere("Gmail1x1Widget@1");
}

TEST_F(PersonalizeViewTest, TheKeyboardSwapsLargeWidgetsThatHaveNoRoomToGiveWay) {
    PersonalizeView &view = openWith(
        {builtIn("Calendar2x2Widget", 1), builtIn("ClipBoard2x2Widget", 3), builtIn("MusicPlayer2x4Widget", 9)});
    // One column to the right Calendar would overlap Clipboard, and the player fills the lower
    // half. With no free cell left, the two can only change places.
    view.grid.moveWidget(entry(view.grid.widgets, "Calendar")["id"].toString(), 1, 0);
    expectEverywhere("ClipBoard2x2Widget@1 Calendar2x2Widget@3 MusicPlayer2x4Widget@9");
}

TEST_F(PersonalizeViewTest, TheDeleteKeyOnAnApplicationInTheDrawerLeavesTheDrawer) {
    openWith({builtIn("AppDrawer2x2Widget", 1, {1, 2}), builtIn("Audio1x1Widget", 3)});
    TestWindow window(*this);
    QQuickItem *safari = window.find("Remove Safari from drawer");
    ASSERT_TRUE(safari);
    safari->forceActiveFocus();

    window.press(Qt::Key_Delete);

    expectEverywhere("AppDrawer2x2Widget@1 Audio1x1Widget@3");
    EXPECT_EQ(inDrawer(), Ids{1});
}

TEST_F(PersonalizeViewTest, AClickOnAnIconOfTheDrawerThatIsOnOfferAddsTheDrawer) {
    PersonalizeView &view = openWith({builtIn("Audio1x1Widget", 1)});
    // Filling the drawer while it is off the grid is what puts it on offer.
    personalize.applyPinToDrawerChange(1, true);
    view.toggleSection("widgets");
    TestWindow window(*this);
    window.grabWindow();
    QQuickItem *drawer = window.find("Add App Drawer");
    ASSERT_TRUE(drawer);
    drawer->forceActiveFocus(Qt::TabFocusReason); // which brings it into view
    window.grabWindow();
    takeSent<PersonalizeSyncDataModel>();

    const QPointF icon = drawer->mapToScene({60, 60});
    window.mouse(QEvent::MouseButtonPress, icon);
    window.mouse(QEvent::MouseButtonRelease, icon);

    expectEverywhere("Audio1x1Widget@1 AppDrawer2x2Widget@2");
    EXPECT_EQ(inDrawer(), Ids{1});
}

TEST_F(PersonalizeViewTest, OpeningItTellsTheDeviceTheApplicationsOfEveryProfile) {
    profilePush.syncDummyData("Paul", [](bool) {});
    stayConnected(5s);
    device.takeWritten();

    openMenu<PersonalizeView>("Personalize");

    // One entry for each of the two profiles. Without a message, value(0) gives a default model,
    // so the check fails instead of crashing.
    EXPECT_EQ(takeSent<ApplicationBTModel>().value(0).applicationDBModel.size(), 2);
}

TEST_F(PersonalizeViewTest, EverySectionAndEveryFaceCanBeDrawn) {
    PersonalizeView &view = openWith({builtIn("AppDrawer2x2Widget", 1, {1, 3}), builtIn("MusicPlayer2x4Widget", 9),
                                      builtIn("Tally1x1Widget", 3), builtIn("Camera1x1Widget", 4),
                                      builtIn("Music1x1Widget", 7), builtIn("Bluetooth1x1Widget", 8)});
    TestWindow window(*this);
    const std::pair<const char *, QString> sections[] = {
        {"wallpaper", "Abyss"},
        {"application", "Add Safari"},
        {"widgets", "Add Clipboard"},
        {"rapidTasks", "Add " + view.rapidTasks.pairs().first().square.name}};
    for (const auto &[section, control] : sections) {
        view.toggleSection(section);
        window.grabWindow();
        EXPECT_TRUE(window.find(control)) << section;
    }
}
