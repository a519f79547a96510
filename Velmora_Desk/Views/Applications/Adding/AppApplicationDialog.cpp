#include "Views/Applications/Adding/AppApplicationDialog.h"

#include "ViewModels/Applications/ApplicationAdder.h"
#include "ViewModels/ScreenServices.h"

#include <QPointer>

AppApplicationDialog::AppApplicationDialog(ScreenServices &services, ApplicationAdder &adder)
    : services(services), adder(adder), userId(services.constants.currentUserId().value_or(0)) {
    connect(&services.constants, &AppConstants::applicationsChanged, this, &AppApplicationDialog::list);
}

void AppApplicationDialog::open() {
    text = QString();
    addedAppIds = adder.addedAppIds(userId).value_or(QSet<qint64>());
    isShown = true;
    list();
    services.applications.refresh(); // one may have been installed or removed meanwhile
}

void AppApplicationDialog::addApplication(qint64 appId) {
    const AppConstants &constants = services.constants;
    const QList<ApplicationData> all = constants.installedApps + constants.allSystemInstalledApp;
    const auto application = std::ranges::find(all, appId, &ApplicationData::id);
    if (isloading || application == all.end())
        return;
    const bool isOther = application - all.begin() >= constants.installedApps.size();
    isloading = adder.addApplication(*application, isOther, userId, [dialog = QPointer(this)] {
        if (dialog)
            dialog->isloading = false;
    });
    addedAppIds = adder.addedAppIds(userId).value_or(addedAppIds);
    list();
    if (isloading)
        Q_EMIT added();
}

void AppApplicationDialog::closeDialog() {
    if (isloading)
        return;
    isShown = false;
    Q_EMIT closed();
}

void AppApplicationDialog::list() {
    if (!isShown)
        return;
    const QString wanted = text.value().toLower();
    QList<QVariantMap> entries;
    for (const bool isOther : {false, true}) {
        QList<ApplicationData> section =
            isOther ? services.constants.allSystemInstalledApp : services.constants.installedApps;
        section.removeIf(
            [&](const ApplicationData &application) { return !application.name.toLower().contains(wanted); });
        for (const ApplicationData &application : std::as_const(section))
            entries += QVariantMap{{"id", application.id},
                                   {"name", application.name},
                                   {"iconName", application.iconName},
                                   {"isOther", isOther},
                                   {"isAdded", addedAppIds.contains(application.id)},
                                   {"isFirst", application.id == section.constFirst().id},
                                   {"isLast", application.id == section.constLast().id}};
    }
    rows.set(entries);
}
