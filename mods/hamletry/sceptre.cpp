/*
 * Registers a tool that switches a villager between working and waiting: using it on one who has a
 * job flips his pause, calls the job's matching hook and refreshes his infotext, while using it on
 * a dropped item punches that item on the user's behalf.
 */
#include "engine/server/dropped_item.h"
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

void command(Villager& villager) {
  const Job* const job = villager.get_job();
  if (!job) return;
  if (villager.pause) {
    villager.set_pause(false);
    if (job->on_resume) job->on_resume(villager);
    villager.set_displayed_action("active");
    villager.set_state_info("I'm continuing my job.");
  } else {
    // The waiting texts are set before on_pause runs, so the hook may replace them. On resuming
    // the order is reversed: the active texts overwrite whatever on_resume has set.
    villager.set_pause(true);
    villager.set_displayed_action("waiting");
    villager.set_state_info("I was asked to wait here.");
    if (job->on_pause) job->on_pause(villager);
  }
  villager.update_infotext();
}

}  // namespace

void add_sceptre(Hamletry& hamletry) {
  hamletry.server->content.register_tool(
      kSceptre, {.description = "villager commanding sceptre",
                 .inventory_image = "hamletry_commanding_sceptre.png",
                 .on_use = [](ItemStack, Actor* user, const Pointed& pointed) -> std::optional<ItemStack> {
                   if (!pointed.is_object() || !user) return {};
                   ObjectRef target = pointed.ref;
                   if (auto* const villager = target.entity<Villager>())
                     command(*villager);
                   else if (target.entity<DroppedItem>())
                     target.punch({.puncher = user->ref()});
                   return {};
                 }});
}

}  // namespace hamletry
