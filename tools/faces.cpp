/*
 * Writes 24 generated portraits, 101.png to 124.png, into the folder given as the first argument,
 * and stops with a failure code when one can't be written.
 */
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string>

#include "localserver/Picture.h"

/// Draws the faces that players may take for their own picture: faces FOLDER
int main(int, char** arguments) {
    constexpr int count = 24, size = 640;
    const std::filesystem::path folder = arguments[1];
    std::filesystem::create_directories(folder);
    for (int face = 0; face < count; ++face) {
        // Face 8 gets gender 1 and age 20 + 56 % 50 = 26.
        const int gender = face % 2 + 1, age = 20 + face * 7 % 50;
        std::ofstream file(folder / (std::to_string(101 + face) + ".png"), std::ios::binary);
        file << localserver::picture::portrait(localserver::picture::portraitOf(face, gender, age), size);
        if (!file.flush()) return EXIT_FAILURE;
    }
}
