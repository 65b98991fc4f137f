#include "webapi/ApiDecryption.h"
#include "log/Log.h"
#include <fmt/format.h>
#include <stdexcept>

namespace GameMain::API
{
void ApiDecryption::Initialize(std::string_view passPhrase)
{
    if (passPhrase.empty()) throw std::invalid_argument("Encryption key cannot be null or empty.");
    _key = Sha256(BytesOf(passPhrase));
}

std::string ApiDecryption::Decrypt(std::string_view encryptedBase64)
{
    if (!_key) throw std::logic_error("ApiDecryptionService not initialized. Call Initialize() first.");
    if (encryptedBase64.empty()) return {};
    try
    {
        const auto data = FromBase64(encryptedBase64);
        if (!data) throw std::runtime_error("The text is no Base64.");
        return std::string(TextOf(DecryptBytes(*data)));
    }
    catch (const std::exception& failure)
    {
        Platform::Log::Write(LogLevel::Error,
                             fmt::format("[ApiDecryptionService] Decryption failed: {}", failure.what()));
        throw;
    }
}

void ApiDecryption::Warn(const std::exception& failure)
{
    Platform::Log::Write(LogLevel::Warning,
                         fmt::format("[ApiDecryptionService] TryDecrypt failed: {}", failure.what()));
}

std::vector<uint8_t> ApiDecryption::DecryptBytes(std::span<const uint8_t> data)
{
    Key128 initialisationVector;
    constexpr size_t VectorSize = initialisationVector.size();
    if (data.size() < VectorSize) throw std::invalid_argument("Invalid encrypted data: too short to contain IV.");
    std::ranges::copy(data.first(VectorSize), initialisationVector.begin());
    auto plain = DecryptAes256Cbc(*_key, initialisationVector, data.subspan(VectorSize));
    if (!plain) throw std::runtime_error("Wrong key or damaged data.");
    return std::move(*plain);
}
}
