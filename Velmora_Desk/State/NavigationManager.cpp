#include "State/NavigationManager.h"

void NavigationManager::start(MakeScreen makeScreen) {
    make = std::move(makeScreen);
    push(ScreenType::setupScreen);
}

void NavigationManager::push(ScreenType type) {
    stack.append({type, make(type)});
    pathDidChange();
}

// Screens that leave the stack stay until all who listen have let go of them.
void NavigationManager::replace(ScreenType type) {
    const QList<Entry> replaced = stack;
    stack.resize(1);
    push(type);
}

void NavigationManager::pop() {
    if (stack.size() < 2)
        return;
    const Entry popped = stack.takeLast();
    pathDidChange();
}

QList<ScreenType> NavigationManager::path() const {
    QList<ScreenType> types;
    for (const Entry &entry : stack.sliced(std::min<qsizetype>(1, stack.size())))
        types += entry.type;
    return types;
}

void NavigationManager::pathDidChange() {
    Q_EMIT pathChanged();
    shown.show(stack.constLast().screen);
}
