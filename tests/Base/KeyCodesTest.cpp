/*
 * Checks the tables that turn key codes into names and back. There are several kinds of name, and
 * a word that one lookup knows may be unknown to another, so each lookup is also given names that
 * it has to refuse.
 */
#include "Base/KeyCodes.h"

#include <gtest/gtest.h>

#include <set>

TEST(KeyCodes, KnowsEveryCharacterKey) {
    const std::pair<char, int> codes[] = {
        {'A', 0},   {'S', 1},  {'D', 2},  {'F', 3},  {'H', 4},  {'G', 5},  {'Z', 6},  {'X', 7},   {'C', 8},  {'V', 9},
        {'B', 11},  {'Q', 12}, {'W', 13}, {'E', 14}, {'R', 15}, {'Y', 16}, {'T', 17}, {'1', 18},  {'2', 19}, {'3', 20},
        {'4', 21},  {'6', 22}, {'5', 23}, {'=', 24}, {'9', 25}, {'7', 26}, {'-', 27}, {'8', 28},  {'0', 29}, {']', 30},
        {'O', 31},  {'U', 32}, {'[', 33}, {'I', 34}, {'P', 35}, {'L', 37}, {'J', 38}, {'\'', 39}, {'K', 40}, {';', 41},
        {'\\', 42}, {',', 43}, {'/', 44}, {'N', 45}, {'M', 46}, {'.', 47}, {'`', 50},
    };
    for (const auto &[character, code] : codes) {
        const QString name = QChar::fromLatin1(character);
        EXPECT_EQ(KeyCodes::fromWindowsName(name), code) << character;
        // Case doesn't matter on the way in, but the way back gives the capital letter, as in the
        // table.
        EXPECT_EQ(KeyCodes::fromWindowsName(name.toLower()), code) << character;
        EXPECT_EQ(KeyCodes::windowsName(quint16(code)), name) << code;
    }
    EXPECT_EQ(std::size(codes), 47);
}

TEST(KeyCodes, KeepsApartWhatANameMeansInEachPlace) {
    EXPECT_EQ(KeyCodes::fromWindowsName("Control"), KeyCodes::Command);
    // The same key is "del" here and not in fromName(), while "Forward Delete" is known there and
    // not here.
    EXPECT_EQ(KeyCodes::fromWindowsName("del"), KeyCodes::Delete);
    EXPECT_EQ(KeyCodes::fromName("Forward Delete"), KeyCodes::ForwardDelete);
    EXPECT_EQ(KeyCodes::recordedName(KeyCodes::Left), QString::fromUtf8("←"));
    for (const char *name : {"", " ", "é", "PRTSCN", "forward delete"})
        EXPECT_FALSE(KeyCodes::fromWindowsName(name)) << name;
    for (const char *name : {"", "ctrl", "f5", "del", "c"})
        EXPECT_FALSE(KeyCodes::fromName(name)) << name;

    int named = 0;
    for (int code = 0; code < 256; ++code)
        named += !KeyCodes::windowsName(quint16(code)).isEmpty();
    // The 47 character keys above and 30 others: a name given to one more code, or lost, changes
    // this sum.
    EXPECT_EQ(named, 47 + 30);
}
