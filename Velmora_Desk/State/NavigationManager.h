#pragma once

#include "State/ShownScreen.h"

#include <QList>

enum class ScreenType {
    bluetoothScan,
    usbScan,
    setupScreen,
    helloScreen,
    onBoardIndicator,
    sideMenuView,
    nameEnter,
    sleepModeView,
};

// The stack of screens in the main window. Its root, the set-up screen, is always there; the path lies on top of it.
// Main thread only.
class NavigationManager : public QObject {
    Q_OBJECT
    Q_PROPERTY(Screen *topmost READ topmost NOTIFY pathChanged)

public:
    using MakeScreen = std::function<std::unique_ptr<Screen>(ScreenType)>;

    NavigationManager(Queue &main, Listeners &changes) : shown(main, changes) {}

    // Puts the root on the stack. `make` builds every screen.
    void start(MakeScreen make);

    void push(ScreenType type);
    // Makes `type` the only screen above the root.
    void replace(ScreenType type);
    // Removes the topmost screen above the root, if there is one.
    void pop();

    // The same as `replace`, for as long as the device is away. The screens that a person works in are set aside
    // meanwhile: when they are pushed again, they are as they were.
    void interrupt(ScreenType type);
    // There is nothing to come back to: another profile is in use.
    void forgetInterrupted() { setAside.clear(); }

    // The screens above the root, lowest first.
    QList<ScreenType> path() const;

    // The one that the person sees.
    Screen *topmost() const { return stack.isEmpty() ? nullptr : stack.constLast().screen.get(); }

Q_SIGNALS:
    void pathChanged();

private:
    struct Entry {
        ScreenType type;
        std::shared_ptr<Screen> screen;
    };

    std::shared_ptr<Screen> screenFor(ScreenType type);
    void pathDidChange();

    MakeScreen make;
    QList<Entry> stack, setAside;
    ShownScreen shown;
};
