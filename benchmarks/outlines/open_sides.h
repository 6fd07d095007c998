#pragma once

/// Prints how many rooms get a wrong size when one of their sides isn't clicked, by what buildings have around it.
void countWrongRooms();
