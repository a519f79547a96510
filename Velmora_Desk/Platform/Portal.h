#pragma once

#include <QObject>
#include <QSet>
#include <QVariantMap>

#include <functional>

// The desktop's portal, through which a program asks for what the person has to allow or choose. For this folder only.
namespace Portal {

constexpr auto service = "org.freedesktop.portal.Desktop";
constexpr auto path = "/org/freedesktop/portal/desktop";

enum class Answer : uint { Yes, No, Ended, Unavailable }; // the first three as the portal numbers them
using Then = std::function<void(Answer, const QVariantMap &results)>;

// `options` are the last of the method's arguments. `then` gets the answer, unless `owner` is gone by then. Main thread
// only.
void ask(QObject *owner, const QString &interface, const QString &method, const QVariantList &arguments,
         const QVariantMap &options, Then then);
// Takes back what this owner has asked and has no answer to, with its dialog.
void takeBack(QObject *owner);

// The dialogs that programs have asked for here and have no answer from, also those that are still to be shown. Waits
// for the portal: never on the main thread.
QSet<QString> openDialogs();

// The window that the person uses, as a portal wants it named: its dialog stays in front of that. Main thread only.
QString frontWindow();

// Of this program's objects at the portal: the one that it has given this token.
QString objectPath(const QString &kind, const QString &token);
QString newToken();

} // namespace Portal
