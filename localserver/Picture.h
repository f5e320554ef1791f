#pragma once
#include <string>

/// Small pictures drawn on demand, the same for the same number. All are PNG files.
namespace localserver::picture {

/// Odd numbers have long hair.
std::string portrait(int number, int size);
std::string landscape(int number, int width, int height);

}  // namespace localserver::picture
