/*
 * Turns typed passwords into a salt and a scrypt key, and draws random passwords. To check one,
 * matches() takes the salt from the stored text, hides the typed password with it again and
 * compares the two texts.
 */
#include "localserver/Password.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>

#include <stdexcept>

#include "localserver/Wire.h"

namespace localserver::password {

namespace {

std::string randomBytes(std::size_t count = 16) {
    std::string bytes(count, '\0');
    // A failure must not go unnoticed, or the zero bytes would pass for random ones.
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), static_cast<int>(bytes.size())) != 1)
        throw std::runtime_error("no random numbers for a password");
    return bytes;
}

/// Returns the salt and the scrypt hash of the password, in hexadecimal digits.
std::string hideWith(const std::string& salt, const std::string& typed) {
    // scrypt needs about 128 x 16384 x 8 bytes, 16 MiB, which fits the limit of 64 MiB.
    constexpr std::uint64_t rounds = 16384, blocks = 8, lanes = 1, memory = 64 << 20;
    std::string key(32, '\0');
    if (EVP_PBE_scrypt(typed.data(), typed.size(), reinterpret_cast<const unsigned char*>(salt.data()), salt.size(),
                       rounds, blocks, lanes, memory, reinterpret_cast<unsigned char*>(key.data()), key.size()) != 1)
        throw std::runtime_error("no key for a password");
    return wire::hex(salt) + ":" + wire::hex(key);
}

}  // namespace

std::string hide(const std::string& typed) {
    return hideWith(randomBytes(), typed);
}

bool matches(const std::string& hidden, const std::string& typed) {
    const std::string salt = wire::unfoldHex(hidden.substr(0, hidden.find(':')), {});
    const std::string now = salt.empty() ? std::string() : hideWith(salt, typed);
    // The sizes are compared first because CRYPTO_memcmp reads the same number of bytes from both.
    // Its time doesn't tell where they differ.
    return !now.empty() && now.size() == hidden.size() && CRYPTO_memcmp(now.data(), hidden.data(), now.size()) == 0;
}

std::string make() {
    return wire::hex(randomBytes());
}

std::string word(std::size_t length) {
    static constexpr std::string_view signs = "ABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789abcdefghijklmnopqrstuvwxyz";
    std::string word = randomBytes(length);
    // A byte of 65 gives 65 % 62 = 3, the sign D.
    for (char& sign : word) sign = signs[static_cast<unsigned char>(sign) % signs.size()];
    return word;
}

}  // namespace localserver::password
