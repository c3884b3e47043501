/*
 * Computes MD5 through an OpenSSL context: the constructor starts the digest, Update may feed it
 * in pieces, and Finish closes it, so one object gives one hash.
 */
#include "content/Md5.h"

#include <openssl/evp.h>

namespace Vaziza {

Md5::Md5() : _context(EVP_MD_CTX_new(), EVP_MD_CTX_free) {
  if (!EVP_DigestInit_ex(_context.get(), EVP_md5(), nullptr)) throw Error("MD5 is not available");
}

void Md5::Update(std::string_view bytes) { EVP_DigestUpdate(_context.get(), bytes.data(), bytes.size()); }

std::string Md5::Finish() {
  std::string hash(16, '\0');
  EVP_DigestFinal_ex(_context.get(), reinterpret_cast<unsigned char*>(hash.data()), nullptr);
  return ToHex(hash);
}

std::string Md5::Hash(std::string_view bytes) {
  Md5 md5;
  md5.Update(bytes);
  return md5.Finish();
}

}  // namespace Vaziza
