/*
 * Gives the home screen tests a profile, short ways to build layouts and one text form to compare
 * them in. openWith() stores a layout, opens the screen on it and empties the device's record, so
 * a test sees just the effects of its own actions. shown() reads the grid, stored() the database
 * and takeSent() the device, and expectEverywhere() demands that all three agree. The helpers read
 * the rows of userId, which is fixed at the start and does not follow a later change of profile.
 */
#pragma once

#include "ViewModels/Personalize/WidgetFactory.h"
#include "Views/Personalize/PersonalizeView.h"
#include "Views/ScreenTest.h"

// A new profile, with rows for the applications 1, 2 and 3. Layouts are written as "Audio1x1Widget@3 Safari@4": each
// widget with the number of its first cell.
class PersonalizeTest : public ScreenTest {
protected:
    PersonalizeTest() {
        startAtHome();
        userId = *constants.currentUserId();
    }

    static PersonalizeLayoutModel builtIn(const QString &name, qint64 cell, const QList<qint64> &appIds = {}) {
        // The size is cut out of the name: Audio1x1Widget without its last six letters is
        // Audio1x1, and the last three of that are 1x1. So the name has to end in a size and
        // "Widget".
        PersonalizeLayoutModel entry{
            .layoutId = {cell}, .widgetType = "widget", .widgetSize = name.chopped(6).right(3), .widgetName = name};
        for (const qint64 appId : appIds)
            entry.applications += {.position = entry.applications.size(), .appId = appId};
        return entry;
    }
    // Leaves widgetName empty. In the text form such an entry reads "@3" until the program has
    // stored a name for it.
    static PersonalizeLayoutModel other(const QString &type, qint64 id, qint64 cell, const QString &size = "1x1") {
        return {.layoutId = {cell}, .widgetType = type, .widgetSize = size, .applications = {{.appId = id}}};
    }

    void store(const QList<PersonalizeLayoutModel> &layouts, const QString &background = "prism") {
        ASSERT_TRUE(tables.personalize.replacePersonalizeData({{}, userId, background, "Roboto", layouts}));
    }

    // The screen on this layout. Of the applications, 1 and 2 are installed.
    PersonalizeView &openWith(const QList<PersonalizeLayoutModel> &layouts, const QString &background = "prism") {
        // The layout has to be stored before the view opens, because the view shows what it loads.
        store(layouts, background);
        auto &view = openMenu<PersonalizeView>("Personalize");
        constants.installedApps = constants.defaultApp.first(2);
        personalize.syncApplicationAvailabilityToPc(false);
        settle();
        stayConnected(1s);
        // Drops what opening has sent, so that expectEverywhere() can count exactly one message.
        device.takeWritten();
        return view;
    }

    // Follows the order of the stored entries, and shown() that of the grid. Comparing the two
    // texts therefore checks the order as well.
    static QString textOf(const PersonalizeDataModel &home) {
        QStringList widgets;
        for (const PersonalizeLayoutModel &entry : home.layouts)
            widgets += entry.widgetName + u'@' + QString::number(entry.layoutId.value(0));
        return widgets.join(u' ');
    }
    QString shown() const {
        QStringList widgets;
        for (const auto &[widget, anchor] : placedWidgets(personalize.gridWidgets()))
            widgets += widget.name + u'@' + QString::number(cellNumber(anchor));
        return widgets.join(u' ');
    }
    // Needs a stored layout for userId, since the result is used without asking whether there is
    // one.
    PersonalizeDataModel stored() { return *tables.personalize.fetchPersonalizeData(userId); }

    // What the device has got since the last call.
    template <class Message>
    QList<Message> takeSent() {
        // Lets pending work finish first. Lines that are no such Message are dropped but taken all
        // the same, so a second call for another type won't find them.
        settle();
        QList<Message> messages;
        for (const QByteArray &line : device.takeWritten().split('\n'))
            if (const auto message = fromLine<Message>(line))
                messages += *message;
        return messages;
    }

    // It is shown and stored, and has been sent exactly once.
    void expectEverywhere(const QString &layout) {
        EXPECT_EQ(shown(), layout);
        EXPECT_EQ(textOf(stored()), layout);
        const auto sent = takeSent<PersonalizeSyncDataModel>();
        // Stops here unless there is exactly one message, because the next line reads the first.
        ASSERT_EQ(sent.size(), 1) << qPrintable(layout);
        // Compares whole layouts, so a difference in background, font or applications shows up,
        // which the short text leaves out.
        EXPECT_EQ(toLine(sent[0].personalizeModel.first()), toLine(stored()));
    }

    QList<qint64> inDrawer() const {
        QList<qint64> ids;
        for (const WidgetModel &widget : personalize.drawerDroppedWidgets())
            ids += widget.widgetId;
        return ids;
    }
    // In the order of the stored rows and not of the drawer, so the two lists can differ for the
    // same applications.
    QList<qint64> pinned() {
        QList<qint64> ids;
        const auto rows = tables.applications.fetchApplications(userId);
        for (const ApplicationDB &row : rows->applications)
            if (row.pinToDrawer)
                ids += row.applicationId;
        return ids;
    }

    qint64 userId;
};
