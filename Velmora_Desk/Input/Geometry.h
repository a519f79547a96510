#pragma once

#include <QRect>

#include <algorithm>

// The point of an area that is nearest to `point`.
inline QPointF within(const QRect &area, QPointF point) {
    return {std::clamp<double>(point.x(), area.left(), area.right()),
            std::clamp<double>(point.y(), area.top(), area.bottom())};
}
