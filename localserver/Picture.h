#pragma once
#include <string>

/// Small pictures drawn on demand, the same for the same number. All are PNG files.
namespace localserver::picture {

/// The number of a portrait. `face` is the person's id; gender 1 is a man, 2 a woman, any other value neither; an age
/// of 0 is unknown. The face stays recognisable when gender or age change.
int portraitOf(int face, int gender, int age);
std::string portrait(int number, int size);
/// Hills, firs, the sun and a road.
std::string landscape(int number, int width, int height);

}  // namespace localserver::picture
