#pragma once
#include "core/Names.h"
#include "text/Crypto.h"
#include <atomic>

namespace VuriZaz
{
// The client's side of a key agreement. The shared secret is used as it is: half key, half counter.
struct KeyAgreement
{
    // With a private key of its own each time. Throws for a server key that would give everybody the same secret.
    static KeyAgreement With(const Key256& serverKey);
    static KeyAgreement With(const Key256& serverKey, const Key256& privateKey);

    Key256 publicKey; // for the server
    Key128 key, counter;
};

// The cipher of one connection. Both directions start with the same key and counter and run on by themselves. The receiving
// thread decrypts and activates, one sender at a time encrypts, the main thread brings the keys.
class ChannelCipher
{
public:
    bool Create(const Key128& key, const Key128& counter); // not on yet. False: a connection has only one agreement
    bool Activate();                                       // false without keys, the connection must close then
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
