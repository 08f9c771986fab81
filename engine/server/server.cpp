/*
 * Builds the server around a world, moves it on step by step and closes it. The constructor opens
 * storage, settles packages and world records, lets the packages register and takes a first step,
 * which freezes the content and starts the map generator. Each step then runs clients, callbacks,
 * jobs, objects and the world's own changes in a fixed order and saves at its end if that is due.
 * Delayed work waits in one heap, filled by after() and emptied by run_jobs().
 */
#include "engine/server/server.h"

#include <algorithm>
#include <cstdio>
#include <stdexcept>

#include "engine/server/impl.h"

namespace engine {
namespace {

Settings first_settings(const ServerOptions& options) {
  Settings settings;
  for (const auto& [key, value] : options.settings) settings.set(key, value);
  return settings;
}

std::unique_ptr<Storage> open_storage(const ServerOptions& options, Log& log) {
  // Set before opening, so that messages from storage already reach the caller's sink.
  log.sink = options.log_sink;
  return options.memory ? Storage::open(options.memory, log) : Storage::open(options.folder, log);
}

struct Repeated {
  Server& server;
  double seconds;
  // Shared, because each repetition copies this object, while the job and its captured state
  // should stay one.
  std::shared_ptr<const Slot<void()>> job;
  void operator()() const {
    // Queues the next run before the work, so a job that throws is still repeated.
    server.after(seconds, *this);
    (*job)();
  }
};

/// The heap's top is what is due first.
bool later(const Job& a, const Job& b) { return a.due != b.due ? a.due > b.due : a.number > b.number; }

}  // namespace

Server::Server(ServerOptions options)
    : settings(first_settings(options)),
      clock(options.clock ? std::move(options.clock) : real_clock()),
      content(log),
      crafting(content),
      storage_engine(open_storage(options, log)),
      world(content, settings, random, time, log),
      mapgen(content, world, log),
      objects(*this, world),
      impl_(std::make_unique<Impl>(*this)) {
  // Goes before open_world(), as a package may bring the generator that a new world is made with.
  impl_->choose_packages(options);
  impl_->open_world(options);
  impl_->set_hooks();
  impl_->clients = std::make_unique<Clients>(*this);
  impl_->add_commands();
  impl_->load_packages();
  step();
  save();
}

Server::~Server() {
  if (!impl_->crashed) {
    // An exception that left a destructor would end the program, so it is logged, and the objects
    // and the map generator are still stopped.
    try {
      impl_->close();
    } catch (const std::exception& e) {
      log.error(std::string("The world could not be closed in order: ") + e.what());
    }
  }
  objects.end();
  mapgen.stop();
}

void Server::Impl::close() {
  // Callbacks run while the players are still connected.
  run_all(server, "on_shutdown", server.on_shutdown);
  for (Player* player : server.get_connected_players()) leave(*player);
  server.world.close();
  if (!server.save()) server.log.error("The world could not be saved at shutdown.");
}

void Server::Impl::load_packages() {
  for (const PackageInfo& package : server.packages.chosen()) {
    // Makes the package current during its init, which storage() requires.
    const AsPackage as(server.content.current_package, package.name);
    try {
      if (package.init) package.init(server);
    } catch (const DefinitionError&) {
      throw;  // says the package itself
    } catch (const std::exception& e) {
      throw std::runtime_error(std::string(package.name) + ": " + e.what());
    }
  }
  // Runs after every init, so a callback can count on what all chosen packages registered. An
  // exception here ends the server's construction.
  for (const auto& entry : server.on_packages_loaded) {
    const AsPackage as(server.content.current_package, entry.package);
    entry.call();
  }
}

void Server::Impl::freeze() {
  server.content.freeze();
  const auto setting = [&](std::string_view key) { return server.world_setting(key).value_or(""); };
  server.mapgen.start(setting("mg_name"), seed(), setting("chunksize"));
}

void Server::Impl::update_blocks() {
  std::vector<Vec3> centers;
  for (const Player* player : server.get_connected_players()) centers.push_back(player->pos());
  server.world.update_blocks(centers);
}

void Server::step(double dtime) {
  // The negated comparison catches NaN, too.
  if (!(dtime > 0) || !std::isfinite(dtime)) throw std::invalid_argument("a step's length must be above 0");
  Impl& own = *impl_;
  own.send_kicked_away();
  // Counted up before any callback, since run_jobs() tells by this number which jobs were added
  // during the current step.
  ++own.step_number;
  time.advance(micros(dtime), settings.get_number("day_seconds"));
  clock->stepped(micros(dtime));
  if (!content.frozen()) own.freeze();

  own.update_blocks();
  own.clients->step(dtime);

  run_all(*this, "on_step", on_step, dtime);
  own.run_jobs();
  objects.step(dtime);
  for (Player* player : get_connected_players()) own.harm(*player, dtime);
  world.run_timers();
  world.run_liquids();
  world.run_block_modifiers();

  objects.sweep();
  own.end_effects();
  own.send_kicked_away();
  // Last, so that the save holds a finished step.
  own.save_when_due();
}

void Server::after(double seconds, Slot<void()> job) {
  // The number settles ties, so jobs due at the same time run in the order they were added. The
  // package is remembered because the job runs long after its caller has returned.
  impl_->jobs.push_back({.due = time.micros() + micros(seconds),
                         .number = impl_->next_job++,
                         .born = impl_->step_number,
                         .package = content.current_package,
                         .work = std::move(job)});
  std::push_heap(impl_->jobs.begin(), impl_->jobs.end(), later);
}

void Server::every(double seconds, Slot<void()> job, std::optional<double> first) {
  after(first.value_or(seconds), Repeated{*this, seconds, std::make_shared<const Slot<void()>>(std::move(job))});
}

void Server::Impl::run_jobs() {
  std::vector<Job> due, too_young;
  while (!jobs.empty() && jobs.front().due <= server.time.micros()) {
    std::pop_heap(jobs.begin(), jobs.end(), later);
    (jobs.back().born < step_number ? due : too_young).push_back(std::move(jobs.back()));
    jobs.pop_back();
  }
  for (Job& job : too_young) {
    jobs.push_back(std::move(job));
    std::push_heap(jobs.begin(), jobs.end(), later);
  }
  // Runs from a list of its own: jobs may call after() and change the heap meanwhile, and what
  // they add isn't run in this step.
  for (const Job& job : due) server.content.run(job.package, "after", job.work);
}

void Server::request_shutdown() { impl_->shutdown_requested = true; }
bool Server::shutdown_requested() const { return impl_->shutdown_requested; }

void Server::print(std::string_view line) {
  if (impl_->print_sink) return impl_->print_sink(line);
  std::fwrite(line.data(), 1, line.size(), stdout);
  std::fputc('\n', stdout);
}

bool Server::is_single_player() const { return impl_->single_player; }
Clients& Server::clients() { return *impl_->clients; }

}  // namespace engine
