#pragma once

#include <QList>

// The processes that still run of a program and whatever it has started in turn. None for group 0.
QList<qint64> processesIn(qint64 group);

// The name of the file that it runs. Empty when that can't be told.
QString programOf(qint64 process);
