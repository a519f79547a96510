#pragma once

#include "Models/Personalize.h"
#include "Persistence/DBCentralManager.h"

// The home screens of all users: `PersonalizeMeta` has a row for each, `Layouts` one for each item on it,
// `AppShortcuts` one for each application on an item.
class PersonalizeDBManager {
public:
    explicit PersonalizeDBManager(DBCentralManager &db);

    void createTables();
    bool dropTables();

    // Stores home screens, each for its own user, who must be stored. All of them or none.
    bool savePersonalizeData(const QList<PersonalizeDataModel> &models);

    // Does so in place of everything that there is, of every user, or of what the model's user has.
    bool replaceAll(const QList<PersonalizeDataModel> &models) { return replace(std::nullopt, models); }
    bool replacePersonalizeData(const PersonalizeDataModel &model) { return replace(model.userId, {model}); }

    // A widget whose rapid task isn't there belongs to the user's task of the same name.
    Outcome takeUpTaskNumbers();
    // Each widget of a rapid task gets the name that the task has now.
    Outcome takeUpTaskNames(qint64 userId);

    // The user's home screen, its items in the order of their cells. What is not stored has its default.
    Found<PersonalizeDataModel> fetchPersonalizeData(qint64 userId);
    Rows<PersonalizeDataModel> getAllPersonalizeData();

private:
    // Without a user, of all.
    bool replace(std::optional<qint64> userId, const QList<PersonalizeDataModel> &models);
    bool deleteRows(std::optional<qint64> userId);
    bool insertPersonalizeData(const PersonalizeDataModel &model);
    bool insertLayout(const PersonalizeLayoutModel &layout, qint64 userId);

    DBCentralManager &db;
};
