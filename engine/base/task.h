#pragma once
#include <functional>
#include <memory>
#include <string>

namespace engine {

/// Work that spans steps: an ordinary function on a stack of its own. Its owner keeps it as its last member and
/// resumes it once a step. Dropping it half-way unwinds its stack. Inside, let `catch (...)` throw on.
class Task {
 public:
  enum class State { running, paused, finished, failed };

  Task() noexcept;
  explicit Task(std::function<void()> work);
  Task(Task&&) noexcept;
  /// Without work: creatures begin as copies of their kind's example.
  Task(const Task&) noexcept : Task() {}
  Task& operator=(Task&&) noexcept;
  ~Task();

  /// Runs until the work waits or ends. `running` when it waits without a reason, `paused` when it gave one.
  State resume(double dtime);
  State state() const;
  /// Why it is paused, or the error it failed with.
  const std::string& reason() const;
  explicit operator bool() const { return impl_ != nullptr; }

 private:
  struct Impl;
  friend double next_step(std::string reason);
  std::unique_ptr<Impl> impl_;
};

/// Inside a task, at any depth: waits for the next step and answers its length. Outside one it throws.
double next_step(std::string reason = {});

}  // namespace engine
