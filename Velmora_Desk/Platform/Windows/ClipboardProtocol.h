#pragma once

#include <wayland-client.h>

// What a Wayland desktop lets the keepers of a clipboard's history ask, and what it tells them. "s" stands for a text,
// "h" for an open file, "o" for an object and "n" for a new one.
namespace ClipboardProtocol {

namespace Offer {
enum Request { Receive, Destroy };
enum Event { Form };
inline const wl_interface *none[] = {nullptr, nullptr};
inline const wl_message requests[] = {{"receive", "sh", none}, {"destroy", "", none}},
                        events[] = {{"offer", "s", none}};
inline const wl_interface interface = {"zwlr_data_control_offer_v1", 1, 2, requests, 1, events};
} // namespace Offer

namespace Source {
enum Request { AddForm, Destroy };
enum Event { Send, Cancelled };
inline const wl_message requests[] = {{"offer", "s", Offer::none}, {"destroy", "", Offer::none}},
                        events[] = {{"send", "sh", Offer::none}, {"cancelled", "", Offer::none}};
inline const wl_interface interface = {"zwlr_data_control_source_v1", 1, 2, requests, 2, events};
} // namespace Source

namespace Device {
enum Request { Select, Destroy };
enum Event { NewOffer, Copied, Finished, Selected };
inline const wl_interface *source[] = {&Source::interface}, *offer[] = {&Offer::interface};
inline const wl_message requests[] = {{"set_selection", "?o", source}, {"destroy", "", source}},
                        events[] = {{"data_offer", "n", offer},
                                    {"selection", "?o", offer},
                                    {"finished", "", offer},
                                    {"primary_selection", "2?o", offer}};
inline const wl_interface interface = {"zwlr_data_control_device_v1", 2, 2, requests, 4, events};
} // namespace Device

namespace Manager {
enum Request { CreateSource, GetDevice, Destroy };
inline const wl_interface *source[] = {&Source::interface}, *device[] = {&Device::interface, &wl_seat_interface};
inline const wl_message requests[] = {
    {"create_data_source", "n", source}, {"get_data_device", "no", device}, {"destroy", "", source}};
inline const wl_interface interface = {"zwlr_data_control_manager_v1", 2, 3, requests, 0, nullptr};
} // namespace Manager

} // namespace ClipboardProtocol
