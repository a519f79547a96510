#pragma once

#include <QElapsedTimer>
#include <QPointer>
#include <QQuickItem>

// Sees to it that a double click works only what the person aimed at. After a press, whatever comes under the resting
// pointer by itself takes no press until it can have been seen there: a dialog, the next screen, the next row of a
// list. What was there before takes each press at once, however quick.
class PressGuard : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *, QEvent *event) override;

private:
    bool isAimed(QPointF place);
    void look();
    bool hasBeenSeen() const;

    std::optional<QPointF> pressed; // where the last press was, until the pointer leaves that place
    QPointer<QQuickItem> known;     // what the person has seen there,
    QPointer<QQuickItem> shown;     // and what is there now,
    QElapsedTimer since;            // since then
    bool isIgnoring = false;        // a press that nothing gets, until its end
};
