#pragma once

#include "Input/KeyCaptureModel.h"
#include "State/Exposed.h"
#include "State/Published.h"

class ActionSequence;

// Makes the steps that are not ready-made: a key macro, a text to type and a pause. Each goes to the end of the
// sequence.
class ActionEditors : public QObject {
    Q_OBJECT
    PUBLISHED(bool, isExpandedMacrosSection, false)
    PUBLISHED(bool, isExpandedMacro, false) // its editor is open
    PUBLISHED(QString, macroText)
    PUBLISHED(QString, keysText)
    PUBLISHED(QString, macroMessages) // what the macro still lacks, a line for each thing
    PUBLISHED(bool, isMacroValidationError, false)
    PUBLISHED(QString, textInput)
    PUBLISHED(double, seconds, shortestDelay)
    PUBLISHED(QString, delayName)
    PUBLISHED(QString, unaddedMessages) // what was begun here and is no step yet, a line for each thing
    EXPOSED(KeyCaptureModel, keys)

public:
    explicit ActionEditors(ActionSequence &sequence);

    // Closing the section discards the macro.
    Q_INVOKABLE void toggleMacroSection();
    Q_INVOKABLE void addMacroAction();
    Q_INVOKABLE void closeMacroEditor();

    Q_INVOKABLE void addTextAction();

    // False at the limit.
    Q_INVOKABLE bool increaseDelay() { return changeDelay(delayStep); }
    Q_INVOKABLE bool decreaseDelay() { return changeDelay(-delayStep); }
    Q_INVOKABLE void addDelayAction();

    void reset();

private:
    static constexpr double shortestDelay = 0.5, longestDelay = 20, delayStep = 0.5;

    bool changeDelay(double by);
    QString secondsText() const { return QString::number(seconds, 'f', 1); }

    ActionSequence &sequence;
    QProperty<double> addedSeconds; // the delay that was added last, which stays in its editor
};
