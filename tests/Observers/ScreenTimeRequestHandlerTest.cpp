#include "Observers/ScreenTimeRequestHandler.h"
#include "ObserverTest.h"
#include "support/TestDatabase.h"

class ScreenTimeRequestHandlerTest : public ObserverTest {
protected:
    // The seconds of each entry of the answer; none without an answer.
    std::optional<QList<qint64>> ask(const QByteArray &questions) {
        hub.processReceivedMessage(R"({"method":"get","dataType":"ScreenTimeRequest","screenTimeRequestData":[)" +
                                   questions + "]}");
        const auto response = fromLine<ScreenTimeResponseModel>(take().value(0));
        if (!response)
            return std::nullopt;
        EXPECT_EQ(response->method + ' ' + response->dataType, "response ScreenTimeResponse");
        QList<qint64> seconds;
        for (const ScreenTimeResponseItem &item : response->screenTimeData)
            seconds += item.active_seconds;
        return seconds;
    }

    TestDatabase file;
    DBCentralManager db{file.path};
    ScreenTimeDBManager table{db};
    ScreenTimeRequestHandler handler{hub, table};
};

TEST_F(ScreenTimeRequestHandlerTest, AnswersEachQuestion) {
    table.addActiveSeconds("2026-03-07", 9, 1); // a Saturday
    table.addActiveSeconds("2026-03-08", 9, 20);
    table.addActiveSeconds("2026-03-14", 9, 300);
    table.addActiveSeconds("2026-04-01", 9, 4000);
    const struct {
        const char *questions;
        std::optional<QList<qint64>> seconds;
    } cases[] = {
        {R"({"type":"Day","date":"2026-03-08"},{"userId":3,"type":"date","date":"2026-03-09"})", {{20, 0}}},
        {R"({"type":"week","date":"2026-03-08"})", {{20, 0, 0, 0, 0, 0, 300}}},
        {R"({"type":"week","date":"2026-03-14"})", {{20, 0, 0, 0, 0, 0, 300}}},
        {R"({"type":"month","date":"2026-03-14"})", {{1, 20, 300}}},
        {R"({"type":"year","date":"2026"})", {{0, 0, 321, 4000, 0, 0, 0, 0, 0, 0, 0, 0}}},
        {R"({"type":"week","date":"soon"},{"type":"month","date":"2026"},{"type":"year","date":""})", QList<qint64>()},
        {R"({"type":"hour","date":"2026-03-08"})", QList<qint64>()},
        {"", QList<qint64>()},
        {R"({"type":"day"})", std::nullopt},
    };
    for (const auto &[questions, seconds] : cases)
        EXPECT_EQ(ask(questions), seconds) << questions;
}
