/*
 * A harness that plays console lines on a full game and answers, as text, which general rules each
 * line broke. play() runs the line, then looks for exceptions, errors in the log, items that came
 * from nowhere, steps that took too long and, after a restart, anything that changed. Snapshots
 * are taken before the line and compared after it, so what a test plays needs no expected result
 * of its own. The database lives in the Zoo and not in the server, which is what lets a world come
 * back after a restart.
 */
#pragma once
// For tests: a world of the whole game that is looked over after each line at its console.
#include <fmt/format.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <ctime>
#include <sstream>

#include "app/console.h"
#include "app/packages.h"
#include "app/words.h"
#include "engine/server/dropped_item.h"
#include "engine/world/database.h"

namespace console {

// Time that this thread spent computing, not time on the clock, so other work on a busy machine
// doesn't make a step look slow.
inline double cpu_seconds() {
  timespec now{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

using Totals = std::map<std::string, int64_t, std::less<>>;

class Zoo {
 public:
  Zoo(const std::string& generator, bool single)
      : console_(
            [this, generator, single] {
              // The function is handed to the console and not called here, so that it can build
              // options more than once; each set shares the same memory_.
              return ServerOptions{.memory = memory_,
                                   .seed = 5,
                                   .generator = generator,
                                   .single_player = single,
                                   .packages = all_packages(),
                                   .settings = {{"enable_fire", "true"},
                                                {"enable_tnt", "true"},
                                                {"active_block_range", "2"},
                                                {"loaded_block_range", "3"},
                                                {"remove_far_mobs", "false"}},  // nobody goes at a restart
                                   .clock = scripted_clock(),
                                   .source_folder = source_folder()};
            },
            answers_) {
    // Measures from one step's end to the next, so work between steps counts towards the step that
    // follows.
    console_.stepped = [this](double) {
      const double now = cpu_seconds();
      slowest_ = std::max(slowest_, now - since_);
      since_ = now;
    };
  }

  /// Plays a line. Answers what is wrong afterwards, or nothing.
  std::string play(const std::string& line) {
    const std::string word = line.substr(0, line.find(' '));
    // These commands may move items about but not make any, so the totals are worth comparing.
    const bool keeps_items = word == "move" || word == "drop" || word == "close" || word == "look" || word == "hold";
    const Totals before = keeps_items ? totals() : Totals();
    const auto here = [&] { return std::pair(server().world.blocks().size(), server().world.active_blocks()); };
    // Remembers how many blocks are loaded and which count as active, to tell later whether the
    // line brought in land whose items weren't in `before`.
    const auto known = here();
    // The snapshot below takes the world as it is now. Saving first keeps changes that were merely
    // not yet written from showing up as losses.
    if (line == "restart crash") server().save();
    const Kept kept = word == "restart" ? look_around() : Kept();

    slowest_ = 0;
    // Starts the measure afresh, or the time spent since the last line, snapshots included, would
    // be charged to the first step.
    since_ = cpu_seconds();
    std::string wrong;
    said_.clear();
    try {
      if (word == "raw" || word == "poke")
        lie(Words(console_, line.substr(word.size())), word);
      else
        said_ = console_.answer_of(line);
    } catch (const Failure& e) {
      // A Failure is the console's ordinary way to refuse a line, so it becomes the answer. Other
      // exceptions count as faults.
      said_ = std::string("no: ") + e.what();
    } catch (const std::exception& e) {
      wrong += std::string("it threw: ") + e.what() + '\n';
    }
    // After a line that ends the server, such as `quit`, this starts it again so that the next
    // line has a world to play in.
    if (console_.server().shutdown_requested()) console_.restart(false);
    console_.gather();
    for (const LogLine& logged : console_.take_log())
      if (logged.level == Level::error) wrong += "in the log: " + logged.text + '\n';
    // The old snapshot is passed in so that the same blocks are loaded and the same players join
    // before the two are compared.
    if (word == "restart") wrong += difference(kept, look_around(kept));
    // Totals leave out `craftpreview` and don't look into detached inventories, so what is taken
    // from there would seem to come from nowhere.
    const bool makes_items = line.find("craftpreview") != line.npos || line.find("detached:") != line.npos;
    // Where land is loaded or wakes, what lies there is counted for the first time.
    if (keeps_items && !makes_items && here() == known) {
      const Totals after = totals();
      for (const auto& [item, count] : after) {
        const auto had = before.find(item);
        // Just gains are faults: 3 stones before and 5 after give "5 ... where 3 were", while
        // fewer than before pass without a word.
        if (had == before.end() || had->second < count)
          wrong += fmt::format("{} {} where {} were\n", count, item, had == before.end() ? 0 : had->second);
      }
    }
    if (slowest_ > slow) wrong += fmt::format("a step took {:.0f} ms\n", slowest_ * 1000);
    return wrong;
  }

  Console& console() { return console_; }
  Server& server() { return console_.server(); }
  // The default is beyond what a step can take, so nothing is reported until a test sets a limit.
  double slow = 1e9;  // seconds of a step from which on it is a fault
  const std::string& said() const { return said_; }

 private:
  /// What a client might send that the console itself never would: `raw FORM KEY=VALUE...`, `poke UNDER ABOVE left`.
  void lie(Words words, const std::string& how) {
    // Goes straight to the server's client calls, past the console's own commands. `poke` may name
    // two cells that aren't neighbours, and `raw` any form and fields.
    Player& player = console_.player();
    if (how == "poke") {
      const Pos under = words.cell(), above = words.cell();
      const bool left = words.word("a button") == "left";
      const Pointed at = Pointed::node(under, above);
      left ? server().clients().left_click(player, at) : server().clients().right_click(player, at);
      return;
    }
    const std::string form = words.word("a form");
    Fields fields;
    while (words.more()) {
      const std::string word = words.word("");
      // A word without `=` puts the mark at its end: `quit=true` gives the field quit the value
      // true, plain `quit` gives it an empty one. Later `=` signs belong to the value.
      const size_t mark = std::min(word.find('='), word.size());
      fields[word.substr(0, mark)] = word.substr(std::min(mark + 1, word.size()));
    }
    server().clients().submit_raw(player, form, fields);
  }

  /// All items that anybody carries, that lie in nodes or on the ground.
  Totals totals() {
    Totals sum;
    const auto add = [&](const ItemStack& stack) {
      if (!stack.empty()) sum[stack.name()] += stack.count();
    };
    const auto add_all = [&](const Inventory& inventory) {
      // The preview shows what could be crafted; counting it would make items appear whenever a
      // grid is filled.
      for (const std::string& list : inventory.lists())
        if (list != "craftpreview") std::ranges::for_each(inventory.get_list(list), add);
    };
    for (Player* const player : server().get_connected_players()) add_all(*player->inventory());
    for (const auto& block : server().world.blocks())
      for (const auto& [cell, meta] : block->metas) add_all(meta.inventory());
    for (const ObjectRef& object : server().objects.entities(DROPPED_ITEM))
      add(object.entity<DroppedItem>()->itemstring);
    return sum;
  }

  /// All that a restart must keep of the loaded blocks and of those who are here.
  struct Kept {
    std::map<std::string, std::string> players, metas;
    std::vector<std::string> entities;
    std::unordered_map<Pos, BlockCells, PosHash> blocks;
  };
  Kept look_around(const Kept& again = {}) {
    Kept now;
    // Loads each block of the earlier snapshot again, since difference() looks them up with at(),
    // which throws when one is absent. With the default argument there is none to load.
    for (const auto& [pos, cells] : again.blocks) server().world.generate_area(block_min(pos), block_min(pos));
    server().objects.rest_strays();
    for (const auto& block : server().world.blocks()) {
      const Pos pos = block->pos;
      // A copy, because the block itself is gone when the server restarts.
      now.blocks.emplace(pos, block->cells);
      for (const auto& [cell, meta] : block->metas)
        if (!meta.empty()) now.metas[pos_text(cell_pos(pos, cell))] = serialize(meta.to_table());
      std::vector<StoredEntity> entities = block->entities;
      // In an active block the entities are live objects, so they are asked for as they are now
      // instead of taken from the stored list.
      if (block->active) entities = server().world.calls.entities_of(*block);
      for (const StoredEntity& entity : entities)
        now.entities.push_back(fmt::format("{} {} {}", entity.name, pos_text(entity.pos, 2), entity.staticdata));
    }
    // The order in which blocks and entities are met may change over a restart, and
    // set_symmetric_difference() needs both lists sorted alike.
    std::ranges::sort(now.entities);
    // Last: where players come, the land wakes.
    for (const auto& [name, known] : again.players)
      if (!server().get_player_by_name(name)) console_.answer_of("join " + name);
    // Positions are rounded to two decimals, so tiny differences from storing them don't count as
    // changes.
    for (Player* const player : server().get_connected_players())
      now.players[player->name()] =
          fmt::format("{} {} {}", pos_text(player->pos(), 2), player->hp(), serialize(player->inventory()->to_table()));
    return now;
  }
  std::string difference(const Kept& before, const Kept& after) {
    std::string text;
    const auto compare = [&](const auto& was, const auto& is, std::string_view when) {
      for (const auto& [key, value] : was)
        if (const auto at = is.find(key); at == is.end() || at->second != value)
          text += fmt::format("{} the restart: {} {}\n", when, key, value);
    };
    // Compared both ways, to find what was lost as well as what was added. A changed value shows
    // up twice: health going from 20 to 18 gives a "before" line with 20 and an "after" line with
    // 18.
    compare(before.players, after.players, "before");
    compare(after.players, before.players, "after");
    compare(before.metas, after.metas, "before");
    compare(after.metas, before.metas, "after");
    std::vector<std::string> other;
    // Entities have no key, so whole texts are matched. Duplicates count: two alike before and one
    // after leave one to report.
    std::ranges::set_symmetric_difference(before.entities, after.entities, std::back_inserter(other));
    for (const std::string& entity : other) text += "only before or after the restart: " + entity + '\n';

    const auto name = [&](Cell cell) {
      // `default:chest_open` loses its last 5 letters and so equals `default:chest`; other names
      // stay as they are.
      const std::string_view own = server().content.name(cell.id);
      // Chests close when their players leave.
      return own.starts_with("default:chest") && own.ends_with("_open") ? own.substr(0, own.size() - 5) : own;
    };
    for (const auto& [pos, cells] : before.blocks) {
      for (size_t i = 0; i < cells.size(); ++i) {
        const Cell was = cells[i], is = after.blocks.at(pos)[i];
        // Different ids with the same name pass, whatever their params, which covers a chest that
        // closed. With the same id, a changed param1 or param2 is still reported.
        if (was == is || (was.id != is.id && name(was) == name(is))) continue;
        text += fmt::format("{} was {} {} {}, now {} {} {}\n", pos_text(cell_pos(pos, int(i))), name(was), was.param1,
                            was.param2, name(is), is.param1, is.param2);
      }
    }
    // A badly restored world could differ in thousands of cells; the first 3000 characters are
    // enough to read.
    return text.substr(0, 3000);
  }

  std::shared_ptr<Database> memory_ = memory_database();
  std::ostringstream answers_;
  std::string said_;
  double slowest_ = 0, since_ = 0;
  // Declared last, so memory_ and answers_ exist before the console is built with them, and are
  // destroyed after it.
  Console console_;
};

}  // namespace console
