/*
 * Checks how names are compared and text is counted: by what a reader sees, not by code points.
 */
#include "Base/Text.h"
#include "Base/Names.h"

#include <gtest/gtest.h>

TEST(Text, FoldsNamesThatPeopleTakeForTheSame) {
    const QString folded = foldedName("Focus");
    for (const char *name : {" focus\n", "FÓCUS", "fo\u0301cus"})
        EXPECT_EQ(foldedName(name), folded) << name;
    for (const char *name : {"Focus 2", "Fokus", ""})
        EXPECT_NE(foldedName(name), folded) << name;
    // These differ only in the sound mark, which Unicode can split off like the accent of "Ó";
    // dropping every mark would make them one.
    EXPECT_NE(foldedName("ハブ"), foldedName("パブ"));
}

TEST(Text, TakesNamesForAlikeByWholeWords) {
    for (const auto &[left, right] :
         {std::pair{"Zoom", "zoom.us"}, {"Microsoft Word", "word"}, {"Fotos", "Meine Fotós"}})
        EXPECT_TRUE(areAlike(left, right) && areAlike(right, left)) << left;
    for (const auto &[left, right] : {std::pair{"Photos", "Photoshop"}, {"R", "Word"}, {"", "Word"}, {"?", "Word?"}})
        EXPECT_FALSE(areAlike(left, right) || areAlike(right, left)) << left;
}

TEST(Text, IsCountedAsPeopleDo) {
    // The accent is a code point of its own, and the emoji is three joined ones.
    EXPECT_EQ(charactersOf("ae\u0301👩‍🔬 b"), QStringList({"a", "e\u0301", "👩‍🔬", " ", "b"}));
    EXPECT_EQ(charactersOf(""), QStringList());
}
