#include "Platform/Files/FileChooser.h"

#include <QDBusConnection>
#include <QDBusMetaType>
#include <QDBusPendingCallWatcher>
#include <QGuiApplication>
#include <QUuid>
#include <QWindow>

namespace {

constexpr auto portal = "org.freedesktop.portal.Desktop";
constexpr auto portalPath = "/org/freedesktop/portal/desktop";

using Pattern = std::pair<uint, QString>;
using Filter = std::pair<QString, QList<Pattern>>;

QVariant filters(const QString &name, const QStringList &mimeTypes) {
    qDBusRegisterMetaType<Pattern>();
    qDBusRegisterMetaType<Filter>();
    qDBusRegisterMetaType<QList<Filter>>();
    constexpr uint byMimeType = 1;
    Filter filter{name, {}};
    for (const QString &type : mimeTypes)
        filter.second += {byMimeType, type};
    return QVariant::fromValue(QList{filter});
}

// What the dialog is to stay in front of.
QString parentWindow() {
    const QWindow *window = QGuiApplication::focusWindow();
    return window && QGuiApplication::platformName() == "xcb" ? QString("x11:%1").arg(window->winId(), 0, 16)
                                                              : QString();
}

} // namespace

void FileChooser::open(const QString &title, const QString &filterName, const QStringList &mimeTypes) {
    if (!request.isEmpty())
        return;
    // The portal names the request after the caller and its token, so that no answer can come before anybody listens.
    const QDBusConnection bus = QDBusConnection::sessionBus();
    const QString token = QUuid::createUuid().toString(QUuid::Id128);
    request = QString("%1/request/%2/%3").arg(portalPath, bus.baseService().mid(1).replace(u'.', u'_'), token);
    listen(true);

    auto call = QDBusMessage::createMethodCall(portal, portalPath, "org.freedesktop.portal.FileChooser", "OpenFile");
    call << parentWindow() << title
         << QVariantMap{{"handle_token", token}, {"multiple", true}, {"filters", filters(filterName, mimeTypes)}};
    connect(new QDBusPendingCallWatcher(bus.asyncCall(call), this), &QDBusPendingCallWatcher::finished, this,
            [this](QDBusPendingCallWatcher *reply) {
                reply->deleteLater();
                if (reply->isError()) {
                    listen(false);
                    Q_EMIT unavailable();
                }
            });
}

void FileChooser::handleResponse(uint response, const QVariantMap &results) {
    listen(false);
    if (response == 0)
        Q_EMIT chosen(QUrl::fromStringList(results.value("uris").toStringList()));
}

void FileChooser::listen(bool isListening) {
    constexpr auto interface = "org.freedesktop.portal.Request";
    const char *slot = SLOT(handleResponse(uint, QVariantMap));
    QDBusConnection bus = QDBusConnection::sessionBus();
    if (isListening)
        bus.connect(portal, request, interface, "Response", this, slot);
    else
        bus.disconnect(portal, std::exchange(request, {}), interface, "Response", this, slot);
}
