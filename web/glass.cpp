// What lies on the glass: hotbar, health, breath, chat.
#include "web/subject.h"

namespace web {
namespace {

class Glass final : public Subject {
 public:
  void take(const Viewer& viewer, const json& said) override {
    if (const auto line = said.find("chat"); line != said.end() && line->is_string())
      viewer.server.clients().chat(viewer.player, line->get<std::string>());
  }
  void show(const Viewer& viewer, double) override {
    Player& player = viewer.player;
    json news;
    // Time is rounded to 1/2000 of a day, so that it doesn't cause a message at each call: 0.25013
    // is told as 0.25.
    json life{{"hp", player.hp()}, {"breath", player.breath}, {"time", std::round(viewer.server.time_of_day() * 2000) / 2000}};
    // Replaces the whole of news, so it must come before "bar" is added.
    if (life != life_) news = life_ = std::move(life);
    json bar = json::array();
    for (int slot = 1; slot <= player.hotbar_length; ++slot) {
      const ItemStack& stack = player.inventory()->get_stack("main", slot);
      // An empty slot is sent as null, which keeps the places of those after it.
      bar.push_back(stack.empty() ? json() : json{stack.name(), stack.count(), stack.wear()});
    }
    if (bar != bar_) news["bar"] = bar_ = std::move(bar);
    if (!news.empty()) viewer.tell(news);
  }
  void chat(const Viewer& viewer, const std::string& line) override { viewer.tell({{"chat", line}}); }

 private:
  // Both begin as null, so the first show tells everything.
  json life_, bar_;  // as told last
};

}  // namespace

std::unique_ptr<Subject> glass(Shared&) { return std::make_unique<Glass>(); }

}  // namespace web
