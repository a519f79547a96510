#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QQuickItem>
#include <QTimer>

// Sees to it that a press works only what the person aimed at, and a double click only once. After a press, whatever
// comes under the resting pointer by itself takes no press until it can have been seen there: a dialog, the next
// screen, the next row of a list. Nor does a dialog that nobody has asked for, wherever the pointer comes from. And a
// control does nothing at the second click of a double click, unless a second one harms nothing and it says so:
//
//     readonly property bool takesEachClick: true
//
// The same holds for the keys that work controls: held, or pressed twice, they act once.
//
// It also tells while the person writes: whatever opens by itself has to wait then, or it would take their next key.
class PressGuard : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool isAtWork MEMBER isAtWork)                           // what happens now, a press of the person does
    Q_PROPERTY(bool isWriting MEMBER isWriting NOTIFY isWritingChanged) // the keyboard is in a text, or was right now
    // In milliseconds: who has not gone on by then has left the cursor there, and writes no more.
    Q_PROPERTY(int longestThought MEMBER longestThought)

public:
    PressGuard();

    // This has opened by itself. Somebody may be about to press what it covers.
    Q_INVOKABLE void holdBack(QQuickItem *dialog);

Q_SIGNALS:
    void isWritingChanged();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *, QEvent *event) override;

private:
    enum class Press { aimed, repeated, stray };

    // What was worked. When the next row of a list has taken the place of one that takes each click, it is the same.
    struct Target {
        explicit Target(QQuickItem *item = nullptr) : item(item), text(item ? item->property("text").toString() : "") {}
        bool is(const QQuickItem *now) const;

        QPointer<QQuickItem> item;
        QString text;
    };

    qreal timeOf(const QInputEvent &event);
    bool isUnseen(const QQuickItem *taker, qreal time) const;
    bool isStray(const QKeyEvent &key);
    Press judge(qreal time);
    void watch();
    void look();
    void followKeyboard();
    void setWriting(bool isWriting);

    QElapsedTimer clock; // all times are its milliseconds
    quint64 lastStamp = 0;
    qreal lastTime = 0; // of an event
    bool isAtWork = false;

    bool isWriting = false;
    int longestThought = 60'000;
    QTimer rest; // from the text: once the keyboard has left it, the person may be on the way to the next one

    QPointer<QQuickItem> unasked;      // the last dialog that has opened by itself,
    std::optional<qreal> unaskedSince; // drawn since then

    QPointF pointer;
    std::optional<QPointF> watched; // where a press was, or may be coming, until the pointer leaves that place
    Target known;                   // what the person has seen there,
    Target shown;                   // and what is there now,
    std::optional<qreal> since;     // drawn since then
    std::optional<qreal> lastPress; // that was aimed there
    Press press = Press::aimed;     // the one that is under way

    int lastKey = 0;
    qreal lastKeyTime = 0;
    Target lastFocus; // what had the keyboard then
};
