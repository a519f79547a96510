#pragma once

#include <QQuickView>

// A window that is led to the state to be drawn.
class Stage {
public:
    Stage();

    // Shows a component, such as "qrc:/Velmora/LoadingScreen.qml", by itself.
    void show(const QString &component, const QVariantMap &properties = {});
    void movePointerTo(QPoint place);

    // The window as soon as nothing moves in it any more; after two seconds as it then is.
    QImage draw(QSize size);

private:
    QQuickView window;
};

// The pictures of one family of screens. Each has its name, and a function that leads the stage there:
//
//     const Pictures pictures = {
//         {"LoadingScreen", [](Stage &stage) { stage.show("qrc:/Velmora/LoadingScreen.qml"); }},
//     };
class Pictures {
public:
    using Picture = std::pair<const char *, std::function<void(Stage &)>>;

    Pictures(std::initializer_list<Picture> pictures) { all().append(pictures); }

    static QList<Picture> &all() {
        static QList<Picture> pictures;
        return pictures;
    }
};
