// A villager's life: what he keeps, how he wakes, and what others see of him.
#include <algorithm>
#include <cmath>

#include "engine/server/dropped_item.h"
#include "hamletry/parts.h"

namespace hamletry {

using namespace engine;

namespace {

constexpr int kMostVillagers = 1'000'000'000;
const std::pair<const char*, int> kLists[] = {{"main", 16}, {"job", 1}, {"wield_item", 1}};

/// Older worlds kept a word in place of the flag.
bool was_resting(const std::string& staticdata) {
  // A real flag is no text and gives false here, which leaves pause as it was loaded.
  const auto data = deserialize(staticdata);
  return data && (*data)["pause"].text_or("") == "resting";
}

}  // namespace

std::string_view failure_text(Failure failure) {
  // The value of the failure is the index and nothing checks it, so the texts have to keep the
  // order of the enumerators, and a new one needs its text at the same position.
  constexpr std::string_view kTexts[] = {"",
                                         "path couldn't be found",
                                         "villager is too far away",
                                         "villagers inventory doesn't contain item",
                                         "a node blocks the position",
                                         "the target node is protected",
                                         "dig_node returned false (eg. due to protected location)"};
  return kTexts[size_t(failure)];
}

Villager::Villager() {
  properties.physical = true;
  properties.collide_with_objects = false;  // or whoever stands in a doorway would stop them
  // Half a node wide and less than two high, which lets him through a gap of one node by two.
  properties.collisionbox = {-0.25, 0, -0.25, 0.25, 1.75, 0.25};
  properties.visual = "mesh";
  // Enough to walk up half a node; for a whole one he has to jump.
  properties.stepheight = 0.6;
  properties.makes_footstep_sound = true;
}
Villager::Villager(const Villager&) = default;
Villager::~Villager() = default;

// ---- Waking and going to rest

void Villager::on_activate(const std::string& staticdata, double) {
  // Comes first, with the product name: make_pack builds the inventory name from them, and get_job
  // needs both the pack and the registered jobs.
  hamletry_ = &server->packages.get<Hamletry>();
  product_name = def->name;
  make_pack();
  if (was_resting(staticdata)) pause = true;
  disp_action = "active";
  properties.nametag = nametag;
  set_animation(STAND);
  object.set_velocity({});
  object.set_acceleration({0, -weight, 0});
  if (const Job* const job = get_job()) {
    // Also for a villager who rests, so that the job has set itself up before on_pause or a later
    // resume.
    if (job->on_start) job->on_start(*this);
    if (pause && job->on_pause) job->on_pause(*this);
    if (pause) disp_action = "resting";
  }
  update_infotext();
}

/// Under a number of his own: the next one, unless he has one that nobody else goes by.
void Villager::make_pack() {
  // Reads the number when it is called, so it serves for the old number in the test and for the
  // final one below.
  const auto name = [&] { return fmt::format("{}_{}", product_name, manufacturing_number); };
  int& next = hamletry_->manufacturing_data[product_name];
  // With the next number at 5: a free 3 is kept and the next stays 5, a taken 3 becomes 5 and the
  // next 6, and a free 8 is kept and makes the next 9.
  if (manufacturing_number < 0 || manufacturing_number > kMostVillagers || hamletry_->get_villager(name()))
    manufacturing_number = next;
  if (manufacturing_number >= next) {
    next = manufacturing_number + 1;
    hamletry_->numbers_changed = true;
  }
  inventory_name = name();
  hamletry_->villagers[inventory_name] = object;
  // The callbacks hold the name and not the villager, and look him up at each call. Once he is
  // gone, or without a player, they refuse.
  const auto owned = [hamletry = hamletry_, name = inventory_name](Actor* player) -> Villager* {
    Villager* const self = hamletry->get_villager(name);
    return self && player && may_command(*hamletry->server, player->name(), self->owner_name) ? self : nullptr;
  };
  const auto is_job = [hamletry = hamletry_](const ItemStack& stack) {
    return hamletry->registered_jobs.contains(stack.name());
  };
  pack_ = &server->create_detached(
      inventory_name,
      {.allow_move =
           [=](Inventory& pack, const std::string& from, int slot, const std::string& to, int, int count,
               Actor* player) {
             // The wield_item list takes nothing from players, and the job slot only what is
             // registered as a job.
             const bool fits = to == "main" || (to == "job" && is_job(pack.get_stack(from, slot)));
             return fits && owned(player) ? count : 0;
           },
       .allow_put =
           [=](Inventory& pack, const std::string& list, int, const ItemStack& stack, Actor* player) {
             if (!owned(player) || (list != "main" && !(list == "job" && is_job(stack)))) return 0;
             if (list == "job") pack.set_stack("job", 1, {});  // the new job takes the old one's place
             return stack.count();
           },
       .allow_take = [=](Inventory&, const std::string& list, int, const ItemStack& stack,
                         Actor* player) { return owned(player) && list != "wield_item" ? stack.count() : 0; },
       .on_move =
           [=](Inventory& pack, const std::string& from, int, const std::string& to, int slot, int, Actor* player) {
             Villager* const self = owned(player);
             if (self && to == "job") self->start_job();
             // The job has left its slot by now, so its name is read where the item went. If
             // another job was swapped in, the slot isn't empty and nothing is stopped.
             if (self && from == "job" && pack.is_empty("job")) self->stop_job(pack.get_stack(to, slot).name());
           },
       .on_put =
           [=](Inventory&, const std::string& list, int, const ItemStack&, Actor* player) {
             if (Villager* const self = owned(player); self && list == "job") self->start_job();
           },
       .on_take =
           [=](Inventory&, const std::string& list, int, const ItemStack& stack, Actor* player) {
             if (Villager* const self = owned(player); self && list == "job") self->stop_job(stack.name());
           }});
  // The sizes are set after loading, so a new pack gets its lists as well as one whose table
  // lacked some. The stored table is used up by this.
  pack_->from_table(std::exchange(stored_pack_, {}));
  for (const auto& [list, size] : kLists) pack_->set_size(list, size);
}

/// With the first step: by then the land around him is there.
void Villager::wake() {
  awake_ = true;
  if (Home* const home = hamletry_->get_home(inventory_name))
    live_at(hamletry_->get_bed(*home), hamletry_->get_door(*home));
}

void Villager::live_at(const std::optional<Vec3>& bed, const std::optional<Vec3>& door) {
  // What isn't known leaves the remembered position as it is.
  if (bed) pos_data.bed_pos = bed;
  if (door) pos_data.home_pos = door;
}

std::string Villager::get_staticdata() const {
  Table data = save(def->example.get());
  // The pack isn't among the fields that save covers, so it is added by hand. After on_deactivate
  // there is none, and the data would come without his things.
  if (pack_) data.set("inventory", pack_->to_table());
  return serialize(std::move(data));
}

void Villager::on_deactivate(bool) {
  dummy_.remove();
  // Nothing more to undo where no pack was made, or at a second call.
  if (!pack_) return;
  // Cleared before the inventory is removed, so the pointer never dangles; pack() falls back on
  // its substitute.
  pack_ = nullptr;  // his things go with him
  server->remove_detached(inventory_name);
  hamletry_->villagers.erase(inventory_name);
}

void Villager::on_step(double step, const MoveResult&) {
  // resume_job hands this to the task. What was picked up is noticed by look_into_pack in the same
  // step, and the job comes last to find the pack known. Only the job rests during a pause;
  // liquids, pickup, walking and doors go on.
  dtime = step;
  if (!awake_) wake();
  handle_liquids();
  pickup_item();
  keep_going();
  if (opened_door_) shut_door_behind();
  if (seen_pack_ != pack().revision() || !dummy_) look_into_pack();
  if (!pause) resume_job();
}

// ---- His pack

Inventory& Villager::pack() {
  // Without a pack callers get an inventory of its own, so they need no null check. What is put
  // there isn't saved.
  if (pack_) return *pack_;
  return nowhere_ ? *nowhere_ : nowhere_.emplace(server->content);
}

/// Shows what he holds, and finds out what his job is.
void Villager::look_into_pack() {
  // Also makes a new one when the old one has gone, as on_step calls this whenever the reference
  // is empty.
  if (!dummy_) {
    dummy_ = server->objects.add_entity(object.pos(), "hamletry:dummy_item");
    dummy_.attach(object, "Arm_R", {0.065, 0.50, -0.15}, {-45, 0, 0});
  }
  const std::string held = get_wield_item_stack().name();
  dummy_.properties().wield_item = held.empty() ? "hamletry:dummy_empty_craftitem" : held;
  // Has to be noted together with job_: get_job trusts job_ as long as the revision is this one.
  seen_pack_ = pack().revision();
  const auto job = hamletry_->registered_jobs.find(pack().get_stack("job", 1).name());
  job_ = job == hamletry_->registered_jobs.end() ? nullptr : &job->second;
}

std::string Villager::get_job_name() {
  // A job given by name becomes an item in the slot when somebody first asks. The exchange empties
  // new_job, so later changes by hand aren't overwritten.
  if (!new_job.empty()) pack().set_stack("job", 1, ItemStack(std::exchange(new_job, ""), 1));
  return pack().get_stack("job", 1).name();
}

const Job* Villager::get_job() {
  // Must happen before the revision is compared, as it may change the pack.
  if (!new_job.empty()) get_job_name();
  // When the pack has changed since, the job is looked up afresh, but remembering it is left to
  // look_into_pack.
  if (seen_pack_ == pack().revision()) return job_;
  const auto job = hamletry_->registered_jobs.find(pack().get_stack("job", 1).name());
  return job == hamletry_->registered_jobs.end() ? nullptr : &job->second;
}

bool Villager::move_main_to_wield(const ItemTest& test) {
  Inventory& mine = pack();
  for (int slot = 1; slot <= mine.size("main"); ++slot) {
    const ItemStack stack = mine.get_stack("main", slot);
    if (!test(stack)) continue;
    // A swap: what he held goes to the slot the new item came from, so nothing is lost and no free
    // slot is needed.
    mine.set_stack("main", slot, get_wield_item_stack());
    set_wield_item_stack(stack);
    return true;
  }
  return false;
}

bool Villager::has_item_in_main(const ItemTest& test) {
  const auto& stacks = pack().get_list("main");
  return std::any_of(stacks.begin(), stacks.end(), test);
}

Villager::NearPlayer Villager::get_nearest_player(double range) {
  // The range is the distance to beat. When nobody is nearer, player stays empty and distance
  // keeps the range; a player exactly at the limit doesn't count.
  NearPlayer nearest{.distance = range};
  for (Player* const player : server->get_connected_players())
    if (const double away = distance(player->pos(), object.pos()); away < nearest.distance)
      nearest = {player, player->pos(), away};
  return nearest;
}

bool Villager::is_protected(Pos pos) const { return hamletry_->is_protected_owner(owner_name, pos); }

ObjectRef Villager::get_nearest_enemy(double range) {
  ObjectRef nearest;
  // The villager himself is among the objects near him and has to be left out. Without an enemy
  // the answer is an empty reference.
  for (const ObjectRef& other : server->objects.objects_near(object.pos(), range)) {
    if (other == object || !is_enemy(other)) continue;
    if (!nearest || distance(other.pos(), object.pos()) < distance(nearest.pos(), object.pos())) nearest = other;
  }
  return nearest;
}

void Villager::pickup_item() {
  const EntityDef* const dropped = server->content.find_entity(DROPPED_ITEM);
  const Vec3 here = object.pos(), reach{1, 1, 1};
  std::vector<ObjectRef> near;
  // The box is a rough choice, narrowed to a distance of 1. Items are only collected here, since
  // handling them may remove objects.
  server->objects.visit(here - reach, here + reach, [&](Object& other) {
    if (other.entity && other.entity->def == dropped && distance(other.pos, here) <= 1) near.push_back(other.ref());
  });
  // Makes the order independent of how the objects were visited, which matters when the pack can't
  // take them all.
  std::sort(near.begin(), near.end());
  for (ObjectRef& ref : near) {
    auto* const item = ref.entity<DroppedItem>();
    if (!item || item->itemstring.empty()) continue;
    const ItemStack stack(item->itemstring);
    // An item that nobody has defined is left lying.
    if (!stack.definition(server->content)) continue;
    // With room for 6 of 10, the 4 left over stay in the dropped item; with 0 left it is removed.
    ItemStack left = pack().add("main", stack);
    if (left.count() == stack.count()) continue;  // it stays where it lies
    item->set_item(left);
    if (left.empty()) ref.remove();
  }
}

// ---- His job

void Villager::start_job() {
  clear_timers();
  const Job* const job = get_job();
  if (!job) return;
  // Drops the former job's work wherever it stood; resume_job makes a new task at the next step.
  task_ = {};
  if (job->on_start) job->on_start(*this);
  set_displayed_action("active");
  set_state_info(fmt::format("I started working as {}.", strip_escapes(job->description)));
  update_infotext();
}

void Villager::stop_job(const std::string& job_name) {
  clear_timers();
  task_ = {};
  // The name is passed in because the slot is already empty. An item that is no registered job
  // skips on_stop, but the villager is brought to rest all the same.
  const auto job = hamletry_->registered_jobs.find(job_name);
  if (job != hamletry_->registered_jobs.end() && job->second.on_stop) job->second.on_stop(*this);
  // After on_stop, so that a walk which the job began there is ended too.
  halt();
  path.clear();
  over_fences_ = true;
  set_animation(STAND);
  set_state_info("I stopped working.");
  update_infotext();
}

void Villager::resume_job() {
  const Job* const job = get_job();
  if (!job) return;
  if (!task_) {
    // A jobfunc goes before on_step when a job has both.
    const auto& pass = job->jobfunc ? job->jobfunc : job->on_step;
    if (!pass) return hamletry_->log.error(fmt::format("villager {} is running an invalid job", inventory_name));
    // The task holds its own copy of the function and runs it again and again with a step between,
    // so a pass may stretch over many steps and go on where it left off.
    task_ = Task([this, pass] {
      for (;; next_step()) pass(*this);
    });
  }
  const Task::State state = task_.resume(dtime);
  if (state == Task::State::paused) {
    // The task is kept for when the pause ends. After a failure it is dropped, so the job then
    // starts a fresh pass; until then the pause keeps the error from repeating each step.
    set_pause(true);
    set_displayed_action(task_.reason());
  } else if (state == Task::State::failed) {
    hamletry_->log.error(fmt::format("error in job_thread {}", task_.reason()));
    server->chat_to_all(fmt::format("villager {} encountered an error in {}", inventory_name, job->description));
    task_ = {};
    set_pause(true);
    set_displayed_action("I encountered an error in my job.");
  }
}

Value Villager::get_job_data(std::string_view key) { return job_data.get(get_job_name())[key]; }

void Villager::set_job_data(std::string_view key, Value value) {
  Value& own = job_data[get_job_name()];
  // Each job has a table under its own name, so two jobs may use the same key. It is made with the
  // first value.
  if (!own.table()) own = Table();
  own.table()->set(std::string(key), std::move(value));
}

double& Villager::timer(std::string_view id) {
  for (auto& [name, count] : time_counters_)
    if (name == id) return count;
  // An unknown timer starts at 0 when it is first asked for. clear_timers ends the references
  // handed out here.
  return time_counters_.emplace_back(std::string(id), 0).second;
}

void Villager::count_timer(std::string_view id) {
  const size_t known = time_counters_.size();
  timer(id) += 1;
  // A larger size shows that timer() had to create it. It is counted nevertheless.
  if (time_counters_.size() > known)
    hamletry_->log.info(fmt::format("villager {} timer \"{}\" was not initialized", inventory_name, id));
}

bool Villager::timer_exceeded(std::string_view id, double limit) {
  double& count = timer(id);
  // Only asks, the counting is up to count_timer. With a limit of 20, 19 gives false, and 20 gives
  // true and starts over at 0.
  if (count < limit) return false;
  count = 0;
  return true;
}

void Villager::clear_timers() { time_counters_.clear(); }

// ---- What others see

void Villager::set_pause(bool state) {
  pause = state;
  // Ending a pause only changes the flag: he doesn't move until his job tells him to. The job's
  // on_pause and on_resume aren't called from here.
  if (!state) return;
  halt();
  set_animation(STAND);
}

void Villager::set_displayed_action(std::string_view action) {
  // Called with the same text again, this spares building the infotext anew.
  if (disp_action == action) return;
  disp_action = action;
  update_infotext();
}

// Kept in both places: on_activate fills the property from the villager's own nametag.
void Villager::set_nametag(std::string_view name) { properties.nametag = nametag = name; }

void Villager::update_infotext() {
  const Job* const job = get_job();
  // Replaces whatever action was shown before, so a villager without a job can't look active.
  if (!job) disp_action = "inactive";
  properties.infotext = fmt::format("{}\n[Owner] : {}\nthis villager is {}{}", job ? job->description : "no job",
                                    owner_name, disp_action, pause ? ", [paused]" : "");
}

void Villager::tell_owner(std::string_view text) {
  // Without an owner, or when he is self-employed, there is nobody to write to.
  if (!owner_name.empty() && owner_name != kSelfEmployed) server->chat_to(owner_name, text);
}

void Villager::on_rightclick(Actor& clicker) {
  Player* const player = as_player(&clicker);
  if (!player) return;
  // It takes both the sceptre in hand and the right to command; with one alone the player only
  // gets to talk.
  const bool commands = player->wielded_item().name() == kSceptre && may_command(*server, player->name(), owner_name);
  hamletry_->show_form(*this, commands ? "hamletry:inv_gui" : "hamletry:talking_menu", *player);
}

bool may_command(const Server& server, const std::string& player, const std::string& owner) {
  // A self-employed villager obeys everybody. The privilege "debug" stands in for ownership.
  return owner == kSelfEmployed || player == owner || server.has_privilege(player, "debug");
}

}  // namespace hamletry
