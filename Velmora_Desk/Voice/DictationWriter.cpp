#include "Voice/DictationWriter.h"

#include "Base/Log.h"
#include "Base/Text.h"
#include "Voice/Transcript.h"

namespace {

// Where the person is just selecting something, or using a shortcut, it looks again so much later.
constexpr auto pressingPause = 50ms;
// Browsers tell of a key a moment after they have acted on it. What they tell counts once it is what was typed, or so
// long after the last key.
constexpr auto tellingTime = 1s;
constexpr auto tellingPause = 20ms;

bool beginAlike(const QString &text, const QString &other) {
    const auto beginning = [](const QString &text) { return charactersOf(text).value(0).toCaseFolded(); };
    return beginning(text) == beginning(other);
}

} // namespace

void DictationWriter::begin() {
    add([this]() -> Pause {
        typed.clear();
        hasPreview = true;
        beginDraft();
        return {};
    });
}

void DictationWriter::typePreviewText(const QString &text, std::function<bool()> isWanted) {
    add([this, isWanted, answer = Answer<TextFocus::Place>()]() mutable -> Pause {
        if (!typed.isEmpty() || !hasPreview || !isWanted())
            return {};
        if (answer) {
            place = *answer;
            isProven = false;
            return {};
        }
        if (input.isSomebodyPressing())
            return pressingPause;
        protectSelection();
        answer = askForPlace();
        return 0ms;
    });
    add([this, characters = charactersOf(text), isWanted]() mutable -> Pause {
        if (characters.isEmpty() || !hasPreview || !place || !isWanted() || !isUntouched())
            return {};
        if (!typed.isEmpty() && !isProven) {
            const Pause pause = read();
            if (!pause)
                prove();
            return pause.value_or(0ms);
        }
        const QString next = characters.takeFirst();
        write(next, typed + QStringList(next));
        return 90ms;
    });
}

void DictationWriter::eraseTypedCharacters() {
    eraseAll();
    add([this]() -> Pause {
        draft.reset();
        return {};
    });
}

void DictationWriter::deliverFinalText(const QString &text, std::function<void()> done) {
    eraseAll();
    add([this, text, done, missing = std::optional<QString>()]() mutable -> Pause {
        if (missing && !draft->isLate())
            missing->clear();
        else if (input.isSomebodyPressing())
            return pressingPause;
        else if (!missing)
            missing = input.frontWindow() == previewWindow ? textAfter(typed.join(""), text) : text;
        place.reset(); // what is left of the preview stays: the text follows it, and then the person's own words
        if (!missing->isEmpty()) {
            protectSelection();
            draft->paste(*missing);
            return 0ms; // comes back to see whether the paste was in time
        }
        typed.clear();
        draft.reset();
        input.afterKeys(done);
        return {};
    });
}

void DictationWriter::end() {
    pause.cancel();
    tasks.clear();
    const QString preview = std::exchange(typed, {}).join("");
    if (preview.isEmpty() || !place || !isUntouched())
        return;
    input.askInFront([preview, draft = draft, place = *place] {
        const QString standing = place ? place().value_or(TextFocus::NewText()).text : preview;
        if (beginAlike(standing, preview))
            draft->type(QString(charactersOf(standing).size(), '\b'));
    });
}

// The first task stays in the list while it is at work.
void DictationWriter::add(Task task) {
    tasks.push_back(std::move(task));
    if (tasks.size() == 1)
        goOn();
}

// One key at a time: whether it may still be pressed is checked right before it.
void DictationWriter::goOn() {
    input.afterKeys([this] {
        if (tasks.empty()) // it has ended meanwhile
            return;
        if (draft && draft->isLate())
            typed = typedBefore;
        if (const Pause delay = tasks.front()()) {
            pause = clock.after(*delay, main, [this] { goOn(); });
            return;
        }
        tasks.pop_front();
        if (!tasks.empty())
            goOn();
    });
}

void DictationWriter::beginDraft() {
    draft = input.beginDraft();
    previewWindow = input.frontWindow();
}

// Call it before writing: the person may have selected something, which typing would replace.
void DictationWriter::protectSelection() {
    if (isUntouched())
        return;
    beginDraft();
    input.leaveSelection([&running = running, &textFocus = textFocus] {
        const auto front = running.frontmost();
        return front && textFocus.hasSelection(front->processId);
    });
}

DictationWriter::Answer<TextFocus::Place> DictationWriter::askForPlace() {
    const auto answer = std::make_shared<std::optional<TextFocus::Place>>();
    input.askInFront([answer, &running = running, &textFocus = textFocus] {
        const auto front = running.frontmost();
        if (front && (front->isTerminal() || textFocus.isInTerminal(front->processId) == true))
            *answer = TextFocus::Place();
        else if (front)
            *answer = textFocus.notePlace(front->processId);
    });
    return answer;
}

// Finds out what stands there now of the preview. Returns the pause before it must be called again; none when
// `standing` holds it.
DictationWriter::Pause DictationWriter::read() {
    const QString preview = typed.join("");
    if (!place || !*place) {
        standing = place ? std::optional(preview) : std::nullopt;
        return {};
    }
    if (!reading) {
        reading = std::make_shared<std::optional<TextFocus::NewText>>();
        input.askInFront([answer = reading, place = *place] { *answer = place(); });
        return 0ms;
    }
    const auto now = *std::exchange(reading, nullptr);
    standing = now ? std::optional(now->text) : std::nullopt;
    isAlone = now && now->isAlone;
    const bool isCertain = !standing || standing == preview || clock.elapsed() - lastKey >= tellingTime;
    return isCertain ? Pause() : tellingPause;
}

// After the first character. Some editors take the keys in a hidden field, which tells nothing of their text: there
// that character goes again, and no preview comes.
void DictationWriter::prove() {
    isProven = standing && beginAlike(*standing, typed.first());
    hasPreview = isProven;
    if (isProven || !standing)
        return;
    if (standing->isEmpty() && !isAlone)
        typed.clear(); // the field doesn't take it
    else
        write("\b", {});
}

// Takes back what stands there of the preview, and looks whether something is left. Where that isn't what was typed,
// the first half must have gone as counted before the rest goes.
void DictationWriter::eraseAll() {
    add([this, preview = QString(), left = std::optional<qsizetype>(), until = qsizetype(0),
         isHidden = false]() mutable -> Pause {
        if (!left && typed.isEmpty())
            return {};
        if (!isUntouched()) {
            if (!typed.isEmpty())
                logLine("⚠️ Somebody else has touched something: ", typed.size(),
                        " characters of the preview stay");
            return {};
        }
        if (left && typed.size() > until) {
            write("\b", typed.first(typed.size() - 1));
            return 15ms;
        }
        if (isHidden)
            return {};
        if (const Pause pause = read())
            return pause;
        const QString expected = typed.join("");
        if (!left)
            preview = expected;
        if (standing && beginAlike(*standing, preview)) {
            typed = charactersOf(*standing);
        } else if (left && standing == "") {
            typed.clear();
            return {};
        } else if (!left && isAlone) {
            isHidden = true; // such fields belong to editors for program code, which correct nothing
        } else {
            logLine("⚠️ The program in front doesn't tell what stands there of the preview: it stays");
            return {};
        }
        if (left && typed.size() >= *left)
            return {}; // it takes none back
        left = typed.size();
        until = isHidden || standing == expected ? 0 : typed.size() / 2;
        return 0ms;
    });
}

void DictationWriter::write(const QString &key, QStringList then) {
    draft->type(key);
    lastKey = clock.elapsed();
    typedBefore = std::exchange(typed, std::move(then));
}
