#pragma once
#include "core/Namespaces.h"
#include "text/Crypto.h"
#include <atomic>

namespace VuriZaz
{
// The client's side of a key agreement. The first half of the shared secret is the key, the second half the counter.
struct KeyAgreement
{
    // Creates a new private key each time. Throws for a server key that would give all clients the same secret.
    static KeyAgreement With(const Key256& serverKey);
    static KeyAgreement With(const Key256& serverKey, const Key256& privateKey);

    Key256 publicKey; // sent to the server
    Key128 key, counter;
};

// The cipher of one connection. Both directions start with the same key and counter, and then count separately. The
// receiving thread decrypts and activates, one sender at a time encrypts, and the main thread provides the keys.
class ChannelCipher
{
public:
    bool Create(const Key128& key, const Key128& counter); // doesn't activate it yet; false after an earlier call
    bool Activate();                                       // false without keys; then the connection must close
    bool Active() const { return _state == State::On; }

    void Encrypt(std::span<uint8_t> sent)
    {
        if (Active()) _encryptor->Process(sent);
    }
    void Decrypt(std::span<uint8_t> received)
    {
        if (Active()) _decryptor->Process(received);
    }

private:
    enum class State : uint8_t { None, Creating, Ready, On };
    std::atomic<State> _state = State::None;
    std::optional<Aes128Ctr> _encryptor, _decryptor;
};
}
