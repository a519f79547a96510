#include "Models/Record.h"

#include <gtest/gtest.h>

namespace {

struct Inner {
    bool flag = false;
    RECORD(Inner, flag)
};

struct Sample {
    QString text;
    qint64 number = 0;
    std::optional<qint64> optional;
    std::optional<qint64> nullable;
    bool pinned = false;
    QList<Inner> inners;
    QString local = "stays here";
    RECORD(Sample, text, KEY("batterPercentage", number), optional, OR_NULL(nullable), OR_DEFAULT(pinned), inners)
};

const QByteArray complete =
    R"({"text":"a","batterPercentage":50,"optional":7,"nullable":8,"pinned":true,"inners":[{"flag":true}]})";

} // namespace

TEST(Record, WritesOneCompactLineWithItsKeys) {
    EXPECT_EQ(
        toLine(Sample{.text = "a", .number = 50, .optional = 7, .nullable = 8, .pinned = true, .inners = {{true}}}),
        complete);
    EXPECT_EQ(toLine(Sample()), R"({"text":"","batterPercentage":0,"nullable":null,"pinned":false,"inners":[]})");
}

TEST(Record, EscapesTextsSoThatTheyReadBackTheSame) {
    const QString text = QString::fromUtf8("a/b\\c\"d\n\r\t\b\f\x01 é 😀 ") + QChar(0x2028);
    const QByteArray line = toLine(Sample{.text = text, .nullable = 0});
    EXPECT_TRUE(line.startsWith(R"({"text":"a\/b\\c\"d\n\r\t\b\f\u0001 é 😀 )")) << line.constData();
    EXPECT_EQ(fromLine<Sample>(line)->text, text);
    EXPECT_TRUE(toLine(Sample{.text = "a/b"}, Slashes::Plain).contains("a/b"));
}

TEST(Record, WritesTextsOfAnyLengthAndAlwaysValidOnes) {
    const QString text = QString::fromUtf8("é\n").repeated(5000);
    EXPECT_EQ(fromLine<Sample>(toLine(Sample{.text = text, .nullable = 0}))->text, text);
    const QChar halfOfAPair(0xd83d);
    EXPECT_EQ(fromLine<Sample>(toLine(Sample{.text = halfOfAPair, .nullable = 0}))->text,
              QChar(QChar::ReplacementCharacter));
}

TEST(Record, ReadsWhatItKnowsAndIgnoresTheRest) {
    const auto sample = fromLine<Sample>(R"( {"unknown":[1], "inners":[], "text":"a\/b", "nullable":1, "optional":null,
                                             "pinned":null, "batterPercentage":5e1} )");
    ASSERT_TRUE(sample);
    EXPECT_EQ(sample->text, "a/b");
    EXPECT_EQ(sample->number, 50);
    EXPECT_FALSE(sample->optional);
    EXPECT_FALSE(sample->pinned);
    EXPECT_EQ(sample->local, "stays here");
}

TEST(Record, FailsAsAWholeAndNamesTheField) {
    const struct {
        const char *from, *to, *field;
    } cases[] = {
        {R"("text":"a",)", "", "text"},
        {R"("text":"a")", R"("text":null)", "text"},
        {R"("text":"a")", R"("text":1)", "text"},
        {"50", R"("50")", "batterPercentage"},
        {"50", "50.5", "batterPercentage"},
        {"50", "9223372036854775808", "batterPercentage"},
        {"50", "true", "batterPercentage"},
        {R"("optional":7)", R"("optional":"7")", "optional"},
        {R"("nullable":8)", R"("nullable":null)", "nullable"},
        {R"("nullable":8,)", "", "nullable"},
        {R"("pinned":true)", R"("pinned":1)", "pinned"},
        {R"([{"flag":true}])", R"([{"flag":true},{"flag":0}])", "inners[1].flag"},
        {R"([{"flag":true}])", R"({"flag":true})", "inners"},
    };
    for (const auto &[from, to, field] : cases) {
        QString error;
        EXPECT_FALSE(fromLine<Sample>(QByteArray(complete).replace(from, to), &error)) << from << " -> " << to;
        EXPECT_TRUE(error.endsWith(": " + QString(field))) << error.toStdString();
    }
}

TEST(Record, RefusesDamagedTextsAndSaysWhy) {
    const std::pair<QByteArray, QByteArray> damages[] = {{complete, ""},
                                                         {complete, "[]"},
                                                         {"]}", "]"},
                                                         {"]}", "]}}"},
                                                         {"\"a\"", "\"\xff\""},
                                                         {"50", "5x"},
                                                         {"50", QByteArray(400, '9')},
                                                         {"[{", QByteArray(1'000'000, '[')}};
    for (const auto &[from, to] : damages) {
        QString error;
        EXPECT_FALSE(fromLine<Sample>(QByteArray(complete).replace(from, to), &error)) << to.left(20).constData();
        EXPECT_FALSE(error.isEmpty());
    }
}

TEST(Record, KeepsEveryWholeNumberExact) {
    for (const qint64 number :
         {std::numeric_limits<qint64>::min(), qint64(-1), (qint64(1) << 53) + 1, std::numeric_limits<qint64>::max()})
        EXPECT_EQ(fromLine<Sample>(toLine(Sample{.number = number, .nullable = 0}))->number, number);
}
