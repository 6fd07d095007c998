#pragma once

#include <QImage>
#include <gtest/gtest.h>

/// Pixels that differ by more than a little in a channel; -1 for pictures of different sizes.
int differingPixels(const QImage& a, const QImage& b);

/// Compares a picture with the stored one, a PNG file given by its path from the root of the repository. On a
/// difference it leaves the picture and a red difference image under "pictures" in the build folder, from where
/// tools/accept_pictures takes it.
testing::AssertionResult matchesGolden(const QImage& picture, const QString& golden);
