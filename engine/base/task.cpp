#include "engine/base/task.h"

#include <cxxabi.h>
#include <sys/mman.h>

#include <array>
#include <boost/context/detail/fcontext.hpp>
#include <cstring>
#include <mutex>
#include <new>
#include <stdexcept>
#include <utility>
#include <vector>

#if defined(__SANITIZE_ADDRESS__)
#include <sanitizer/asan_interface.h>
#include <sanitizer/common_interface_defs.h>
#endif

namespace engine {
namespace {

namespace context = boost::context::detail;

constexpr size_t kPage = 4096;
constexpr size_t kStack = 512 * 1024;  // address space; only touched pages cost memory
constexpr size_t kMostSpare = 4096;

/// Thrown through a dropped task to unwind it. No std::exception, so that no ordinary `catch` stops it.
struct Dropped {};

/// Stacks that ended tasks leave to new ones. Each has a page below it that nobody may touch.
class Stacks {
 public:
  std::byte* take() {
    {
      const std::lock_guard lock(mutex_);
      if (!spare_.empty()) {
        std::byte* stack = spare_.back();
        spare_.pop_back();
        return stack;
      }
    }
    void* memory = mmap(nullptr, kPage + kStack, PROT_READ | PROT_WRITE,
                        MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_STACK, -1, 0);
    if (memory == MAP_FAILED) throw std::bad_alloc();
    mprotect(memory, kPage, PROT_NONE);
    return static_cast<std::byte*>(memory) + kPage;
  }
  void give_back(std::byte* stack) {
#if defined(__SANITIZE_ADDRESS__)
    ASAN_UNPOISON_MEMORY_REGION(stack, kStack);  // the last frames never returned
#endif
    const std::lock_guard lock(mutex_);
    if (spare_.size() < kMostSpare) {
      spare_.push_back(stack);
    } else {
      munmap(stack - kPage, kPage + kStack);
    }
  }

 private:
  std::mutex mutex_;
  std::vector<std::byte*> spare_;
};

Stacks& stacks() {
  static auto& stacks = *new Stacks;  // never destroyed: static objects may still hold tasks
  return stacks;
}

/// What the C++ runtime keeps of caught and flying exceptions; each stack has its own.
using Exceptions = std::array<std::byte, 16>;

void swap_exceptions(Exceptions& other) {
  void* current = abi::__cxa_get_globals();
  Exceptions saved;
  std::memcpy(&saved, current, sizeof saved);
  std::memcpy(current, &other, sizeof other);
  other = saved;
}

}  // namespace

struct Task::Impl {
  explicit Impl(std::function<void()> work) : work(std::move(work)) {}

  /// Goes to the task's stack and returns when it waits or ends.
  void run() {
    active = true;
    Impl* const outer = std::exchange(running, this);
    swap_exceptions(exceptions);
#if defined(__SANITIZE_ADDRESS__)
    void* fake = nullptr;
    __sanitizer_start_switch_fiber(&fake, stack, kStack);
#endif
    inside = context::jump_fcontext(inside, this).fctx;
#if defined(__SANITIZE_ADDRESS__)
    __sanitizer_finish_switch_fiber(fake, nullptr, nullptr);
#endif
    swap_exceptions(exceptions);
    running = outer;
    active = false;
    if (ended) stacks().give_back(std::exchange(stack, nullptr));
  }

  /// Goes back to who called `run`, and returns when it is called again.
  void leave() {
#if defined(__SANITIZE_ADDRESS__)
    __sanitizer_start_switch_fiber(ended ? nullptr : &fake_stack, outer_stack, outer_size);
#endif
    arrive(context::jump_fcontext(outside, nullptr));
  }

  void arrive(context::transfer_t from) {
    outside = from.fctx;
#if defined(__SANITIZE_ADDRESS__)
    __sanitizer_finish_switch_fiber(fake_stack, &outer_stack, &outer_size);
#endif
  }

  static void enter(context::transfer_t from) {
    Impl& task = *static_cast<Impl*>(from.data);
    task.arrive(from);
    task.work_through();
    task.ended = true;
    task.leave();
  }

  void work_through() {
    state = State::running;
    try {
      work();
      state = State::finished;
      reason.clear();
    } catch (const Dropped&) {
      state = State::finished;
    } catch (const std::exception& e) {
      state = State::failed;
      reason = e.what();
    } catch (...) {
      state = State::failed;
      reason = "unknown error";
    }
    work = nullptr;
  }

  static thread_local Impl* running;

  std::function<void()> work;
  State state = State::running;
  std::string reason;
  double dtime = 0;
  bool active = false;    // on its stack, or waiting for a task that it resumed
  bool dropped = false;   // its next wait throws
  bool orphaned = false;  // dropped while active: `resume` deletes it
  bool ended = false;
  std::byte* stack = nullptr;
  context::fcontext_t inside = nullptr, outside = nullptr;
  Exceptions exceptions{};
#if defined(__SANITIZE_ADDRESS__)
  void* fake_stack = nullptr;
  const void* outer_stack = nullptr;
  size_t outer_size = 0;
#endif
};

thread_local Task::Impl* Task::Impl::running = nullptr;

Task::Task(std::function<void()> work) : impl_(std::make_unique<Impl>(std::move(work))) {}

Task::Task() noexcept = default;
Task::Task(Task&&) noexcept = default;

Task& Task::operator=(Task&& other) noexcept {
  Task former(std::move(other));
  impl_.swap(former.impl_);
  return *this;
}

Task::~Task() {
  if (!impl_) return;
  if (impl_->active) {
    impl_->dropped = impl_->orphaned = true;
    impl_.release();
  } else if (impl_->stack) {
    impl_->dropped = true;
    impl_->run();
  }
}

Task::State Task::resume(double dtime) {
  Impl* const task = impl_.get();  // the work may drop or replace this very object
  if (!task || task->ended) return state();
  if (task->active) throw std::logic_error("a task can't resume itself");
  if (!task->stack) {
    task->stack = stacks().take();
    task->inside = context::make_fcontext(task->stack + kStack, kStack, Impl::enter);
  }
  task->dtime = dtime;
  task->run();
  if (!task->orphaned) return task->state;
  delete task;  // it has ended, since a dropped task can't wait
  return State::finished;
}

Task::State Task::state() const { return impl_ ? impl_->state : State::finished; }

const std::string& Task::reason() const {
  static const std::string none;
  return impl_ ? impl_->reason : none;
}

double next_step(std::string reason) {
  Task::Impl* const task = Task::Impl::running;
  if (!task) throw std::logic_error("next_step outside a task");
  if (!task->dropped) {
    task->state = reason.empty() ? Task::State::running : Task::State::paused;
    task->reason = std::move(reason);
    task->leave();
  }
  if (task->dropped) throw Dropped{};
  return task->dtime;
}

}  // namespace engine
