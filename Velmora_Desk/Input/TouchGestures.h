#pragma once

#include "Hub/DataCentralManager.h"
#include "Input/ScrollWheelAnimator.h"
#include "Input/ZoomAnimator.h"
#include "Models/Keys.h"

// Scrolls and zooms as fingers move on the device's touch screen ("SwipeAndTapData"). Main thread only.
class TouchGestures {
public:
    // Marks the steps of the wheel that a pinch turns into.
    static constexpr qint64 wheelZoomTag = 0x56454c4d5a4f4f4d;

    // `trigger` runs the shortcut that any other gesture stands for.
    TouchGestures(DataCentralManager &hub, Clock &clock, Queue &main, InputEvents &input,
                  std::function<void(const ShortcutsKeyData &)> trigger);

private:
    void handle(const ShortcutsKeyData &gesture);
    void zoomWithWheel(double pixels);

    InputEvents &input;
    const std::function<void(const ShortcutsKeyData &)> trigger;

    ScrollWheelAnimator scrollAnimator;
    ScrollWheelAnimator horizontalScrollAnimator;
    ZoomAnimator zoomAnimator;
    double wheelZoomAccumulator = 0;
};
