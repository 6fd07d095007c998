#pragma once

/// Answers what the database asks of the graphics: extents, the pieces of a picture, drawing. Called by odInitialize().
void odgiInstallGraphicsServices();
