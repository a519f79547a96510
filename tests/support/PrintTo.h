#pragma once

#include <QString>

#include <ostream>

// Lets a failed expectation show texts as texts. Part of every test file by itself.
inline void PrintTo(const QString &text, std::ostream *out) { *out << '"' << text.toStdString() << '"'; }
inline void PrintTo(const QByteArray &text, std::ostream *out) { *out << '"' << text.toStdString() << '"'; }
