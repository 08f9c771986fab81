// The tabs that only say something.
#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

// Has no on_fields, since its form holds nothing to press.
class TextTab final : public Tab {
 public:
  TextTab(std::string name, std::string caption, std::string text)
      : Tab(std::move(name)), caption_(std::move(caption)), text_(std::move(text)) {}
  std::string caption() override { return caption_; }
  Form form() override { return Form().textarea(0.5, 0.5, 14.5, 6, "", "", text_); }

 private:
  std::string caption_, text_;
};

}  // namespace

std::unique_ptr<Tab> online_tab() {
  // The name must stay "online", which the launcher's button asks for. t() runs only once, as the
  // tab is made, yet a later change of language still counts: the tests see that with the tooltip
  // for the settings, which is made early too.
  return std::make_unique<TextTab>("online", t("Online"),
                                   t("Others play with you in a public world. `./run WORLD --public` opens the one in "
                                     "that folder, and says at which "
                                     "address they find it with their own computers and phones."));
}
std::unique_ptr<Tab> about_tab() {
  return std::make_unique<TextTab>("about", t("About"),
                                   t("Brickhollow is a world of blocks to dig, build, farm and explore."));
}

}  // namespace mainmenu
