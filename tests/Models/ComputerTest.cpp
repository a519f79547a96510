#include "Models/Calendar.h"
#include "Models/Clipboard.h"
#include "Models/MultiSwitch.h"
#include "Models/MusicPlayer.h"
#include "Models/ScreenTime.h"
#include "support/ExpectToSpeak.h"

TEST(Computer, SpeaksTheLinesOfTheDevice) {
    expectToSpeak<ClipboardDataRequest>(
        R"({"method":"create","dataType":"clipBoard","content":"a\/b","contentType":"text"})");
    expectToSpeak<ScreenTimeRequestModel>(
        R"({"method":"request","dataType":"ScreenTimeRequest","screenTimeRequestData":[)"
        R"({"userId":1,"type":"day","date":"2026-03-14"},{"type":"year","date":"2026"}]})");
    expectToSpeak<ScreenTimeResponseModel>(
        R"({"method":"response","dataType":"ScreenTimeResponse","screenTimeData":[)"
        R"({"date":"2026-03-14","active_seconds":60,"formatted_time":"1m","hourly_data":[)"
        R"({"hour_slot":9,"active_seconds":60,"formatted_time":"1m","time_range":"09:00 - 10:00"}]},)"
        R"({"month_name":"Mar","active_seconds":60,"formatted_time":"1m"}]})");
    expectToSpeak<CalendarTaskDataModel>(
        R"({"method":"create","dataType":"CalendarTaskData","calendarTaskDetails":[{"userId":1,"taskDetails":[)"
        R"({"taskName":"Call","taskDate":"2026-03-14","taskTime":"09:26"}]}]})");
    expectToSpeak<CalendarEventsResponseModel>(
        R"({"dataType":"calendarEventsResponse","method":"update","events":[)"
        R"({"eventId":"E1","summary":"Talk","date":"2026-03-14","startTime":"09:26","endTime":"10:00"}],"requestId":"R1"})");
    expectToSpeak<MultiSwitchDataModel>(
        R"({"dataType":"MultiSwitchData","method":"create","multiSwitchData":[{"availablePcs":[)"
        R"({"bleNo":1,"isConnected":true,"isForgot":false,"macAddress":"AA:BB","name":"Desk"},)"
        R"({"bleNo":2,"isConnected":false,"isForgot":true,"macAddress":""}]}]})");
}

TEST(Computer, PlaysNothingAtFirst) {
    EXPECT_EQ(
        toLine(MusicPlayerMediaModel{"create", "MusicPlayerMediaData"}),
        R"({"method":"create","dataType":"MusicPlayerMediaData","musicPlayerMediaData":{"musicplayerState":false,)"
        R"("mediaData":{"trackTitle":"No Track","trackArtist":"Unknown","trackAlbum":"Unknown","isPlaying":false,)"
        R"("source":"None","isPrevious":false,"isNext":false,"trackDuration":"0.00","currentDuration":"0.00"}}})");
}
