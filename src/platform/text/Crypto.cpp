#include "text/Crypto.h"
#include <algorithm>
#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <stdexcept>

namespace Platform
{
namespace
{
constexpr std::string_view Base64Alphabet = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

constexpr size_t AesBlockSize = 16; // bytes

template<auto Free> struct Deleter
{
    template<class T> void operator()(T* object) const { Free(object); }
};
using KeyHandle = std::unique_ptr<EVP_PKEY, Deleter<EVP_PKEY_free>>;
using KeyContext = std::unique_ptr<EVP_PKEY_CTX, Deleter<EVP_PKEY_CTX_free>>;
using CipherContext = std::unique_ptr<EVP_CIPHER_CTX, Deleter<EVP_CIPHER_CTX_free>>;

// For calls that can't fail with correct arguments.
void Require(int success)
{
    if (success != 1) throw std::runtime_error("OpenSSL refused a call");
}

template<size_t Size> std::array<uint8_t, Size> Digest(const EVP_MD* kind, std::span<const uint8_t> data)
{
    std::array<uint8_t, Size> digest;
    Require(EVP_Digest(data.data(), data.size(), digest.data(), nullptr, kind, nullptr));
    return digest;
}

enum class Direction : int { Decrypt = 0, Encrypt = 1 }; // OpenSSL's values

std::optional<std::vector<uint8_t>> ProcessAes256Cbc(Direction direction, const Key256& key, const Key128& iv,
                                                     std::span<const uint8_t> data)
{
    if (data.size() > INT32_MAX - AesBlockSize) return {}; // OpenSSL counts in int
    const CipherContext state(EVP_CIPHER_CTX_new());
    Require(EVP_CipherInit_ex(state.get(), EVP_aes_256_cbc(), nullptr, key.data(), iv.data(), int(direction)));
    std::vector<uint8_t> result(data.size() + AesBlockSize);
    int size = 0, rest = 0;
    if (EVP_CipherUpdate(state.get(), result.data(), &size, data.data(), int(data.size())) != 1) return {};
    if (EVP_CipherFinal_ex(state.get(), result.data() + size, &rest) != 1) return {};
    result.resize(size_t(size + rest));
    return result;
}
}

std::optional<Key256> X25519(const Key256& scalar, const Key256& point)
{
    const KeyHandle privateKey(EVP_PKEY_new_raw_private_key(EVP_PKEY_X25519, nullptr, scalar.data(), scalar.size()));
    const KeyHandle publicKey(EVP_PKEY_new_raw_public_key(EVP_PKEY_X25519, nullptr, point.data(), point.size()));
    const KeyContext context(EVP_PKEY_CTX_new(privateKey.get(), nullptr));
    Require(EVP_PKEY_derive_init(context.get()));
    Require(EVP_PKEY_derive_set_peer_ex(context.get(), publicKey.get(), 0)); // 0 = unchecked: any 32 bytes are a point
    Key256 shared;
    size_t size = shared.size();
    if (EVP_PKEY_derive(context.get(), shared.data(), &size) != 1) return {};
    return shared;
}

void Aes128Ctr::Free::operator()(evp_cipher_ctx_st* state) const { EVP_CIPHER_CTX_free(state); }

Aes128Ctr::Aes128Ctr(const Key128& key, const Key128& counter) : _state(EVP_CIPHER_CTX_new())
{
    Require(EVP_EncryptInit_ex(_state.get(), EVP_aes_128_ctr(), nullptr, key.data(), counter.data()));
}

void Aes128Ctr::Process(std::span<uint8_t> data)
{
    while (!data.empty())
    {
        int size = int(std::min<size_t>(data.size(), 1 << 30)); // OpenSSL counts in int
        Require(EVP_EncryptUpdate(_state.get(), data.data(), &size, data.data(), size));
        data = data.subspan(size_t(size));
    }
}

std::vector<uint8_t> EncryptAes256Cbc(const Key256& key, const Key128& iv, std::span<const uint8_t> plain)
{
    return ProcessAes256Cbc(Direction::Encrypt, key, iv, plain).value();
}

std::optional<std::vector<uint8_t>> DecryptAes256Cbc(const Key256& key, const Key128& iv,
                                                     std::span<const uint8_t> encrypted)
{
    return ProcessAes256Cbc(Direction::Decrypt, key, iv, encrypted);
}

std::array<uint8_t, 32> Sha256(std::span<const uint8_t> data) { return Digest<32>(EVP_sha256(), data); }
std::array<uint8_t, 16> Md5(std::span<const uint8_t> data) { return Digest<16>(EVP_md5(), data); }

std::string Hex(std::span<const uint8_t> data)
{
    constexpr std::string_view digits = "0123456789abcdef";
    std::string text;
    for (const uint8_t byte : data)
        text += {digits[byte >> 4], digits[byte & 15]};
    return text;
}

std::string ToBase64(std::span<const uint8_t> data)
{
    std::string text;
    text.reserve((data.size() + 2) / 3 * 4);
    uint32_t bits = 0;
    int pending = 0; // number of bits that aren't written yet
    for (const uint8_t byte : data)
    {
        bits = bits << 8 | byte;
        for (pending += 8; pending >= 6; pending -= 6)
            text += Base64Alphabet[bits >> (pending - 6) & 63];
    }
    if (pending > 0) text += Base64Alphabet[bits << (6 - pending) & 63];
    text.append((4 - text.size() % 4) % 4, '=');
    return text;
}

std::optional<std::vector<uint8_t>> FromBase64(std::string_view text)
{
    std::vector<uint8_t> data;
    data.reserve(text.size() / 4 * 3);
    uint32_t bits = 0;
    size_t letters = 0, padding = 0;
    for (const char letter : text)
    {
        if (std::string_view(" \t\r\n").find(letter) != std::string_view::npos) continue;
        const size_t value = letter == '=' ? 0 : Base64Alphabet.find(letter);
        if (value == Base64Alphabet.npos || (padding && letter != '=')) return {};
        padding += letter == '=';
        bits = bits << 6 | uint32_t(value);
        if (++letters % 4 == 0)
            for (const int shift : {16, 8, 0})
                data.push_back(uint8_t(bits >> shift));
    }
    if (letters % 4 || padding > 2) return {};
    data.resize(data.size() - padding);
    return data;
}
}
