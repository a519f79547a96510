#pragma once

#include "Base/SerialQueue.h"
#include "Hub/DataCentralManager.h"
#include "Platform/Input/InputEvents.h"

#include <QPointF>

// Draws with the pointer what is drawn on the device's screen ("DrawPadData"). A stroke begins where the pointer is;
// the next ones keep their place beside it until the person moves the pointer.
class DrawPadHandler : public QObject {
public:
    DrawPadHandler(DataCentralManager &hub, Clock &clock, InputEvents &input);
    ~DrawPadHandler() override { releaseAll(); }

    // Forgets what is still to be drawn, and soon ends the stroke that is open. Happens by itself when the device goes.
    void releaseAll();

private:
    void process(const QJsonObject &message);
    void begin(const QList<QPointF> &points);
    void draw(const QList<QPointF> &points);
    void end();
    void anchor(QPointF point);
    void moveTo(QPointF point);
    void awaitLeaving(QPoint place);

    Clock &clock;
    InputEvents &input;

    // Only for the queue.
    bool isDown = false;
    bool isPointerStuck = false; // the pointer didn't follow: this stroke no longer waits for it
    double aspect = 1;           // width by height of the device's pad
    QPoint lastPoint;
    QPointF offset; // of the pad's point 0,0 on the display
    QPointF scale;  // pixels for each unit of the pad
    QRect displayBounds;
    bool hasAnchor = false;
    Timer stuckRelease;

    SerialQueue queue{"draw pad"};
};
