#pragma once

/// Times comparisons of drawings that it makes itself, those that are hard for a simple method.
void measureSpeed();
