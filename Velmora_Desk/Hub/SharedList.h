#pragma once

#include "Base/Clock.h"
#include "Hub/CrossedLists.h"

// A list that the device changes, too, and what the device may have of it by now. After each change it sends its whole
// list, but it never says from which one it has made that:
//
//     Ours is still on its way. So theirs is made from     Ours has arrived. So theirs is made from it, and what is
//     what both had, and lacks our change.                 missing there has been deleted.
//
//     here    ── ours ──\ /────────>                       here    ── ours ──\        /────────>
//                        X                                                    \      /
//     device  ─ theirs ─/ \────────>                       device  ────────────> theirs
struct SharedList {
    struct Sent {
        Clock::Duration time;
        QByteArrayList list;
    };
    // The list from which the device has made its new one.
    struct Origin {
        QJsonObject list;
        qsizetype arrived = 0; // so many of `sent` can't be on their way any more
    };

    // Nearly always a message has arrived after this, in either direction.
    static constexpr auto usualDelivery = 1s;

    void addSent(const QByteArrayList &list, Clock::Duration now);
    // What was sent long ago has arrived.
    void forgetArrived(Clock::Duration now);
    // The connection has ended, and nobody knows whether what was on its way has arrived.
    void forgetOnTheirWay(Clock::Duration now);
    // To be asked after `forgetArrived`.
    Origin originOf(const QJsonObject &theirs, const CrossedLists &crossed, Clock::Duration now) const;

    // Lists as the messages that say them of all users.
    QByteArrayList both;    // what the device had for certain
    QList<Sent> sent;       // it may have any of these by now
    Clock::Duration time{}; // when `both` came from it

private:
    bool isUsuallyReplacedBy(const Sent &later) const;
};
