#pragma once

#include "Models/Record.h"

#include <QDateTime>

// In ASCII digits of the Gregorian calendar, whatever this computer's language.
struct DateTimeData {
    QString date; // "2026-03-14"
    QString time; // "09:26:53"
    RECORD(DateTimeData, date, time)

    static DateTimeData of(const QDateTime &moment) {
        return {.date = moment.toString("yyyy-MM-dd"), .time = moment.toString("HH:mm:ss")};
    }
};

// "DateTimeData": this computer's date and time. Only to the device.
struct DateTimeDataModel {
    QString method;
    QString dataType;
    DateTimeData dateTimeData;
    RECORD(DateTimeDataModel, method, dataType, dateTimeData)
};

// "BatteryDetailsData". Only from the device.
struct BatteryDetailsDataRequest {
    QString batteryLeft;
    qint64 batterPercentage = 0; // 0 to 100
    bool batterySaverOn = false;
    QString dataType;
    QString method;
    RECORD(BatteryDetailsDataRequest, batteryLeft, batterPercentage, batterySaverOn, dataType, method)
};

// "IdelDialogState": the pointer is in use. Only to the device.
struct IdleDialogStateRequest {
    QString method;
    QString dataType;
    bool status = false;
    RECORD(IdleDialogStateRequest, method, dataType, status)
};

// "calcState": whether the calculator is in use. Only to the device.
struct CalcState {
    QString dataType;
    QString method;
    QString state; // "open" or "closed"
    RECORD(CalcState, dataType, method, state)
};

// "SleepModeData": whether the device sleeps, in both directions.
struct SleepModeDataModel {
    QString method;
    QString dataType;
    bool sleepMode = false;
    RECORD(SleepModeDataModel, method, dataType, sleepMode)
};

// The step that the first start has reached. Only to the device, and without a `dataType`.
struct IntroModel {
    QString screen; // where it goes on
    bool isBack = false;
    bool isNext = false;
    bool isSkip = false;
    RECORD(IntroModel, screen, isBack, isNext, isSkip)
};
