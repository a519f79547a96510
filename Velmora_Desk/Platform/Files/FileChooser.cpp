#include "Platform/Files/FileChooser.h"

#include "Platform/Portal.h"

#include <QDBusConnection>
#include <QDBusMetaType>
#include <QDBusServiceWatcher>
#include <QVariantMap>

namespace {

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

} // namespace

FileChooser::FileChooser() {
    // A portal that crashes takes its dialog along, and never answers.
    const auto portal = new QDBusServiceWatcher(Portal::service, QDBusConnection::sessionBus(),
                                                QDBusServiceWatcher::WatchForUnregistration, this);
    connect(portal, &QDBusServiceWatcher::serviceUnregistered, this, [this] { isOpen = false; });
}

void FileChooser::open(const QString &title, const QString &filterName, const QStringList &mimeTypes) {
    if (std::exchange(isOpen, true))
        return;
    Portal::ask(this, "org.freedesktop.portal.FileChooser", "OpenFile", {Portal::frontWindow(), title},
                {{"multiple", true}, {"filters", filters(filterName, mimeTypes)}},
                [this](Portal::Answer answer, const QVariantMap &results) {
                    isOpen = false;
                    if (answer == Portal::Answer::Yes)
                        Q_EMIT chosen(QUrl::fromStringList(results.value("uris").toStringList()));
                    else if (answer == Portal::Answer::Unavailable)
                        Q_EMIT unavailable();
                });
}
