#pragma once

#include <QObject>
#include <QVariantMap>

#include <memory>

class ImageCache;
class QQuickView;

// The one window. It exists only while the person sees it: hidden, the program keeps no picture of its screens, whose
// state lives on.
class MainWindow : public QObject {
    Q_OBJECT

public:
    // `properties` are those of Main.qml.
    MainWindow(ImageCache &images, QVariantMap properties);
    ~MainWindow() override;

    bool isVisible() const { return view != nullptr; }
    void show();
    void hide();

Q_SIGNALS:
    // Its first picture is on the screen.
    void painted();
    // The person has closed it. It is hidden in a later turn.
    void closed();
    // Ctrl+Q, unless keys are being recorded.
    void quitPressed();

protected:
    bool eventFilter(QObject *object, QEvent *event) override;

private:
    ImageCache &images;
    const QVariantMap properties;
    std::unique_ptr<QQuickView> view;
};
