#pragma once

#include "Hub/CrossedLists.h"
#include "Hub/DeviceSync.h"
#include "Platform/Sound/SoundOutput.h"
#include "Platform/Windows/MainDisplay.h"

// What is stored here and on the device travels in these messages, in both directions. All that there is to know of
// each stands in one table: its record, where it is stored, and how two of them that cross are put together.
class StoredMessages {
public:
    StoredMessages(const DeviceSync::Needs &needs, MainDisplay &display, SoundOutput &output)
        : needs(needs), display(display), output(output) {}

    // Those that a new profile consists of, in the order in which the device gets them.
    static QByteArrayList ofProfile();
    // Those whose lists the device changes, too.
    static QByteArrayList ofBothSides();
    static const ListRules &rulesOf(const QByteArray &dataType);

    // Stores what the device has sent, whole or not at all. One that can't be read changes nothing, and is no failure.
    static bool store(Tables &tables, const Message &message);

    // With what is stored of this user, or of all users where the message is about all. None when that can't be read:
    // the device would take an empty list for all there is. Empty when there is nothing to tell. With `appId`, only
    // what concerns this one of the user's applications.
    std::optional<QByteArray> text(const QByteArray &dataType, qint64 userId, qint64 appId = 0) const;
    // One with what is stored of each user, or one for all.
    std::optional<QByteArrayList> ofAllUsers(const QByteArray &dataType) const;

private:
    const DeviceSync::Needs needs;
    MainDisplay &display;
    SoundOutput &output;
};
