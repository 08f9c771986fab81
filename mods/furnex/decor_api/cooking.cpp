// What lies in a cooker cooks: all of it at once, in the time that it would take one by one.
#include <algorithm>
#include <cmath>

#include "furnex/decor_api/shelves.h"

namespace furnex {
namespace {

/// As many of a stack as there are items, in stacks as large as they get.
std::vector<ItemStack> times(const Content& content, ItemStack stack, int n) {
  std::vector<ItemStack> all;
  const int most = stack.stack_max(content);
  // With 2 items made 60 times and a limit of 99, 120 are left: one stack of 99, then one of 21. A
  // count of zero gives no stacks at all.
  for (int left = stack.count() * n; left > 0; left -= most) {
    stack.set_count(std::min(left, most));
    all.push_back(stack);
  }
  return all;
}

}  // namespace

/// The job is {{input = NAME}, seconds done, seconds in all, percent}. In older worlds the input isn't named.
void Compartment::cook(double dtime, bool begin) {
  const std::string saved = text("cook_info");
  // Without a saved job nothing happens unless the caller asks to begin, so idle cookers stay
  // idle.
  if (!contents() || (saved.empty() && !begin)) return;
  const ItemStack stack = slots().get_stack(key("inv_list"), 1);
  const CraftResult one =
      server.crafting.get_craft_result({.method = CraftMethod::cooking, .width = 1, .items = {stack.peek()}});
  // Written as a negation so that a time that isn't a number ends the cooking, too.
  if (stack.empty() || one.item.empty() || !(one.time > 0)) return end_cooking();

  const Value job = deserialize(saved).value_or(Value());
  const double before = job[2].number_or(0), total = one.time * stack.count();
  // Another item in the slot starts again from zero. A job without a named input counts as one for
  // the present item, which lets older ones go on.
  const bool goes_on = job[1]["input"].text_or(stack.name()) == stack.name() && before > 0 && std::isfinite(before);
  const double done = (goes_on ? before : 0) + dtime;
  // The total follows the present count, so added items lengthen the job but keep its progress.
  // Ten items of 3 seconds take 30; after 12.5 the text says 42 %. The small tolerance makes up
  // for rounding in the summed steps.
  if (done < total - 1e-6) {
    const double percent = done / total * 100;
    set_text("cook_info", serialize(Table{{1, Table{{"input", stack.name()}}}, {2, done}, {3, total}, {4, percent}}));
    const Furnex& furnex = server.packages.get<Furnex>();
    server.world.meta(pos).set("infotext", furnex.S("Cooked to: ") + std::to_string(std::lround(percent)) + " %");
    if (saved.empty()) {
      become("_activated");
      hum();
      for (ShelfPart* const part : parts()) part->cooks = !part->is_flip_x_scale;
    }
    // Open forms are redrawn once a second: a step from 4.95 to 5.05 does it, one from 5.05 to
    // 5.15 doesn't. A step of zero does so as well.
    if (dtime == 0 || std::floor(done + 1e-6) > std::floor(before + 1e-6)) refresh_forms();
    return;
  }

  std::vector<ItemStack> out = times(server.content, one.item, stack.count());
  // Only the first stack fits back into the compartment. Further ones, along with by-products and
  // replacements, are thrown out one cell before the front. The list can't be empty here, as both
  // the result and the input were checked above.
  set_contents({out.front()});
  out.erase(out.begin());
  for (const auto* more : {&one.more, &one.remaining, &one.replacements})
    for (const ItemStack& item : *more)
      for (ItemStack& rest : times(server.content, item, stack.count())) out.push_back(std::move(rest));
  const int turn = front_turn(server.world.get_node(pos).param2);
  for (const ItemStack& item : out) server.objects.add_item(pos + turn_facedir(Pos{0, 0, 1}, turn), item);
  end_cooking();
}

void Compartment::end_cooking() {
  if (!cooks()) return;
  set_text("cook_info", "");
  server.world.meta(pos).remove("infotext");
  // The handle is still needed here, so it is removed only afterwards.
  hush();
  server.world.meta(pos).remove("sound_handle");
  become("");
  for (ShelfPart* const part : parts()) part->cooks = false;
  refresh_forms();
}

bool Compartment::resume_cooking() const {
  if (shelf->holds != Holds::cooker) return false;
  // A looping sound has to be played anew; its new handle takes the place of the stored one.
  cooks() ? hum() : become("");
  return cooks();
}

double Compartment::percent() const {
  const auto job = deserialize(text("cook_info"));
  return job ? std::clamp((*job)[4].number_or(0), 0.0, 100.0) : 0;
}

void Compartment::hum() const {
  const auto sound =
      server.play_sound("furnex_hum", {.pos = Vec3(pos), .fade = 1, .max_hear_distance = 10, .loop = true});
  if (sound) server.world.meta(pos).set("sound_handle", serialize(*sound));
}

void Compartment::hush() const {
  const auto sound = deserialize(server.world.meta(pos).get("sound_handle"));
  if (sound) server.stop_sound(int(sound->number_or(0)));
}

/// The piece as it looks in that state; metadata, parts and facing stay.
void Compartment::become(std::string_view state) const {
  const std::string name = "furnex:" + shelves->common_name + std::string(state);
  // Reads afresh what stands there, so that a piece replaced in the meantime isn't overwritten. A
  // state whose node isn't registered leaves the look as it is.
  const Compartment now(server, pos, index);
  const Node node = server.world.get_node(pos);
  if (now && now.shelves->common_name == shelves->common_name && node.name != name && server.content.find(name))
    server.world.swap_node(pos, Node{name, 0, node.param2});
}

}  // namespace furnex
