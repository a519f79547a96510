#pragma once

#include <QStringList>
#include <QUuid>

#include <numeric>
#include <vector>

// A name as people compare names: without surrounding white space, upper and lower case and accents.
QString foldedName(const QString &name);

// Whether `name` stays in the folder that it is put behind. Ask before a name from outside becomes part of a path.
bool isPlainFileName(const QString &name);

// The characters of a text as people count them, each with its accents.
QStringList charactersOf(const QString &text);

// In how many places `whole` differs from the first so many items of the other list, for each number of them.
template <class Whole, class List>
std::vector<int> differencesOfBeginnings(const Whole &whole, const List &list) {
    std::vector<int> differences(list.size() + 1);
    std::iota(differences.begin(), differences.end(), 0);
    for (const auto &item : whole) {
        int before = differences[0]++;
        for (qsizetype count = 1; count <= list.size(); ++count) {
            const int replaced = before + !(list[count - 1] == item);
            before = differences[count];
            differences[count] = std::min({replaced, before + 1, differences[count - 1] + 1});
        }
    }
    return differences;
}

// An id as it is stored and sent: 36 characters, in upper case.
QByteArray uuidText(const QUuid &id);
