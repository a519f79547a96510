#include "Models/DefaultRapidTasks.h"

namespace {

struct Step {
    QLatin1StringView section;
    const char *name;
    const char *mac;
    const char *windows;
};

struct Task {
    const char *name;
    QList<Step> steps;
};

// The pages that they open.
constexpr char searchPage[] = "https://www.google.com";
constexpr char geminiPage[] = "https://gemini.google.com";
constexpr char chatGptPage[] = "https://chatgpt.com";
constexpr char firstSocialPage[] = "https://www.facebook.com/";
constexpr char secondSocialPage[] = "https://www.instagram.com/";

Step open(const char *name, const char *mac, const char *windows) {
    return {RapidSection::applications, name, mac, windows};
}
Step press(const char *name, const char *mac, const char *windows) {
    return {RapidSection::macros, name, mac, windows};
}
Step visit(const char *page) { return {RapidSection::texts, page, page, page}; }
Step wait(const char *name, const char *seconds) { return {RapidSection::delays, name, seconds, seconds}; }

QList<Task> tasks() {
    const Step openBrowser = open("Open Chrome", "Google Chrome", "Google Chrome");
    const Step waitHalf = wait("Delay: 0.5 Sec", "0.5");
    const Step pressReturn = press("Return", "36", "ENTER");
    return {
        {"Instant Voice Search",
         {openBrowser, wait("Delay 2 Sec", "2"), visit(searchPage), wait("Delay 3 Sec", "3"),
          press("Instant Voice Search", "Instant Voice Search", "Instant Voice Search"), wait("Delay 2 Sec", "2"),
          press("Enter", "Enter", "Enter")}},
        {"Activate Google AI Mode",
         {openBrowser, waitHalf, visit(searchPage), waitHalf, press("3rd Tab", "55+20", "CTRL + 3"), waitHalf,
          pressReturn}},
        {"Dictate to Gemini",
         {openBrowser, waitHalf, visit(geminiPage), waitHalf, press("4th Tab", "55+21", "CTRL + 4"), waitHalf,
          pressReturn}},
        {"Dictate to ChatGPT",
         {openBrowser, waitHalf, visit(chatGptPage), wait("Delay: 3.5 Sec", "3.5"),
          press("4th Tab", "55+21", "CTRL + 4"), waitHalf, pressReturn}},
        {"Quick Voice Note",
         {open("Open TextEdit", "TextEdit", "WordPad"), waitHalf, press("Trigger Fn Twice", "63+63", "FN + FN")}},
        {"Social Media",
         {openBrowser, wait("Delay: 2.0 Sec", "2.0"), visit(firstSocialPage), wait("Delay: 2.0 Sec", "2.0"),
          visit(secondSocialPage)}},
    };
}

} // namespace

QList<RapidTask> defaultRapidTasks(qint64 userId) {
    QList<RapidTask> result;
    for (const Task &task : tasks()) {
        RapidTask made{{.userId = userId, .rapidTask = task.name, .categoryId = 1}};
        for (const Step &step : task.steps) {
            made.actions += SelectedAction{.action = {.Id = QUuid::createUuid(),
                                                      .PositionId = made.actions.size(),
                                                      .UserId = userId,
                                                      .ActionType = step.section,
                                                      .ActionName = step.name,
                                                      .ActionShortcut = step.mac,
                                                      .ActionShortcutWindows = step.windows}};
        }
        result += made;
    }
    return result;
}
