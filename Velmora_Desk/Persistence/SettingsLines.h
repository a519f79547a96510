#pragma once

// The console lines of a table of settings; null writes nothing. A name in braces stands for its value: {table},
// {subject} (the table without "Settings"), {userId}, {column}, {value}, {count}, {error}, or a column just read.
struct SettingsLines {
    const char *created = "✅ {table} table created successfully";
    const char *notCreated = "❌ Failed to create {table} table: {error}";
    const char *dropped = "✅ {table} table dropped successfully";
    const char *notDropped = "❌ Failed to drop {table} table: {error}";
    const char *notLookedUp = nullptr;

    const char *initialized = "✅ {table} initialized for UserID: {userId}";
    const char *notInitialized = "❌ Error inserting {table}: {error}";
    const char *initializeNotPrepared = "❌ Error preparing {table} insert: {error}";

    const char *updated = "✅ Updated {table} {column} = {value} for UserID: {userId}";
    const char *notUpdated = "❌ Failed updating {column}: {error}";
    const char *updateNotPrepared = "❌ Error preparing update for {column}: {error}";

    const char *found = nullptr;
    const char *notFound = "⚠️ No {table} settings found for UserID: {userId}";
    const char *notRead = "❌ Error preparing SELECT: {error}";

    const char *stored = "✅ insertOrUpdateAll({table}) success — {count} items";
    const char *notStored = "❌ insertOrUpdateAll({table}) failed — rolled back";
    const char *emptied = "✅ All {table} rows deleted";
    const char *notEmptied = nullptr;
};
