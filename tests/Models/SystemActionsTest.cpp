#include "Models/RapidActions.h"
#include "Models/Resource.h"
#include "Models/SystemFunctions.h"

#include <gtest/gtest.h>

#include <QSet>

TEST(SystemActions, OfferEverySystemFunctionOnceAndAsItRuns) {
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
    EXPECT_EQ(functions.size(), std::size(systemFunctions));
    EXPECT_EQ(names.size(), catalogue->rapidActions.size());
}
