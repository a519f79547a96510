/*
 * Asks OpenGL for its renderer's name on a surface that is never shown, and takes a missing name
 * or a software renderer's for no graphics card.
 */
#include "Views/Kit/Graphics.h"

#include <QOffscreenSurface>
#include <QOpenGLContext>
#include <QOpenGLFunctions>

namespace {

// Empty where there is no OpenGL.
QByteArray rendererName() {
    QOffscreenSurface surface;
    surface.create();
    QOpenGLContext context;
    if (!context.create() || !context.makeCurrent(&surface))
        return {};
    return reinterpret_cast<const char *>(context.functions()->glGetString(GL_RENDERER));
}

} // namespace

bool Graphics::hasCard() const {
    // Static, so that the context is made only once.
    static const QByteArray name = rendererName().toLower();
    return !name.isEmpty() && !name.contains("llvmpipe") && !name.contains("softpipe") && !name.contains("software");
}
