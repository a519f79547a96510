#include "Views/Applications/Adding/AppApplicationDialog.h"

#include "State/AppConstants.h"
#include "ViewModels/Applications/ApplicationAdder.h"

#include <QPointer>

AppApplicationDialog::AppApplicationDialog(AppConstants &constants, ApplicationAdder &adder)
    : constants(constants), adder(adder) {
    connect(&constants, &AppConstants::applicationsChanged, this, &AppApplicationDialog::list);
}

void AppApplicationDialog::open() {
    text = QString();
    addedAppIds = adder.addedAppIds().value_or(QSet<qint64>());
    isShown = true;
    list();
}

void AppApplicationDialog::addApplication(qint64 appId) {
    const QList<ApplicationData> all = constants.installedApps + constants.allSystemInstalledApp;
    const auto application = std::ranges::find(all, appId, &ApplicationData::id);
    if (isloading || application == all.end())
        return;
    const bool isOther = application - all.begin() >= constants.installedApps.size();
    isloading = adder.addApplication(*application, isOther, [dialog = QPointer(this)] {
        if (dialog)
            dialog->isloading = false;
    });
    addedAppIds = adder.addedAppIds().value_or(addedAppIds);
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

QList<ApplicationData> AppApplicationDialog::otherApplications() const {
    QSet<QString> supported;
    for (const ApplicationData &application : std::as_const(constants.installedApps))
        supported += application.name.toLower();
    QList<ApplicationData> others = constants.allSystemInstalledApp;
    others.removeIf([&](const ApplicationData &application) { return supported.contains(application.name.toLower()); });
    return others;
}

void AppApplicationDialog::list() {
    if (!isShown)
        return;
    const QString wanted = text.value().toLower();
    QList<QVariantMap> entries;
    for (const bool isOther : {false, true}) {
        QList<ApplicationData> section = isOther ? otherApplications() : constants.installedApps;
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
    listed.set(entries);
}
