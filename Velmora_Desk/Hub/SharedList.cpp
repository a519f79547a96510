#include "Hub/SharedList.h"

namespace {

// Two messages that cross have seldom been sent longer apart.
constexpr auto usualCrossing = 250ms;
// What the device sends after this, it has sent with that before its eyes.
constexpr auto slowestAnswer = 3s;

} // namespace

// Of what was sent long before the device's own list came, it had heard.
bool SharedList::isUsuallyReplacedBy(const Sent &later) const { return time - later.time < usualCrossing; }

void SharedList::addSent(const QByteArrayList &list, Clock::Duration now) {
    forgetArrived(now);
    sent += {now, list};
}

void SharedList::forgetArrived(Clock::Duration now) {
    while (!sent.isEmpty() && now - sent[0].time >= slowestAnswer) {
        const Sent oldest = sent.takeFirst();
        if (isUsuallyReplacedBy(oldest))
            both = oldest.list;
    }
}

void SharedList::forgetOnTheirWay(Clock::Duration now) {
    sent.removeIf([&](const Sent &each) { return now - each.time < usualDelivery; });
}

// The one that differs least from theirs: what has usually arrived by now, or something new, or else, where the cable
// is slow, any that is one change away.
SharedList::Origin SharedList::originOf(const QJsonObject &theirs, const CrossedLists &crossed,
                                        Clock::Duration now) const {
    QList<QJsonObject> candidates{crossed.contentOf(both)};
    QList<bool> isNew{false}; // it may have arrived or not
    qsizetype usual = 0;      // what the device has if all that isn't new came in its time
    for (const Sent &each : sent) {
        isNew += now - each.time < usualDelivery;
        if (!isNew.last() && isUsuallyReplacedBy(each))
            usual = candidates.size();
        candidates += crossed.contentOf(each.list);
    }
    QList<int> changes;
    for (const QJsonObject &candidate : candidates)
        changes += crossed.differences(candidate, theirs);

    qsizetype origin = usual;
    for (qsizetype index = usual; index < changes.size(); ++index)
        if (isNew[index] && changes[index] < changes[origin])
            origin = index;
    const auto isOneStep = [](int count) { return count == 1; };
    if (changes[origin] > 1) // a slow cable
        if (const auto found = std::ranges::find_if(changes, isOneStep); found != changes.end())
            origin = found - changes.begin();
    const auto arrived = std::ranges::find_if(changes, isOneStep) - changes.begin();
    return {candidates[origin], std::min(origin, arrived)};
}
