#include "Models/Connection.h"
#include "Models/DeviceIdentity.h"
#include "Models/DeviceState.h"
#include "Models/DeviceVersions.h"
#include "support/ExpectToSpeak.h"

#include <QSet>

TEST(Devices, SpeakTheLinesOfTheDevice) {
    expectToSpeak<DeviceDataModel>(
        R"({"method":"create","dataType":"DeviceData","dataAvailable":true,"dataSyncDone":false,)"
        R"("deviceDetails":{"deviceId":"D1","deviceName":"Velmora","appVersion":"1.2"}})");
    expectToSpeak<ConnectedDataModel>(
        R"({"method":"updateConnection","dataType":"ConnectedData","connectedDetails":{"isConnected":true,)"
        R"("pcDetails":{"pcId":"S1","pcType":"mac","pcName":"Desk","dataAvailable":false}}})");
    expectToSpeak<UsbConnectionData>(
        R"({"method":"updateConnection","dataType":"UsbConnectedData","connectionStatus":true})");
    expectToSpeak<BluetoothConnectionData>(
        R"({"method":"updateConnection","dataType":"BluetoothConnectedData","bluetoothConnectedData":true})");
    expectToSpeak<BatteryDetailsDataRequest>(
        R"({"batteryLeft":"3 h","batterPercentage":85,"batterySaverOn":false,"dataType":"BatteryDetailsData","method":"update"})");
    expectToSpeak<IdleDialogStateRequest>(R"({"method":"update","dataType":"IdelDialogState","status":true})");
    expectToSpeak<SleepModeDataModel>(R"({"method":"status","dataType":"SleepModeData","sleepMode":true})");
    expectToSpeak<IntroModel>(R"({"screen":"HomeScreen","isBack":false,"isNext":true,"isSkip":false})");
    expectToSpeak<DeviceVersionDataModel>(
        R"({"method":"update","dataType":"DeviceVersionData","deviceVersionData":[{"androidFirmwareVersion":"3.0",)"
        R"("androidVersion":"1.0","mouseVersion":"2.0","userId":1,"androidFirmwareName":"eu"}]})");
}

TEST(Devices, GetTheDateAndTimeInAnyLanguage) {
    const QLocale before;
    QLocale::setDefault(QLocale("fa_IR"));
    const QDateTime moment(QDate(2026, 3, 4), QTime(15, 6, 7));
    EXPECT_EQ(
        toLine(DateTimeDataModel{"update", "DateTimeData", DateTimeData::of(moment)}),
        R"({"method":"update","dataType":"DateTimeData","dateTimeData":{"date":"2026-03-04","time":"15:06:07"}})");
    QLocale::setDefault(before);
}

TEST(Devices, AreTheSameWhenEveryFieldIs) {
    const ConnectedDataModel message{"updateConnection", "ConnectedData", {true, {"S1", "mac", "Desk", false}}};
    ConnectedDataModel other = message;
    other.connectedDetails.pcDetails.pcName = "Sofa";
    EXPECT_EQ(QSet({message, other, message}), QSet({other, message}));
    EXPECT_NE(message, other);
}
