import QtQuick
import QtQuick.Shapes

// A rectangle of which only some corners are round:
//
//     corners: RoundedCorner.UIRectCorner.TopLeft | RoundedCorner.UIRectCorner.TopRight
Shape {
    id: shape

    enum UIRectCorner { TopLeft = 1, TopRight = 2, BottomLeft = 4, BottomRight = 8 }

    property int corners: 0
    property real radius: 0
    property color color

    function radiusAt(corner) {
        return corners & corner ? Math.min(radius, width / 2, height / 2) : 0
    }

    layer { enabled: true; samples: 4; smooth: true }

    ShapePath {
        id: path

        readonly property real topLeft: shape.radiusAt(RoundedCorner.UIRectCorner.TopLeft)
        readonly property real topRight: shape.radiusAt(RoundedCorner.UIRectCorner.TopRight)
        readonly property real bottomLeft: shape.radiusAt(RoundedCorner.UIRectCorner.BottomLeft)
        readonly property real bottomRight: shape.radiusAt(RoundedCorner.UIRectCorner.BottomRight)

        fillColor: shape.color
        strokeWidth: -1
        startX: bottomLeft
        startY: shape.height
        PathArc { x: 0; y: shape.height - path.bottomLeft; radiusX: path.bottomLeft; radiusY: path.bottomLeft }
        PathLine { x: 0; y: path.topLeft }
        PathArc { x: path.topLeft; y: 0; radiusX: path.topLeft; radiusY: path.topLeft }
        PathLine { x: shape.width - path.topRight; y: 0 }
        PathArc { x: shape.width; y: path.topRight; radiusX: path.topRight; radiusY: path.topRight }
        PathLine { x: shape.width; y: shape.height - path.bottomRight }
        PathArc { x: shape.width - path.bottomRight; y: shape.height; radiusX: path.bottomRight; radiusY: path.bottomRight }
    }
}
