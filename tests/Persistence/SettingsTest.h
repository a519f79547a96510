#pragma once

#include "Persistence/SettingsTable.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gmock/gmock.h>

class SettingsTest : public testing::Test {
protected:
    // The switches that are on, in alphabetical order.
    static QStringList on(const Found<Settings> &settings) {
        EXPECT_TRUE(settings) << "no row";
        QStringList names = settings.value_or(Settings()).keys(1);
        names.sort(Qt::CaseInsensitive);
        return names;
    }

    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
};
