#include "net/ChannelCipher.h"
#include "net/testing/ExpectWire.h"
#include <numeric>

namespace VuriZaz
{
static Key256 KeyOf(std::string_view hex)
{
    Key256 key;
    std::ranges::copy(Testing::FromHex(hex), key.begin());
    return key;
}

// The server's public key and its packet were made with openssl's command line.
TEST(Ciphers, KeyAgreementMatchesOpenssl)
{
    const Key256 serverKey =
        KeyOf("8F 40 C5 AD B6 8F 25 62 4A E5 B2 14 EA 76 7A 6E C9 4D 82 9D 3D 7B 5E 1A D1 BA 6F 3E 21 38 28 5F");
    Key256 privateKey;
    std::iota(privateKey.begin(), privateKey.end(), uint8_t(100));
    const auto agreed = KeyAgreement::With(serverKey, privateKey);
    EXPECT_EQ(agreed.publicKey,
              KeyOf("7D 9C 24 31 65 39 82 5C 18 96 E5 7F 28 19 77 46 79 3C E6 0C BE E3 AD 47 DA 9D 07 B8 5F A5 5E 2A"));
    ChannelCipher cipher;
    cipher.Create(agreed.key, agreed.counter);
    cipher.Activate();
    auto bytes = Testing::FromHex(
        "73 7F 55 2C D1 D8 B6 43 F6 9D D8 B6 DA 0C 1E 2B E8 9D A9 DC 03 DF 6D DC 34 6B 0D EF 94 5B E1 75");
    cipher.Decrypt(bytes);
    // PHASE_GAME, and filler up to two AES blocks, so that the counter has to advance.
    EXPECT_EQ(Testing::ToHex(bytes), Testing::ToHex(Testing::FromHex("FD 05 0A*30")));

    EXPECT_NE(KeyAgreement::With(serverKey).publicKey, KeyAgreement::With(serverKey).publicKey);
    EXPECT_THROW(KeyAgreement::With(Key256{}), std::runtime_error);
}

TEST(Ciphers, CipherActivatesOnceAndOnlyWithKeys)
{
    ChannelCipher cipher;
    std::vector<uint8_t> bytes(20);
    const auto plain = bytes;
    EXPECT_FALSE(cipher.Activate());
    EXPECT_TRUE(cipher.Create({1}, {2}));
    EXPECT_FALSE(cipher.Create({3}, {4}));
    cipher.Encrypt(bytes);
    EXPECT_EQ(bytes, plain) << "not on yet";
    EXPECT_TRUE(cipher.Activate());
    EXPECT_FALSE(cipher.Activate());
    cipher.Encrypt(bytes);
    EXPECT_NE(bytes, plain);
    cipher.Decrypt(std::span(bytes).first(7));
    cipher.Decrypt(std::span(bytes).subspan(7));
    EXPECT_EQ(bytes, plain) << "both directions start alike";
}
}
