#pragma once

#include <QString>

#include <stop_token>

// Android's sparse images: a partition without its empty and uniform stretches.

// False also for a file that can't be read.
bool isSparseImage(const QString &path);

// Makes the plain image of a sparse one; what is empty becomes a hole in the file. Throws `UpdateError`.
void expandSparseImage(const QString &sparsePath, const QString &rawPath, std::stop_token stop = {});
