#pragma once

#include "Models/Record.h"

// "MouseData", from the device: one action of the pointer, such as a move, a click or a scroll step.
struct MouseData {
    QString method;
    QString dataType;
    QString action;
    RECORD(MouseData, method, dataType, action)
};
