#pragma once
#include "core/Namespaces.h"
#include "text/Crypto.h"
#include "webapi/JsonRecord.h"

namespace GameMain::API
{
// Decrypts replies of the game's services. They are Base64; the first 16 bytes are the initialisation vector, the
// others are encrypted with AES-256-CBC. Main thread.
class ApiDecryption
{
public:
    static void Initialize(std::string_view passPhrase);          // throws if it is empty
    static std::string Decrypt(std::string_view encryptedBase64); // throws on failure; an empty text stays empty

    // Decrypts a text and reads it as a record, see JsonRecord.
    template<class T> static T Decrypt(std::string_view encryptedBase64)
    {
        std::string error;
        const auto json = Json::Parse(Decrypt(encryptedBase64), &error);
        if (!json) throw std::runtime_error(error);
        T record{};
        T::Fields(record, JsonRecord(*json));
        return record;
    }
    // The same, but a failure is logged and returns false. Then `result` is empty.
    template<class T> static bool TryDecrypt(std::string_view encryptedBase64, T& result)
    {
        result = {};
        try
        {
            result = Decrypt<T>(encryptedBase64);
            return true;
        }
        catch (const std::exception& failure)
        {
            Warn(failure);
            return false;
        }
    }

private:
    static void Warn(const std::exception& failure);
    static std::vector<uint8_t> DecryptBytes(std::span<const uint8_t> data);
    static inline std::optional<Key256> _key;
};
}
