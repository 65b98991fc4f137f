#include "net/ChannelCipher.h"
#include "machine/Random.h"
#include <algorithm>
#include <stdexcept>

namespace VuriZaz
{
KeyAgreement KeyAgreement::With(const Key256& serverKey)
{
    Key256 privateKey;
    std::ranges::copy(Random::SecureBytes(privateKey.size()), privateKey.begin());
    return With(serverKey, privateKey);
}

KeyAgreement KeyAgreement::With(const Key256& serverKey, const Key256& privateKey)
{
    const auto secret = X25519(privateKey, serverKey);
    if (!secret) throw std::runtime_error("bad input point: low order point");
    KeyAgreement made;
    made.publicKey = X25519(privateKey, X25519BasePoint).value();
    std::copy_n(secret->begin(), 16, made.key.begin());
    std::copy_n(secret->begin() + 16, 16, made.counter.begin());
    return made;
}

bool ChannelCipher::Create(const Key128& key, const Key128& counter)
{
    State none = State::None;
    if (!_state.compare_exchange_strong(none, State::Creating)) return false;
    _encryptor.emplace(key, counter);
    _decryptor.emplace(key, counter);
    _state = State::Ready;
    return true;
}

bool ChannelCipher::Activate()
{
    State ready = State::Ready;
    return _state.compare_exchange_strong(ready, State::On);
}
}
