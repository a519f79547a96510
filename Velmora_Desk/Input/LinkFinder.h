#pragma once

#include <QUrl>

#include <optional>

// The web address that a text is, from its first character to its last; bare host names such as "example.com/page" are
// addresses, too.
std::optional<QUrl> linkIn(const QString &text);
