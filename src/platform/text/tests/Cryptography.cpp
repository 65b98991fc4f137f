#include "text/Crypto.h"
#include <gtest/gtest.h>

using namespace Platform;

namespace
{
std::vector<uint8_t> FromHex(std::string_view text)
{
    std::vector<uint8_t> bytes;
    for (size_t i = 0; i < text.size(); i += 2)
        bytes.push_back(uint8_t(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)));
    return bytes;
}
template<size_t Size> std::array<uint8_t, Size> ArrayFromHex(std::string_view text)
{
    std::array<uint8_t, Size> bytes{};
    std::ranges::copy(FromHex(text), bytes.begin());
    return bytes;
}
}

// The test vectors of RFC 7748, sections 5.2 and 6.1.
TEST(Cryptography, X25519)
{
    const char* const rows[][3] = {
        // scalar, point, product
        {"a546e36bf0527c9d3b16154b82465edd62144c0ac1fc5a18506a2244ba449ac4",
         "e6db6867583030db3594c1a424b15f7c726624ec26b3353b10a903a6d0ab1c4c",
         "c3da55379de9c6908e94ea4df28d084f32eccf03491c71f754b4075577a28552"},
        {"4b66e9d4d1b4673c5ad22691957d6af5c11b6421e0ea01d42ca4169e7918ba0d",
         "e5210f12786811d3f4b7959d0538ae2c31dbe7106fc03c3efc4cd549c715a493",
         "95cbde9476e8907d7aade45cb4b873f88b595a68799fa152e6f8f7647aac7957"},
        {"5dab087e624a8a4b79e17f8b83800ee66f3bb1292618b6fd1c2f8b27ff88e0eb",
         "8520f0098930a754748b7ddcb43ef75a0dbf3a0d26381af4eba4a98eaa9b4e6a",
         "4a5d9d5ba4ce2de1728e3bf480350f25e07e21c947d19e3376f09b3c1e161742"},
    };
    for (const auto& [scalar, point, product] : rows)
    {
        EXPECT_EQ(Hex(X25519(ArrayFromHex<32>(scalar), ArrayFromHex<32>(point)).value()), product);
    }
    EXPECT_EQ(Hex(X25519(ArrayFromHex<32>(rows[2][0]), X25519BasePoint).value()),
              "de9edb7d7b7dc1b4d35b61c2ece435373f8343c85b78674dadfc7e146f882b4f");
    // Points of low order, whose product is zero.
    EXPECT_FALSE(X25519(ArrayFromHex<32>(rows[0][0]), Key256{}));
    EXPECT_FALSE(X25519(ArrayFromHex<32>(rows[0][0]), Key256{1}));
}

// The test vector of NIST SP 800-38A, section F.5.1.
TEST(Cryptography, CounterModeGivesSameBytesInPieces)
{
    const auto key = ArrayFromHex<16>("2b7e151628aed2a6abf7158809cf4f3c");
    const auto plain =
        FromHex("6bc1bee22e409f96e93d7e117393172aae2d8a571e03ac9c9eb76fac45af8e5130c81c46a35ce411e5fbc1191"
                "a0a52eff69f2445df4f9b17ad2b417be66c3710");
    auto data = plain;
    Aes128Ctr(key, ArrayFromHex<16>("f0f1f2f3f4f5f6f7f8f9fafbfcfdfeff")).Process(data);
    EXPECT_EQ(Hex(data), "874d6191b620e3261bef6864990db6ce9806f66b7970fdff8617187bb9fffdff5ae4df3edbd5d35e5b4f09020db03"
                         "eab1e031dda2fbe03d1792170a0f3009cee");

    Aes128Ctr pieces(key, ArrayFromHex<16>("f0f1f2f3f4f5f6f7f8f9fafbfcfdfeff"));
    std::span<uint8_t> rest = data;
    for (const size_t size : {0, 1, 15, 16, 17, 0, 15})
    {
        pieces.Process(rest.first(size));
        rest = rest.subspan(size);
    }
    EXPECT_EQ(rest.size(), 0u);
    EXPECT_EQ(data, plain);

    // The counter wraps to zero after its last value.
    std::array<uint8_t, 32> wrapped{}, zero{};
    Aes128Ctr(key, ArrayFromHex<16>("ffffffffffffffffffffffffffffffff")).Process(wrapped);
    Aes128Ctr(key, {}).Process(zero);
    EXPECT_TRUE(std::equal(wrapped.begin() + 16, wrapped.end(), zero.begin()));
}

TEST(Cryptography, Aes256CbcWithPadding)
{
    // The test vector of NIST SP 800-38A, section F.2.5; a whole block of padding follows.
    const auto key = ArrayFromHex<32>("603deb1015ca71be2b73aef0857d77811f352c073b6108d72d9810a30914dff4");
    const auto iv = ArrayFromHex<16>("000102030405060708090a0b0c0d0e0f");
    const auto plain = FromHex("6bc1bee22e409f96e93d7e117393172a");
    auto encrypted = EncryptAes256Cbc(key, iv, plain);
    EXPECT_EQ(Hex(std::span(encrypted).first(16)), "f58c4c04d6e5f1ba779eabfb5f7bfbd6");
    EXPECT_EQ(encrypted.size(), 32u);
    EXPECT_EQ(DecryptAes256Cbc(key, iv, encrypted), plain);
    EXPECT_FALSE(DecryptAes256Cbc(key, iv, std::span(encrypted).first(31))) << "the last block is incomplete";
    encrypted.back() ^= 1;
    EXPECT_FALSE(DecryptAes256Cbc(key, iv, encrypted)) << "the padding is damaged";
}

TEST(Cryptography, Digests)
{
    EXPECT_EQ(Hex(Sha256(BytesOf("abc"))), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(Hex(Md5(BytesOf("abc"))), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Hex(Md5({})), "d41d8cd98f00b204e9800998ecf8427e");
}

TEST(Cryptography, Base64)
{
    const char* const rows[][2] = {{"", ""},        {"f", "Zg=="},        {"fo", "Zm8="},
                                   {"foo", "Zm9v"}, {"foob", "Zm9vYg=="}, {"\xFB\xFF\xBF", "+/+/"}};
    for (const auto& [plain, text] : rows)
    {
        EXPECT_EQ(ToBase64(BytesOf(plain)), text);
        EXPECT_EQ(TextOf(FromBase64(text).value()), plain);
    }
    EXPECT_EQ(TextOf(FromBase64("Zm9\r\nv").value()), "foo");
    for (const char* invalid : {"Zg", "Zg=", "Z===", "Zg==Zg==", "Zm9-"})
    {
        EXPECT_FALSE(FromBase64(invalid)) << invalid;
    }
}
