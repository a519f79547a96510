#pragma once

#include <QUrl>

#include <optional>

// The first web address in a text; bare host names such as "example.com/page" are addresses, too.
std::optional<QUrl> firstLinkIn(const QString &text);
