#pragma once

#include "Models/Connection.h"
#include "Platform/Session/ComputerIdentity.h"

// Tells the device which computer it is attached to. `dataAvailable`: this one holds data for it.
inline ConnectedDataModel connectedData(bool dataAvailable) {
    return {"updateConnection",
            "ConnectedData",
            {true, {ComputerIdentity::id(), "mac", ComputerIdentity::name(), dataAvailable}}};
}
