#include "Views/Settings/Device/MultiSwitchScreen.h"

#include "Base/Log.h"

void MultiSwitchScreen::logPCName(const QString &name) const { logLine("pc---name-----multiconnect-- ", name); }

void MultiSwitchScreen::forgetPC(qint64 bleNo) {
    QList<AvailablePC> pcs = availablePCs;
    const auto pc = std::ranges::find(pcs, bleNo, &AvailablePC::bleNo);
    if (pc == pcs.end() || !pc->isConnected)
        return;
    pc->isForgot = true;
    if (services.tables.multiSwitch.saveAll(pcs))
        logLine("✅ Updated DB with isForgot = true for BLE: ", bleNo);
    else
        logLine("❌ Failed to update DB records");
    loadAvailablePCs();

    // The pairing is the device's, and the table only a copy of its list: it is told either way.
    const QByteArray text = toLine(MultiSwitchDataModel{"MultiSwitchData", "create", {{pcs}}}, Slashes::Plain);
    logLine("📤 Sending unlink JSON: ", text);
    services.hub.sendDataToDevice(text);
}

void MultiSwitchScreen::loadAvailablePCs() {
    availablePCs = services.tables.multiSwitch.fetchAll();
    entries.set(availablePCs, [](const AvailablePC &pc) {
        return QVariantMap{{"bleNo", pc.bleNo}, {"name", *pc.name}, {"isConnected", pc.isConnected}};
    });
}
