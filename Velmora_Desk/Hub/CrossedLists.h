#pragma once

#include <QByteArrayList>

// Puts together what the device and the person have changed in the same moment. Each side sends its whole list: if two
// lists cross on the cable, each is made from the one before, and the other side's change is missing in it.
//
// One of these is for one kind of message. A state is what its messages carry; there may be one for each user.
class CrossedLists {
public:
    using State = QByteArrayList;

    // Nothing is on its way: both sides have this, or the latest that was sent.
    void settle(const State &state);
    void settle();

    // The device will have this soon.
    void send(const State &state);
    // It has this now, but what is on its way may still come.
    void note(const State &state) { had = state; }

    struct Merged {
        QByteArray message;
        bool isNews = false; // the device ends up with something else unless it is sent this
    };
    // The device has sent `theirs`, and `ours` is stored here. What the device has changed is put into that; of two
    // changes of the same thing, its own counts. Note `theirs` if the result has been stored. In a sync, it sends what
    // it has, be it changed or not, and what was on its way before will not come any more.
    Merged receive(const State &ours, const QByteArray &theirs, bool isWhole = false);

private:
    State had;             // by the device when it last spoke, as far as that is known
    QList<State> onTheWay; // since then: it may have any of these by now
};
