#include "Models/SystemFunctions.h"

#include <algorithm>

namespace {

QString withoutGaps(QString form) {
    return form.removeIf([](QChar character) { return character == u' ' || character == u'_'; });
}

const SystemFunction *find(auto matches) {
    const auto found = std::find_if(std::begin(systemFunctions), std::end(systemFunctions), matches);
    return found == std::end(systemFunctions) ? nullptr : found;
}

} // namespace

const SystemFunction *systemFunctionNamed(QStringView name) {
    return find([&](const SystemFunction &function) { return function.name == name; });
}

const SystemFunction *systemFunctionOnWindows(const QString &form) {
    const QString wanted = withoutGaps(form);
    return find([&](const SystemFunction &function) {
        return withoutGaps(function.windows.toString()).compare(wanted, Qt::CaseInsensitive) == 0;
    });
}
