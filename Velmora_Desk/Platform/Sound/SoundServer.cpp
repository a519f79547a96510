#include "Platform/Sound/SoundServer.h"

#include <pulse/pulseaudio.h>

#include <cmath>
#include <condition_variable>

namespace {

// How long a change may hold up its caller. A server that takes longer hangs, and is left alone for a while.
constexpr auto patience = 300ms;
constexpr auto pauseBeforeReconnecting = 2s;

constexpr auto defaultOutput = "@DEFAULT_SINK@";
constexpr auto defaultInput = "@DEFAULT_SOURCE@";

struct Unreference {
    void operator()(pa_operation *operation) const { pa_operation_unref(operation); }
};
using Operation = std::unique_ptr<pa_operation, Unreference>;

struct OutputState {
    uint32_t device;
    pa_cvolume volume;
    bool isMuted;
    bool isPlaying;

    bool isSilent() const { return pa_cvolume_max(&volume) == PA_VOLUME_MUTED; }
    bool operator==(const OutputState &other) const {
        return device == other.device && pa_cvolume_equal(&volume, &other.volume) && isMuted == other.isMuted &&
               isPlaying == other.isPlaying;
    }
};

} // namespace

// Keeps what the server last told of its default devices. The library calls back on a thread of its own, with the lock
// held; everyone else takes the lock first.
class SoundServer::Connection : public SoundOutput {
public:
    Connection(Clock &clock, Queue &main) : clock(clock), main(main) {
        pa_threaded_mainloop_start(loop);
        const std::lock_guard guard(*this);
        connect();
    }

    ~Connection() override {
        lock();
        pa_context_set_state_callback(context, nullptr, nullptr);
        pa_context_disconnect(context);
        pa_context_unref(context);
        unlock();
        pa_threaded_mainloop_stop(loop);
        pa_threaded_mainloop_free(loop);
    }

    void lock() const { pa_threaded_mainloop_lock(loop); }
    void unlock() const { pa_threaded_mainloop_unlock(loop); }

    std::optional<float> volume() const override {
        const std::lock_guard guard(*this);
        if (!output)
            return std::nullopt;
        return std::min(1.f, float(pa_cvolume_max(&output->volume)) / PA_VOLUME_NORM);
    }

    bool isMuted() const override {
        const std::lock_guard guard(*this);
        return output && output->isMuted;
    }

    bool isPlaying() const override {
        const std::lock_guard guard(*this);
        return output && output->isPlaying;
    }

    std::error_code setVolume(float wanted) override {
        const auto isSet = [&] { return std::abs(volume().value_or(-1) - wanted) < 0.005f; };
        pa_cvolume levels;
        {
            const std::lock_guard guard(*this);
            if (!output)
                return std::make_error_code(std::errc::no_such_device);
            if (isSet()) // or it was amplified beyond 1, and stays so
                return {};
            levels = lastHeard;
        }
        pa_cvolume_scale(&levels, pa_volume_t(std::lround(wanted * PA_VOLUME_NORM))); // keeps the balance
        return carryOut(isSet, [&](auto... done) {
            return pa_context_set_sink_volume_by_name(context, defaultOutput, &levels, done...);
        });
    }

    std::error_code setMuted(bool muted) override {
        return carryOut(
            [&] { return isMuted() == muted; },
            [&](auto... done) { return pa_context_set_sink_mute_by_name(context, defaultOutput, muted, done...); });
    }

    // The microphone's side of the same connection.
    struct Input : SoundInput {
        explicit Input(Connection &server) : server(server) {}

        bool isMuted() const override {
            const std::lock_guard guard(server);
            return server.isInputMuted;
        }

        std::error_code setMuted(bool muted) override {
            return server.carryOut([&] { return isMuted() == muted; },
                                   [&](auto... done) {
                                       return pa_context_set_source_mute_by_name(server.context, defaultInput, muted,
                                                                                 done...);
                                   });
        }

