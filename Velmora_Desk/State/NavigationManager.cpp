#include "State/NavigationManager.h"

#include <algorithm>

void NavigationManager::start(MakeScreen makeScreen) {
    make = std::move(makeScreen);
    push(ScreenType::setupScreen);
}

void NavigationManager::push(ScreenType type) {
    stack.append({type, screenFor(type)});
    pathDidChange();
}

void NavigationManager::replace(ScreenType type) {
    const QList<Entry> replaced = stack; // keeps the screens alive until nobody shows them any more
    stack.resize(1);
    push(type);
}

void NavigationManager::interrupt(ScreenType type) {
    for (const Entry &entry : stack.sliced(1))
        if (entry.type == ScreenType::sideMenuView || entry.type == ScreenType::onBoardIndicator)
            setAside += entry;
    replace(type);
}

std::shared_ptr<Screen> NavigationManager::screenFor(ScreenType type) {
    const auto before = std::ranges::find(setAside, type, &Entry::type);
    const auto screen = before == setAside.end() ? make(type) : before->screen;
    if (type == ScreenType::sideMenuView) // where every interruption ends
        setAside.clear();
    else if (before != setAside.end())
        setAside.erase(before);
    return screen;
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
