#pragma once

#include <QImage>
#include <QQuickItem>

// Shows a picture that is in memory, stretched to its own size.
class ImageView : public QQuickItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QImage image MEMBER image WRITE setImage)

public:
    ImageView() { setFlag(ItemHasContents); }

    void setImage(const QImage &image);

protected:
    QSGNode *updatePaintNode(QSGNode *old, UpdatePaintNodeData *) override;

private:
    QImage image;
    bool isNew = false; // the picture has not been handed to the graphics yet
};
