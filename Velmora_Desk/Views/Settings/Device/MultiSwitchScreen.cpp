#include "Views/Settings/Device/MultiSwitchScreen.h"

#include "Base/Log.h"

void MultiSwitchScreen::logPCName(const QString &name) const {
    logLine("pc---name-----multiconnect-- ", name.size(), " characters");
}

void MultiSwitchScreen::forgetPC(qint64 bleNo) {
    QList<AvailablePC> pcs = services.tables.multiSwitch.fetchAll();
    const auto pc = std::ranges::find(pcs, bleNo, &AvailablePC::bleNo);
    if (pc == pcs.end() || !pc->isConnected)
        return;
    pc->isForgot = true;
    if (services.tables.multiSwitch.forget(bleNo))
        logLine("✅ Updated DB with isForgot = true for BLE: ", bleNo);
    else
        logLine("❌ Failed to update DB records");

    // The device is told even if storing has failed: it owns the list, and the table is only a copy.
    const QByteArray text = toLine(MultiSwitchDataModel{"MultiSwitchData", "create", {{pcs}}}, Slashes::Plain);
    services.hub.sendDataToDevice(text);
}

void MultiSwitchScreen::loadAvailablePCs() {
    const Rows<AvailablePC> pcs = services.tables.multiSwitch.fetchAll();
    if (!pcs.failed())
        computers.set(pcs, [](const AvailablePC &pc) {
            return QVariantMap{{"bleNo", pc.bleNo}, {"name", *pc.name}, {"isConnected", pc.isConnected}};
        });
}
