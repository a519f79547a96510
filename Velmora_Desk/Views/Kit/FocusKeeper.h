#pragma once

#include <QQuickItem>

// Sees to it that a person who works its window with the keyboard always sees where that is. When the control that had
// it is deleted, hidden or disabled, the one that takes its place gets it; on a new screen or dialog, the first.
// From a click until the next key it leaves the keyboard alone. Besides, Tab goes through a list in the order that is
// seen.
class FocusKeeper : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT

public:
    // A key that no control has used: the arrows, Home, End, Page Up and Page Down lead through lists and scroll areas.
    // False when it leads nowhere.
    Q_INVOKABLE bool leadOn(int key);

protected:
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    bool eventFilter(QObject *, QEvent *event) override;

private:
    void keepFocus();

    bool isWorkedWithKeys = false;
    QMetaObject::Connection hiding; // of what has the keyboard
};
