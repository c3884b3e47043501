#pragma once

struct evp_md_ctx_st;

namespace Vaziza {

// Names and compares content, as the content service does. It protects nothing.
class Md5 {
 public:
  Md5();
  void Update(std::string_view bytes);
  std::string Finish();  // 32 lower-case hexadecimal digits

  static std::string Hash(std::string_view bytes);

 private:
  std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> _context;
};

}  // namespace Vaziza
