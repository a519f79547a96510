#pragma once

#include <QString>

#include <gio/gdesktopappinfo.h>

#include <memory>

// Frees what GLib has allocated for its caller.
struct GLibRelease {
    void operator()(gpointer object) const { g_object_unref(object); }
    void operator()(GKeyFile *file) const { g_key_file_unref(file); }
    void operator()(gchar **texts) const { g_strfreev(texts); }
};

template <class T>
using FromGLib = std::unique_ptr<T, GLibRelease>;

// The text in a buffer that GLib has allocated for its caller, which is freed.
inline QString takeText(gchar *buffer) {
    const QString text = QString::fromUtf8(buffer);
    g_free(buffer);
    return text;
}

// None where the desktop has no such setting.
inline FromGLib<GSettings> settingsWith(const char *schema, const char *key) {
    const auto source = g_settings_schema_source_get_default();
    const auto found = source ? g_settings_schema_source_lookup(source, schema, true) : nullptr;
    const bool hasKey = found && g_settings_schema_has_key(found, key);
    if (found)
        g_settings_schema_unref(found);
    return FromGLib<GSettings>(hasKey ? g_settings_new(schema) : nullptr);
}
