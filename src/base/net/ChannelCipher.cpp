#include "net/ChannelCipher.h"
#include "machine/Random.h"
#include <algorithm>
#include <stdexcept>

namespace VuriZaz
{
KeyAgreement KeyAgreement::With(const Key256& peerKey)
{
    Key256 privateKey;
    std::ranges::copy(Random::SecureBytes(privateKey.size()), privateKey.begin());
    return With(peerKey, privateKey);
}

KeyAgreement KeyAgreement::With(const Key256& peerKey, const Key256& privateKey)
{
    const auto secret = X25519(privateKey, peerKey);
    if (!secret) throw std::runtime_error("bad input point: low order point");
    KeyAgreement agreement;
    agreement.publicKey = X25519(privateKey, X25519BasePoint).value();
    const auto middle = secret->begin() + agreement.key.size();
    std::copy(secret->begin(), middle, agreement.key.begin());
    std::copy(middle, secret->end(), agreement.counter.begin());
    return agreement;
}

bool ChannelCipher::Create(const Key128& key, const Key128& counter)
{
    State expected = State::None;
    if (!_state.compare_exchange_strong(expected, State::Creating)) return false;
    _encryptor.emplace(key, counter);
    _decryptor.emplace(key, counter);
    _state = State::Ready;
    return true;
}

bool ChannelCipher::Activate()
{
    State expected = State::Ready;
    return _state.compare_exchange_strong(expected, State::Active);
}
}
