
/*
 * Opens the help pages of the web site. Each Show method only picks a path; OpenSupportWebPage
 * sends it off as a command that requires a login just when somebody is signed in.
 */
#pragma once

namespace Vaziza {

// The pages on the product's web site that help users.
class IIntercom {
 public:
  virtual ~IIntercom() = default;
  virtual void ShowFaq() = 0;
  virtual void ShowCommunityGuidelines() = 0;
  virtual void ShowPremiumFaq() = 0;
  virtual void ShowSupportCenter() = 0;
};

class Intercom final : public IIntercom {
 public:
  void ShowFaq() override { OpenSupportWebPage("support"); }
  void ShowCommunityGuidelines() override { OpenSupportWebPage("community-guidelines"); }
  void ShowPremiumFaq() override { OpenSupportWebPage("premium-faq"); }
  // A bare query, with no page name before it.
  void ShowSupportCenter() override { OpenSupportWebPage("?support=true"); }
  static bool IsUserLoggedIn();

 private:
  static void OpenSupportWebPage(std::string path);
};

}  // namespace Vaziza
