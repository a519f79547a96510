#pragma once

#include "Base/Clock.h"
#include "Platform/Input/HeldKeys.h"
#include "Platform/Windows/ScreenAreas.h"

#include <QPoint>
#include <QQuickView>
#include <QVariantMap>

#include <memory>

class ImageCache;

// The one window. It exists only while the person sees it: hidden, the program keeps no picture of its screens, whose
// state lives on.
class MainWindow : public QObject {
    Q_OBJECT

public:
    // `properties` are those of Main.qml.
    MainWindow(Clock &clock, Queue &main, ImageCache &images, QVariantMap properties);
    ~MainWindow() override;

    bool isVisible() const { return view && !(view->windowStates() & Qt::WindowMinimized); }
    bool hasKeyboard() const { return view && view->isActive(); }
    void show(bool takesKeyboard = true);
    void hide();

Q_SIGNALS:
    // The window's first picture is on the screen.
    void painted();
    // The person has closed it. It is hidden in a later turn.
    void closed();
    // The person has pressed a button or a key.
    void personActs();
    // Ctrl+Q, unless keys are being recorded.
    void quitPressed();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    const QScreen &screenOfWindowAt(QPoint corner) const;
    QSize sizeIn(const QRect &area) const;
    void fit();
    void awaitRest();

    Clock &clock;
    Queue &main;
    ImageCache &images;
    const QVariantMap properties;
    QSize design; // of the screens
    // For the border and the title bar that the desktop puts around it.
    static constexpr QSize roomForFrame{10, 40};
    QSize border = roomForFrame; // what they have taken last
    std::optional<QPoint> place; // of its frame, where the person has left it
    Timer rest;
    int looks = 0; // at where it lies are still to come
    ScreenAreas areas;
    const HeldKeys heldKeys;
    std::unique_ptr<QQuickView> view;
};
