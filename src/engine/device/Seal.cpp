/*
 * Seals texts with AES-256-GCM and writes them as hex. Close lays out a random nonce, the tag and
 * the encrypted text, in this order, and Open takes them apart at the same offsets. The name is
 * authenticated but not stored, so Open must be given the same one. A failing Close throws, while
 * Open gives nullopt for whatever doesn't fit.
 */
#include "engine/device/Seal.h"

#include <openssl/evp.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

namespace Vaziza::Engine {

namespace {

// A text of 5 bytes gives 12 + 16 + 5 = 33 bytes before they become hex.
constexpr int NonceSize = 12, TagSize = 16;  // both come before the text

using Cipher = std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)>;
const unsigned char* Bytes(std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); }
unsigned char* Bytes(std::string& text, int from) { return reinterpret_cast<unsigned char*>(text.data()) + from; }

std::optional<std::string> FromHex(std::string_view text) {
  std::string bytes(text.size() / 2, 0);
  for (size_t i = 0; i < bytes.size(); ++i) {
    unsigned char byte;
    auto* digits = text.data() + 2 * i;
    // The parser stops at the first character that is no hex digit, so "1g" ends one short and is
    // refused.
    if (std::from_chars(digits, digits + 2, byte, 16).ptr != digits + 2) return std::nullopt;
    bytes[i] = static_cast<char>(byte);
  }
  return bytes;
}

}  // namespace

Seal::Seal(std::string_view password) { SHA256(Bytes(password), password.size(), _key.data()); }

std::string Seal::Close(std::string_view name, std::string_view text) const {
  std::string closed(NonceSize + TagSize + text.size(), 0);
  Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  int size;
  // The order matters: the nonce has to be filled before the cipher reads it, and the tag exists
  // only after the final step. A null output makes the name authenticated data instead of text.
  const bool isDone =
      RAND_bytes(Bytes(closed, 0), NonceSize) == 1 &&
      EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, _key.data(), Bytes(closed, 0)) &&
      EVP_EncryptUpdate(cipher.get(), nullptr, &size, Bytes(name), static_cast<int>(name.size())) &&
      EVP_EncryptUpdate(cipher.get(), Bytes(closed, NonceSize + TagSize), &size, Bytes(text),
                        static_cast<int>(text.size())) &&
      EVP_EncryptFinal_ex(cipher.get(), nullptr, &size) &&
      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, Bytes(closed, NonceSize));
  if (!isDone) throw Error("a secret cannot be sealed");
  return ToHex(closed);
}

std::optional<std::string> Seal::Open(std::string_view name, std::string_view closed) const {
  auto bytes = FromHex(closed);
  // With fewer than 28 bytes the subtraction below would wrap around to a huge size.
  if (!bytes || bytes->size() < NonceSize + TagSize) return std::nullopt;
  std::string text(bytes->size() - NonceSize - TagSize, 0);
  Cipher cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
  int size;
  // The text is written before the final step compares the tag, so it may only leave here if that
  // succeeds.
  const bool isRight =
      EVP_DecryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, _key.data(), Bytes(*bytes, 0)) &&
      EVP_DecryptUpdate(cipher.get(), nullptr, &size, Bytes(name), static_cast<int>(name.size())) &&
      EVP_DecryptUpdate(cipher.get(), Bytes(text, 0), &size, Bytes(*bytes, NonceSize + TagSize),
                        static_cast<int>(text.size())) &&
      EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, Bytes(*bytes, NonceSize)) &&
      EVP_DecryptFinal_ex(cipher.get(), nullptr, &size) > 0;
  return isRight ? std::optional(std::move(text)) : std::nullopt;
}

}  // namespace Vaziza::Engine
