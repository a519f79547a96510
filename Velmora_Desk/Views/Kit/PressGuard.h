#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QQuickItem>

// Sees to it that a click works only what the person aimed at, and a double click only once. After a press, whatever
// comes under the resting pointer by itself takes no press until it can have been seen there: a dialog, the next
// screen, the next row of a list. Nor does a dialog that nobody has asked for. And a control does nothing at the second
// click of a double click, unless it is meant for quick ones and says so:
//
//     readonly property bool takesEachClick: true
class PressGuard : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

public:
    PressGuard() { clock.start(); }

    // A dialog is about to open. Somebody may be about to press what it will cover.
    Q_INVOKABLE void expectDialog();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *, QEvent *event) override;

private:
    enum class Press { aimed, repeated, stray };

    qreal timeOf(const QPointerEvent &event);
    Press judge(qreal time);
    void watch();
    void look();

    QElapsedTimer clock; // all times are its milliseconds
    quint64 lastStamp = 0;
    qreal lastTime = 0; // of a pointer's event

    QPointF pointer;
    std::optional<QPointF> watched; // where a press was, or may be coming, until the pointer leaves that place
    QPointer<QQuickItem> known;     // what the person has seen there,
    QPointer<QQuickItem> shown;     // and what is there now,
    std::optional<qreal> since;     // drawn since then
    std::optional<qreal> lastPress; // that was aimed there
    Press press = Press::aimed;     // the one that is under way
};
