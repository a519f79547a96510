#include "Persistence/ScreenTimeDBManager.h"
#include "support/CapturedLog.h"
#include "support/TestDatabase.h"

#include <gtest/gtest.h>

class ScreenTimeDBManagerTest : public testing::Test {
protected:
    TestDatabase file;
    CapturedLog log;
    DBCentralManager db{file.path};
    ScreenTimeDBManager screenTime{db};
};

TEST_F(ScreenTimeDBManagerTest, AddsUpTheHoursOfADay) {
    EXPECT_EQ(toLine(*screenTime.dayReport("2026-03-14")),
              R"({"date":"2026-03-14","active_seconds":0,"formatted_time":"0m","hourly_data":[]})");
    for (const auto &[hour, seconds] : {std::pair(23, 59), {9, 3600}, {9, 60}})
        EXPECT_TRUE(screenTime.addActiveSeconds("2026-03-14", hour, seconds));
    EXPECT_TRUE(screenTime.addActiveSeconds("2026-03-15", 9, 1));
    EXPECT_EQ(toLine(*screenTime.dayReport("2026-03-14")),
              R"({"date":"2026-03-14","active_seconds":3719,"formatted_time":"1h 1m","hourly_data":[)"
              R"({"hour_slot":9,"active_seconds":3660,"formatted_time":"1h 1m","time_range":"09:00 - 10:00"},)"
              R"({"hour_slot":23,"active_seconds":59,"formatted_time":"0m","time_range":"23:00 - 00:00"}]})");
}

TEST_F(ScreenTimeDBManagerTest, ReportsMonthsAndYears) {
    for (const auto &[date, seconds] : {std::pair("2026-03-31", 3599),
                                        {"2026-03-01", 7500},
                                        {"2026-04-01", 60},
                                        {"2025-03-01", 60},
                                        {"2062-03-01", 60}})
        screenTime.addActiveSeconds(date, 9, seconds);
    EXPECT_EQ(toColumn(screenTime.monthReport(2026, 3)),
              R"([{"date":"2026-03-01","active_seconds":7500,"formatted_time":"2h 5m"},)"
              R"({"date":"2026-03-31","active_seconds":3599,"formatted_time":"59m"}])");

    const auto year = screenTime.yearReport(2026);
    ASSERT_EQ(year.size(), 12);
    EXPECT_EQ(toLine(year[0]), R"({"month_name":"Jan","active_seconds":0,"formatted_time":"0m"})");
    EXPECT_EQ(toLine(year[2]), R"({"month_name":"Mar","active_seconds":11099,"formatted_time":"3h 4m"})");
    EXPECT_EQ(year[3].active_seconds, 60);
    // A device that asks for a beginning of a year gets no century.
    EXPECT_EQ(screenTime.yearReport(20)[2].active_seconds, 0);
}
