/*
 * Gathers the input for macros, texts and delays and appends a step to the sequence when one is
 * added. The messages and the delay's name are bindings, so they follow the properties that they
 * read. Adding a macro or a text empties its editor, while a delay keeps its value for the next
 * one.
 */
#include "Views/RapidTasks/Editor/ActionEditors.h"

#include "Base/Log.h"
#include "Views/RapidTasks/Editor/ActionSequence.h"

ActionEditors::ActionEditors(ActionSequence &sequence) : sequence(sequence) {
    // Copies the keys into a property, through which the bindings below learn of a change.
    connect(&keys, &KeyCaptureModel::keysChanged, this, [this] { keysText = keys.pressedKeys().join(" + "); });
    macroMessages.setBinding([this] {
        QStringList messages;
        if (macroText.value().trimmed().isEmpty())
            messages += "Please Fill Macro Name Field";
        if (keysText.value().isEmpty())
            messages += "Please Enter KEYSTROKES";
        return messages.join('\n');
    });
    delayName.setBinding([this] { return QString("Delay: %1 Sec").arg(secondsText()); });
    unaddedMessages.setBinding([this] {
        QStringList messages;
        if (!textInput.value().trimmed().isEmpty())
            messages += "Please Add the Text or Clear It.";
        if (!macroText.value().trimmed().isEmpty() || !keysText.value().isEmpty())
            messages += "Please Add the Macro or Close It.";
        // Choosing 2.0 brings the message, adding it takes the message away, and going on to 2.5
        // brings it back.
        if (seconds != shortestDelay && seconds != addedSeconds)
            messages += "Please Add the Delay or Set It Back.";
        return messages.join('\n');
    });
}

void ActionEditors::toggleMacroSection() {
    isExpandedMacrosSection = !isExpandedMacrosSection;
    if (!isExpandedMacrosSection)
        closeMacroEditor();
}

void ActionEditors::addMacroAction() {
    isMacroValidationError = !macroMessages.value().isEmpty();
    if (isMacroValidationError)
        return;
    const QString name = macroText.value().trimmed().toUpper();
    // The keys have to be read before `closeMacroEditor` clears them.
    sequence.append(RapidSection::macros, name, keys.keyCodesText(), keys.displayKeysText());
    logLine("Added macro");
    closeMacroEditor();
}

void ActionEditors::closeMacroEditor() {
    isExpandedMacro = false;
    macroText = QString();
    keys.setCaptureEnabled(false);
    keys.clear();
}

void ActionEditors::addTextAction() {
    const QString text = textInput;
    if (text.isEmpty())
        return;
    sequence.append(RapidSection::texts, text, text, text);
    logLine("Added text: ", text.size(), " characters");
    textInput = QString();
}

void ActionEditors::addDelayAction() {
    sequence.append(RapidSection::delays, delayName, secondsText(), secondsText());
    addedSeconds = seconds.value();
    logLine("Added delay: ", secondsText(), " Sec");
}

void ActionEditors::reset() {
    isExpandedMacrosSection = false;
    isMacroValidationError = false;
    closeMacroEditor();
    textInput = QString();
    // At the shortest delay nothing counts as unadded, whatever `addedSeconds` still holds.
    seconds = shortestDelay;
}

bool ActionEditors::changeDelay(double by) {
    const double changed = seconds + by;
    // Steps of 0.5 are exact in a double, so both limits can be reached. At 20 a step up would
    // give 20.5 and is refused, with the value unchanged.
    if (changed < shortestDelay || changed > longestDelay)
        return false;
    seconds = changed;
    return true;
}
