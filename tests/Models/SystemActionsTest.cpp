#include "Models/RapidActions.h"
#include "Models/Resource.h"
#include "Models/SystemFunctions.h"

#include <gtest/gtest.h>

#include <QSet>

TEST(SystemActions, OfferEverySystemFunctionThatActsOnceAndAsItRuns) {
    const auto catalogue = loadResourceJSON<RapidActionsData>("rapidSystemActions");
    ASSERT_TRUE(catalogue);
    QSet<QString> functions, names;
    for (const RapidActionSequenceModel &action : normalizeRapidActionSequence(catalogue->rapidActions)) {
        const SystemFunction *function = systemFunctionNamed(action.ActionShortcut);
        ASSERT_TRUE(function) << action.ActionShortcut.toStdString();
        EXPECT_EQ(action.ActionShortcutWindows, function->windows);
        EXPECT_EQ(action.ActionType, RapidSection::systemActions);
        functions += action.ActionShortcut;
        names += action.ActionName;
    }
    for (const SystemFunction &function : systemFunctions)
        EXPECT_NE(functions.contains(function.name.toString()), function.name.startsWith(u"WINDOW_SNAP"));
    EXPECT_EQ(names.size(), catalogue->rapidActions.size());
}
