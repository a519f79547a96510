#include "State/Quitting.h"

Quitting::Hold Quitting::hold(const QString &reason) {
    reasons += reason;
    return Hold(this, [this, reason](void *) { release(reason); });
}

void Quitting::request() {
    requested = true;
    if (reasons.isEmpty())
        Q_EMIT due();
    else
        Q_EMIT postponed(reasons.constLast());
}

void Quitting::release(const QString &reason) {
    reasons.removeOne(reason);
    if (requested && reasons.isEmpty())
        Q_EMIT due();
}
