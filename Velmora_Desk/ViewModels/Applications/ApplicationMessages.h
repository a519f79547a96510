#pragma once

#include "Models/Applications.h"

#include <functional>

struct ScreenServices;

using IsApplicationAvailable = std::function<bool(qint64 appId)>;

// Tells the device which applications these users have, and which of them this computer has now.
void sendApplications(ScreenServices &services, QList<ApplicationDBModel> users,
                      const IsApplicationAvailable &isAvailable);

// The same for all users, unless the tables can't tell: the device would take a part for all there is.
void sendAllApplicationData(ScreenServices &services, const IsApplicationAvailable &isAvailable);
