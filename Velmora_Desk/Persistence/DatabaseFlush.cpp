/*
 * Flushes the database one second after a change; changes meanwhile start no second timer.
 */
#include "Persistence/DatabaseFlush.h"

DatabaseFlush::DatabaseFlush(Clock &clock, DBCentralManager &db)
    : changes(db.changes.add(queue, [this, &clock, &db] {
          if (!next.isActive())
              next = clock.after(1s, queue, [&db] { db.flush(); });
      })) {}
