// The tabs that only say something.
#include "builtin/mainmenu/screens.h"

namespace mainmenu {
namespace {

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
  return std::make_unique<TextTab>(
      "online", t("Online"),
      t("There is no network: everybody plays at the same console. `./run WORLD` opens the world in that folder for "
        "several players, and `join NAME` lets each of them in."));
}
std::unique_ptr<Tab> about_tab() {
  return std::make_unique<TextTab>("about", t("About"),
                                   t("Brickhollow is a world of blocks to dig, build, farm and explore, played by "
                                     "commands."));
}

}  // namespace mainmenu
