#pragma once

#include "Models/Applications.h"
#include "State/EntryList.h"
#include "State/Exposed.h"
#include "State/Published.h"

#include <QSet>

class ApplicationAdder;
struct ScreenServices;

// The dialog in which a person adds applications of this computer to their own, whoever uses the device by then. A
// screen that offers it has one as a member, and shows it with `AppApplicationDialog { dialog: screen.appDialog }`.
class AppApplicationDialog : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isShown, false)
    PUBLISHED(bool, isloading, false) // an application is being added
    PUBLISHED(QString, text)          // to search for
    // {id, name, iconName, isOther, isAdded, isFirst, isLast}; the last two say whether it begins or ends its section.
    EXPOSED(EntryList, rows)

public:
    AppApplicationDialog(ScreenServices &services, ApplicationAdder &adder);

    Q_INVOKABLE void open();
    Q_INVOKABLE void addApplication(qint64 appId);
    // Not while an application is being added.
    Q_INVOKABLE void closeDialog();

Q_SIGNALS:
    // The user has got another application. The device may not know of it yet.
    void added();
    void closed();

private:
    void list();

    ScreenServices &services;
    ApplicationAdder &adder;
    const qint64 userId;
    QSet<qint64> addedAppIds;
    QPropertyNotifier search = text.addNotifier([this] { list(); });
};
