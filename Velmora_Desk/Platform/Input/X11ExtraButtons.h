/*
 * Takes the two extra mouse buttons on X11 for a handler until they are given back.
 */
#pragma once

#include "Platform/Input/ExtraButtons.h"
#include "Platform/X11Connection.h"

class X11ExtraButtons : public ExtraButtons {
public:
    bool take(Handler handler) override;
    void giveBack() override;

private:
    std::unique_ptr<X11Events> events; // grabs end with it
};
