/*
 * Serves canned answers over plain TCP or TLS on a local port, for tests of network clients. The
 * constructor listens and then starts a thread, where Run takes one connection after the other,
 * reads a request, asks the callback and sends the result. Sockets are gathered in _open under a
 * lock and closed only by the destructor, which first shuts them down to wake the thread.
 */
#include "engine/RawPeer.h"

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <sys/socket.h>
#include <unistd.h>

#include <csignal>

namespace Vaziza::Engine {

TestCertificate::TestCertificate() : certificate(X509_new()), key(EVP_EC_gen("P-256")) {
  X509_set_version(certificate, X509_VERSION_3);
  // The certificate signs itself: its issuer is its own subject, and the key that signs is the one
  // it carries.
  ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
  X509_gmtime_adj(X509_getm_notBefore(certificate), -3600);
  X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
  auto* name = X509_get_subject_name(certificate);
  X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const unsigned char*>("test"), -1, -1, 0);
  X509_set_issuer_name(certificate, name);
  X509_set_pubkey(certificate, key);
  auto* names = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "DNS:localhost");
  X509_add_ext(certificate, names, -1);
  // X509_add_ext has added a copy, so this one is still ours to free.
  X509_EXTENSION_free(names);
  X509_sign(certificate, key, EVP_sha256());

  // The process number keeps test programs that run side by side from overwriting each other's
  // file.
  file = testing::TempDir() + "certificate-" + std::to_string(getpid()) + ".pem";
  auto* out = fopen(file.c_str(), "w");
  PEM_write_X509(out, certificate);
  fclose(out);
}

TestCertificate::~TestCertificate() {
  X509_free(certificate);
  EVP_PKEY_free(key);
  unlink(file.c_str());
}

RawPeer::RawPeer(Answer answer, Then then, const TestCertificate* certificate)
    : _answer(std::move(answer)), _then(then), _certificate(certificate), _listening(socket(AF_INET, SOCK_STREAM, 0)) {
  signal(SIGPIPE, SIG_IGN);  // clients may be gone already
  sockaddr_in address{};
  address.sin_family = AF_INET;
  address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
  // The port is left at 0, so the system picks a free one, which Address asks for later.
  bind(_listening, reinterpret_cast<sockaddr*>(&address), sizeof(address));
  listen(_listening, 8);
  _thread = std::jthread([this] { Run(); });
}

RawPeer::~RawPeer() {
  shutdown(_listening, SHUT_RDWR);
  {
    std::lock_guard guard(_lock);
    for (int each : _open) shutdown(each, SHUT_RDWR);
  }
  // The sockets are closed only after the thread has ended; before that their numbers could be
  // given to others while Run still uses them.
  _thread.join();
  for (int each : _open) close(each);
  close(_listening);
}

std::string RawPeer::Address(std::string_view scheme, std::string_view path) const {
  sockaddr_in address{};
  socklen_t size = sizeof(address);
  getsockname(_listening, reinterpret_cast<sockaddr*>(&address), &size);
  return fmt::format("{}://localhost:{}{}", scheme, ntohs(address.sin_port), path);
}

void RawPeer::Run() {
  std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> context(nullptr, SSL_CTX_free);
  if (_certificate) {
    context.reset(SSL_CTX_new(TLS_server_method()));
    SSL_CTX_use_certificate(context.get(), _certificate->certificate);
    SSL_CTX_use_PrivateKey(context.get(), _certificate->key);
  }
  while (true) {
    int peer = accept(_listening, nullptr, nullptr);
    // This is how the thread ends, once the destructor has shut down the listening socket.
    if (peer < 0) return;
    {
      std::lock_guard guard(_lock);
      _open.push_back(peer);
    }
    std::unique_ptr<SSL, decltype(&SSL_free)> tls(context ? SSL_new(context.get()) : nullptr, SSL_free);
    if (tls) {
      SSL_set_fd(tls.get(), peer);
      if (SSL_accept(tls.get()) != 1) {
        shutdown(peer, SHUT_RDWR);
        continue;
      }
    }
    std::string request;
    char buffer[4096];
    while (request.find("\r\n\r\n") == std::string::npos) {
      auto count = tls ? SSL_read(tls.get(), buffer, sizeof(buffer)) : read(peer, buffer, sizeof(buffer));
      // A client that leaves early still has its partial request passed to the callback.
      if (count <= 0) break;
      request.append(buffer, count);
    }
    auto answer = _answer(request);
    if (tls) {
      SSL_write(tls.get(), answer.data(), static_cast<int>(answer.size()));
    } else {
      for (size_t sent = 0; sent < answer.size();) {
        // A write may take only a part, so the rest is sent in further rounds.
        auto count = write(peer, answer.data() + sent, answer.size() - sent);
        if (count <= 0) break;
        sent += count;
      }
    }
    // Otherwise the connection stays open and silent while the next one is accepted.
    if (_then == Then::Closes) shutdown(peer, SHUT_RDWR);
  }
}

}  // namespace Vaziza::Engine
