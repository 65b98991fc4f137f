#pragma once
#include "core/Namespaces.h"
#include "text/Crypto.h"
#include <atomic>

namespace VuriZaz
{
// The result of a key agreement (X25519) for one side. The first half of the shared secret becomes the key of the
// cipher, the second half its first counter.
struct KeyAgreement
{
    // `peerKey` is the public key of the other side. Throws if it would give everybody the same secret.
    static KeyAgreement With(const Key256& peerKey); // creates a new private key
    static KeyAgreement With(const Key256& peerKey, const Key256& privateKey);

    Key256 publicKey; // sent to the other side
    Key128 key, counter;
};

// The cipher of one connection. Both directions start with the same key and counter, and then count separately: that
// weakens the cipher, but the game's servers demand it. The receiving thread decrypts, one sender at a time encrypts,
// and the main thread provides the keys. A client activates it on the receiving thread, a server while it sends.
class ChannelCipher
{
public:
    bool Create(const Key128& key, const Key128& counter); // doesn't activate it yet; false after an earlier call
    bool Activate(); // false before Create() or if it's active already; then the connection must close
    bool Active() const { return _state == State::Active; }

    // Both work in place, and do nothing until the cipher is active.
    void Encrypt(std::span<uint8_t> sent)
    {
        if (Active()) _encryptor->Process(sent);
    }
    void Decrypt(std::span<uint8_t> received)
    {
        if (Active()) _decryptor->Process(received);
    }

private:
    enum class State : uint8_t { None, Creating, Ready, Active };
    std::atomic<State> _state = State::None;
    std::optional<Aes128Ctr> _encryptor, _decryptor;
};
}
