#pragma once

#include "Updates/UpdateRun.h"

// Downloads the package of the device's application, keeps it as the only one here, and sends it to the device. True
// when all of it has gone over the cable; the device doesn't answer.
bool downloadAndSendApk(UpdateRun &run, const StatusCallback &statusCallback);