        Connection &server;
    } input{*this};

private:
    void connect() {
        context = pa_context_new(pa_threaded_mainloop_get_api(loop), "Velmora_Desk");
        pa_context_set_state_callback(
            context, [](pa_context *, void *self) { static_cast<Connection *>(self)->followConnection(); }, this);
        pa_context_set_subscribe_callback(
            context,
            [](pa_context *, pa_subscription_event_type_t, uint32_t, void *self) {
                static_cast<Connection *>(self)->askForState();
            },
            this);
        pa_context_connect(context, nullptr, PA_CONTEXT_NOAUTOSPAWN, nullptr);
    }

    void followConnection() {
        const pa_context_state_t state = pa_context_get_state(context);
        if (state == PA_CONTEXT_READY) {
            const auto mask = PA_SUBSCRIPTION_MASK_SERVER | PA_SUBSCRIPTION_MASK_SINK | PA_SUBSCRIPTION_MASK_SOURCE;
            Operation(pa_context_subscribe(context, pa_subscription_mask_t(mask), nullptr, nullptr));
            askForState();
        } else if (!PA_CONTEXT_IS_GOOD(state)) {
            isInputMuted = false;
            noteOutput(std::nullopt);
            told.notify_all();
            reconnecting = clock.after(pauseBeforeReconnecting, main, [this] {
                const std::lock_guard guard(*this);
                pa_context_unref(context);
                connect();
            });
        }
    }

    void askForState() {
        Operation(pa_context_get_sink_info_by_name(
            context, defaultOutput,
            [](pa_context *, const pa_sink_info *output, int end, void *self) {
                if (output)
                    static_cast<Connection *>(self)->noteOutput(OutputState{
                        output->index, output->volume, output->mute != 0, output->state == PA_SINK_RUNNING});
                else if (end < 0)
                    static_cast<Connection *>(self)->noteOutput(std::nullopt);
            },
            this));
        Operation(pa_context_get_source_info_by_name(
            context, defaultInput,
            [](pa_context *, const pa_source_info *input, int end, void *self) {
                if (end <= 0)
                    static_cast<Connection *>(self)->isInputMuted = input && input->mute;
                static_cast<Connection *>(self)->told.notify_all();
            },
            this));
    }

    void noteOutput(const std::optional<OutputState> &state) {
        if (state && (!state->isSilent() || !output || output->device != state->device))
            lastHeard = state->volume;
        if (std::exchange(output, state) != state)
            changes.notify();
    }

    // Sends a change to the server and waits until the server has confirmed it and told the new state: some do the one
    // first, some the other.
    std::error_code carryOut(const auto &isInEffect, const auto &send) {
        const std::lock_guard guard(*this);
        bool granted = false;
        const pa_context_success_cb_t note = [](pa_context *, int success, void *granted) {
            *static_cast<bool *>(granted) = success;
        };
        const Operation sent(send(note, &granted));
        if (!sent)
            return std::make_error_code(std::errc::not_connected);
        const auto wakeUp = [](pa_operation *, void *self) { static_cast<Connection *>(self)->told.notify_all(); };
        pa_operation_set_state_callback(sent.get(), wakeUp, this);
        const auto isAnswered = [&] { return pa_operation_get_state(sent.get()) != PA_OPERATION_RUNNING; };
        told.wait_for(*this, patience, [&] { return isAnswered() && (!granted || isInEffect()); });
        if (!isAnswered()) {
            pa_context_disconnect(context); // and with it forget the question, whose answer would come to nobody
            return std::make_error_code(std::errc::timed_out);
        }
        return granted ? std::error_code() : std::make_error_code(std::errc::io_error);
    }

    Clock &clock;
    Queue &main;
    Timer reconnecting;
    pa_threaded_mainloop *const loop = pa_threaded_mainloop_new();
    pa_context *context = nullptr;
    std::condition_variable_any told;
    std::optional<OutputState> output; // none: no device, or no server
    pa_cvolume lastHeard = {};         // of that output, the volume when it last was above 0
    bool isInputMuted = false;
};

SoundServer::SoundServer(Clock &clock, Queue &main) : connection(std::make_unique<Connection>(clock, main)) {}
SoundServer::~SoundServer() = default;

SoundOutput &SoundServer::output() { return *connection; }
SoundInput &SoundServer::input() { return connection->input; }
