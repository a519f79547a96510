/*
 * Takes the turns of a notched wheel and scrolls by an animation in their place. start() sets up
 * the wheel filter, which asks passes() about each turn; a turn that doesn't pass becomes an
 * impulse for the animator, whose pixel scrolls are posted with a tag of our own. Whether a 3D
 * program is in front is worked out when the applications change and kept for passes() to read.
 */
#include "Input/MouseScrollSmoother.h"

#include "Base/Log.h"
#include "Input/TouchGestures.h"

#include <QRegularExpression>

#include <cmath>

namespace {

constexpr auto name = "#####----MouseScrollSmoother----";
constexpr qint64 syntheticTag = 0x56454c4d53435231;
constexpr double pixelsPerLine = 28;

bool isThreeDApp(QString text) {
    // An underscore counts as part of a word, so \b alone would miss "maya" in "my_maya". With
    // blanks instead, "3ds-max" also fits "3ds max", while "acad" still isn't found in "academy".
    static const QRegularExpression separators(R"([_\-.]+)");
    static const QRegularExpression threeDApps(
        R"(\b(blender|solidworks|sldworks|keyshot|maya|3ds max|3dsmax|cinema 4d|cinema4d|sketchup|fusion 360|fusion360|)"
        R"(autodesk fusion|rhino|rhinoceros|zbrush|houdini|autocad|acad|inventor|catia|cnext|creo|parametric)\b)");
    return threeDApps.match(text.toLower().replace(separators, " ")).hasMatch();
}

} // namespace

MouseScrollSmoother::MouseScrollSmoother(Permissions &permissions, RunningApplications &applications,
                                         WheelFilter *wheel, InputEvents &input, Clock &clock, Queue &main)
    : permissions(permissions), applications(applications), wheel(wheel), main(main),
      animator(clock, main, {}, [&input](int pixels, ScrollGesturePhase phase, ScrollMomentumPhase momentum) {
          // By this tag passes() knows our own scrolls and doesn't animate them again.
          input.postScroll({.vertical = pixels, .phase = phase, .momentum = momentum, .tag = syntheticTag});
      }) {}

void MouseScrollSmoother::start() {
    if (isStarted)
        return;
    // Leaves isStarted false, so that a later call tries again.
    if (!permissions.canControlInput())
        return logLine(name, "⚙️ Accessibility not granted yet — not starting.");
    if (!wheel)
        return logLine(name, "⚙️ Not available on this desktop.");
    // Changes are only told from now on, so the program already in front has to be looked up
    // first.
    updateThreeDAppState();
    applicationChanges = applications.changes.add(main, [this] { updateThreeDAppState(); });
    isStarted = wheel->start([this](const WheelTurn &turn) { return passes(turn); });
    if (isStarted)
        logLine(name, "✅ Started");
    else
        logLine(name, "❌ Failed to create event tap. Check Accessibility permission in System Settings → Privacy & "
                      "Security → Accessibility.");
}

// Whether the turn stays as it is: that of a touchpad, one with a momentum, our own, and scrolling sideways.
bool MouseScrollSmoother::passes(const WheelTurn &turn) {
    if (isThreeDAppFrontmost || turn.isContinuous || turn.momentum != ScrollMomentumPhase::none ||
        turn.tag == syntheticTag || turn.tag == TouchGestures::wheelZoomTag)
        return true;
    // Points count only when no lines are given; those that round to 0, such as 0.4, leave the
    // turn as it is.
    const int lines = turn.lines ? turn.lines : int(std::lround(turn.points));
    if (lines == 0)
        return true;
    // Two lines give an impulse of 56 pixels. The turn itself is then held back, or it would
    // scroll twice.
    animator.addImpulse(lines * pixelsPerLine);
    return false;
}

void MouseScrollSmoother::updateThreeDAppState() {
    const auto application = applications.frontmost();
    // Either the name or the identifier is enough; with no application in front, the wheel is
    // smoothed.
    const bool isThreeD = application && (isThreeDApp(application->name) || isThreeDApp(application->identifier));
    if (std::exchange(isThreeDAppFrontmost, isThreeD) != isThreeD)
        logLine(name, "3D app frontmost: ", isThreeD, " (", application ? application->name : "-", ")");
}
