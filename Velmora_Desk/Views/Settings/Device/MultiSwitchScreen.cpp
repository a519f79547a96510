/*
 * Lists the paired computers from their table and has a connected one forgotten, which is stored
 * and announced to the device in one step.
 */
#include "Views/Settings/Device/MultiSwitchScreen.h"

#include "Base/Log.h"

void MultiSwitchScreen::logPCName(const QString &name) const {
    // Logs only the length, so the computer's name stays out of the log.
    logLine("pc---name-----multiconnect-- ", name.size(), " characters");
}

void MultiSwitchScreen::forgetPC(qint64 bleNo) {
    const auto pcs = services.tables.multiSwitch.fetchAll();
    const auto pc = std::ranges::find(pcs, bleNo, &AvailablePC::bleNo);
    if (pc == pcs.end() || !pc->isConnected)
        return;
    // The mark and the notice to the device share a transaction; if either fails, the whole counts
    // as failed.
    const bool isForgotten = services.tables.db.transaction([&] {
        return services.tables.multiSwitch.forget(bleNo) && services.settingsPush.changed("MultiSwitchData", 0);
    });
    if (isForgotten)
        logLine("✅ Updated DB with isForgot = true for BLE: ", bleNo);
    else
        logLine("❌ Failed to update DB records");
}

void MultiSwitchScreen::loadAvailablePCs() {
    const Rows<AvailablePC> pcs = services.tables.multiSwitch.fetchAll();
    // A failed read leaves the shown list as it was.
    if (!pcs.failed())
        computers.set(pcs, [](const AvailablePC &pc) {
            return QVariantMap{{"bleNo", pc.bleNo}, {"name", *pc.name}, {"isConnected", pc.isConnected}};
        });
}
