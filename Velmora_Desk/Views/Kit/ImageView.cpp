/*
 * Keeps an in-memory image and draws it as one textured rectangle that fills the item. Setting an
 * image only marks it new and asks for a repaint; the paint step then builds the node.
 */
#include "Views/Kit/ImageView.h"

#include <QQuickWindow>
#include <QSGImageNode>

void ImageView::setImage(const QImage &newImage) {
    image = newImage;
    isNew = true;
    update();
}

QSGNode *ImageView::updatePaintNode(QSGNode *old, UpdatePaintNodeData *) {
    auto node = static_cast<QSGImageNode *>(old);
    // The texture is made only with a fresh node, so a new picture drops the old node, while a
    // resize keeps it.
    if (std::exchange(isNew, false))
        delete std::exchange(node, nullptr);
    if (image.isNull())
        return nullptr;
    if (!node) {
        node = window()->createImageNode();
        node->setTexture(window()->createTextureFromImage(image));
        node->setOwnsTexture(true);
        node->setFiltering(QSGTexture::Linear);
    }
    node->setRect(boundingRect());
    return node;
}
