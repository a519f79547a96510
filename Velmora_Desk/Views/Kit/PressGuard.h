#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QQuickItem>

// Sees to it that a click works only what the person aimed at. After a press, whatever comes under the resting pointer
// by itself takes no press until it can have been seen there: a dialog, the next screen, the next row of a list. Nor
// does a dialog that nobody has asked for. What was there before takes each press at once, however quick.
class PressGuard : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

public:
    // A dialog is about to open. Somebody may be about to press what it will cover.
    Q_INVOKABLE void expectDialog();

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *, QEvent *event) override;

private:
    bool isAimed(quint64 time);
    void watch();
    void look();
    bool hasBeenSeen() const;

    QPointF pointer;
    std::optional<QPointF> watched; // where a press was, or may be coming, until the pointer leaves that place
    QPointer<QQuickItem> known;     // what the person has seen there,
    QPointer<QQuickItem> shown;     // and what is there now,
    QElapsedTimer since;            // since then
    quint64 lastPress = 0;          // by the clock of the pointer's events
    bool isIgnoring = false;        // a press that nothing gets, until its end
};
