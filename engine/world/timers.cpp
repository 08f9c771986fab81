/*
 * Keeps node timers in two places: the block holds each timer's start and due time, and a queue in
 * the world orders the due times of active blocks. Stopping or restarting a timer leaves its old
 * queue entry behind, so run_timers checks every due entry against the block before it calls the
 * node.
 */
#include <algorithm>
#include <cmath>

#include "engine/world/impl.h"

namespace engine {
namespace {

const TimerState* find_timer(const World& world, Pos pos) {
  const MapBlock* const block = world.find_block(block_of(pos));
  if (!block) return nullptr;
  const auto at = block->timers.find(cell_index(pos));
  return at == block->timers.end() ? nullptr : &at->second;
}

}  // namespace

void NodeTimer::start(double seconds) { set(seconds, 0); }

void NodeTimer::set(double seconds, double elapsed) {
  MapBlock* const block = world_->find_block(block_of(pos_));
  if (!block || std::isnan(seconds) || std::isnan(elapsed)) return;
  // Time already elapsed moves the start back: at 10 s, a timer of 5 s with 2 s elapsed starts at
  // 8 s and is due at 13 s.
  const int64_t start = world_->time.micros() - micros(elapsed), due = start + micros(seconds);
  block->timers[cell_index(pos_)] = {start, due};
  block->changed.set();
  if (block->active) world_->impl_->timers.push(pos_, due);
}

void NodeTimer::stop() {
  MapBlock* const block = world_->find_block(block_of(pos_));
  if (block && block->timers.erase(cell_index(pos_))) block->changed.set();
}

bool NodeTimer::is_running() const { return find_timer(*world_, pos_) != nullptr; }

double NodeTimer::timeout() const {
  const TimerState* const timer = find_timer(*world_, pos_);
  return timer ? double(timer->due - timer->start) / 1e6 : 0;
}

double NodeTimer::elapsed() const {
  const TimerState* const timer = find_timer(*world_, pos_);
  return timer ? double(world_->time.micros() - timer->start) / 1e6 : 0;
}

void World::run_timers() {
  TimerQueue& timers = impl_->timers;
  const int64_t now = time.micros();
  const uint64_t last = timers.order;  // what is started from here on waits for the next step
  std::vector<TimerQueue::Entry> later;
  while (!timers.entries.empty() && timers.entries.top().due <= now) {
    const TimerQueue::Entry entry = timers.entries.top();
    timers.entries.pop();
    // Without this, a callback that keeps starting a timer of zero length would hold the loop
    // forever.
    if (entry.order > last) {
      later.push_back(entry);
      continue;
    }
    MapBlock* const block = find_block(block_of(entry.pos));
    if (!block || !block->active) continue;
    const int index = cell_index(entry.pos);
    const auto running = block->timers.find(index);
    // A stopped timer is missing here and a restarted one has another due time; either way the
    // entry is stale.
    if (running == block->timers.end() || running->second.due != entry.due) continue;
    const TimerState state = running->second;
    // Erased before the callback, so that a timer which the callback starts on this node survives.
    block->timers.erase(running);
    block->changed.set();

    const ItemDef& def = content.node(block->cells[size_t(index)].id);
    const double elapsed = double(now - state.start) / 1e6;
    // A true result restarts the timer with its old length, counted from now: 5 s due at 10 s but
    // run at 12 s is next due at 17 s.
    if (content.run(def.package, "on_timer", [&] { return def.on_timer(entry.pos, elapsed); }))
      timer(entry.pos).start(double(state.due - state.start) / 1e6);
  }
  for (const TimerQueue::Entry& entry : later) timers.entries.push(entry);
}

}  // namespace engine
