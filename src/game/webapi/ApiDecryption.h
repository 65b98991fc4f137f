#pragma once
#include "core/Names.h"
#include "text/Crypto.h"

namespace GameMain::API
{
// Reads encrypted payloads: Base64 of 16 bytes initialisation vector and AES-256-CBC. Main thread.
class ApiDecryption
{
public:
    static void Initialize(std::string_view key);                 // the pass phrase; throws if it is empty
    static std::string Decrypt(std::string_view encryptedBase64); // throws what is wrong; an empty text stays one

private:
    static std::vector<uint8_t> DecryptBytes(std::span<const uint8_t> data);
    static inline std::optional<Key256> _key;
};
}
