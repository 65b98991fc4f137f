#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

struct evp_cipher_ctx_st; // OpenSSL's cipher state

// Any thread.
namespace Platform
{
using Key128 = std::array<uint8_t, 16>;
using Key256 = std::array<uint8_t, 32>;

// Views a text as its UTF-8 bytes, and back.
inline std::span<const uint8_t> BytesOf(std::string_view text)
{
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}
inline std::string_view TextOf(std::span<const uint8_t> bytes)
{
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Returns scalar times point on Curve25519 (RFC 7748); none if the result is zero, as for a point of low order.
// The public key of a private key is its product with the base point.
std::optional<Key256> X25519(const Key256& scalar, const Key256& point);
inline constexpr Key256 X25519BasePoint{9};

// AES-128 in counter mode, for one direction of a stream. The counter is a 128-bit big-endian number that wraps.
class Aes128Ctr
{
public:
    Aes128Ctr(const Key128& key, const Key128& counter);
    void Process(std::span<uint8_t> data); // encrypts or decrypts in place, pieces of any length

private:
    struct Free
    {
        void operator()(evp_cipher_ctx_st* state) const;
    };
    std::unique_ptr<evp_cipher_ctx_st, Free> _state;
};

// AES-256 in CBC mode with PKCS7 padding. `iv` is the initialization vector. Decryption returns none if the data is
// damaged or the key is wrong.
std::vector<uint8_t> EncryptAes256Cbc(const Key256& key, const Key128& iv, std::span<const uint8_t> plain);
std::optional<std::vector<uint8_t>> DecryptAes256Cbc(const Key256& key, const Key128& iv,
                                                     std::span<const uint8_t> encrypted);

std::array<uint8_t, 32> Sha256(std::span<const uint8_t> data);
std::array<uint8_t, 16> Md5(std::span<const uint8_t> data);
std::string Hex(std::span<const uint8_t> data); // two lower-case digits a byte

// Standard alphabet with padding. Reading skips white space; none if anything else is wrong.
std::string ToBase64(std::span<const uint8_t> data);
std::optional<std::vector<uint8_t>> FromBase64(std::string_view text);
}
