#pragma once
#include <string>

/// Small pictures drawn on demand, the same for the same number. All are PNG files.
namespace localserver::picture {

/// Which portrait somebody has. The face is his own, whatever he says of himself: gender 1 is a man, 2 a woman, and
/// with an age of 0 nobody knows it.
int portraitOf(int face, int gender, int age);
std::string portrait(int number, int size);
/// Hills, firs, the sun and a road.
std::string landscape(int number, int width, int height);

}  // namespace localserver::picture
