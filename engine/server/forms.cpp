// Forms: what each player has open, how it looks to them, and what becomes of their answers.
#include "engine/forms/answer.h"
#include "engine/server/clicks.h"
#include "engine/server/clients_impl.h"
#include "engine/server/item_calls.h"

namespace engine {
namespace {

// Keeps one open form per player in `open_forms` and carries answers back to the packages. `show`
// stores a form; `shown` makes the text that the player sees, through metadata, prefix and
// translation, and falls back to the inventory form when nothing is open. Answers go from `submit`
// or `close` to `submit_raw`, which checks them, closes what has to close and only then runs the
// handlers. Both `shown` and `submit_raw` look through `open_form`, which drops a node's form once
// its metadata has gone.
constexpr size_t kLongestSubmission = 64 * 1024;
constexpr std::string_view kDeathForm = "engine:death";

/// `${key}` becomes that metadata, escaped.
std::string fill_metadata(std::string_view form, const Metadata& meta) {
  std::string out;
  while (!form.empty()) {
    // Text up to the next backslash or dollar sign is copied as it is. From `a${b}c` this takes
    // `a`, then `${b}` gives way to the value of `b`, and the next round copies `c`.
    const size_t plain = std::min(form.find_first_of("\\$"), form.size());
    out += form.substr(0, plain);
    form.remove_prefix(plain);
    const size_t end = form.find('}');
    if (form.starts_with("${") && end != form.npos) {
      out += escape_form(meta.get(form.substr(2, end - 2)));
      form.remove_prefix(end + 1);
    } else {
      // A backslash takes the next character along, so an escaped `\$` never starts a
      // substitution. A lone `$` goes out by itself, and at the end of the text the length is 0.
      const size_t length = std::min<size_t>(form.starts_with('\\') ? 2 : 1, form.size());
      out += form.substr(0, length);
      form.remove_prefix(length);
    }
  }
  return out;
}

/// The prefix stands in front, but after the version, which always comes first.
std::string with_prefix(const std::string& prefix, const std::string& form) {
  if (form.empty() || form.find("no_prepend[") != form.npos) return form;
  // In `form_version[6]size[4,4]` the bracket is at index 14, so the head has 15 characters and
  // the prefix lands before `size`. Without a closing bracket the whole form counts as head.
  const size_t head = form.starts_with("form_version[") ? std::min(form.find(']'), form.size() - 1) + 1 : 0;
  return form.substr(0, head) + prefix + form.substr(head);
}

}  // namespace

// ---- What packages ask for

void Server::show_form(Player& player, std::string_view name, const std::string& form) {
  if (form.empty()) return close_form(player, name);
  impl_->clients->impl_->show(player, {.name = std::string(name), .text = form});
}
void Server::close_form(Player& player, std::string_view name) {
  const OpenForm* open = impl_->clients->impl_->open_form(player);
  // An empty name closes whatever is open; any other name closes only its own form, so a late call
  // can't close a newer one.
  if (open && (name.empty() || open->name == name)) impl_->clients->impl_->close_form(player);
  // Closing the death form of a player who is still dead brings it straight back.
  if (player.dead && !impl_->clients->impl_->open_form(player)) impl_->show_death(player);
}
void Server::set_inventory_form(Player& player, const std::string& form) {
  player.inventory_form = form;
  // What was typed belongs to the fields of the former inventory form.
  impl_->clients->impl_->client(player).typed.clear();
}
void Server::set_form_prefix(Player& player, const std::string& form) { player.form_prefix = form; }

// ---- What is open

void Clients::Impl::notice(std::string_view player, bool shown, std::string name) {
  auto& notices = clients[std::string(player)].notices;
  // Notices that nobody fetches stay bounded: at 1000 the oldest 500 go.
  if (notices.size() >= 1000) notices.erase(notices.begin(), notices.begin() + 500);
  notices.push_back({server.game_time(), shown, std::move(name)});
}
void Clients::Impl::show(Player& player, OpenForm form) {
  notice(player.name(), true, form.name);
  // Replaces a form that was open, together with what was typed into it, and without a notice that
  // it closed.
  server.impl_->open_forms.insert_or_assign(player.name(), std::move(form));
}
// The pointer leads into `open_forms` and holds until that entry is erased. Merely looking can
// close a form and add a notice.
OpenForm* Clients::Impl::open_form(const Player& player) {
  const auto at = server.impl_->open_forms.find(player.name());
  if (at == server.impl_->open_forms.end()) return nullptr;
  const NodeMeta* const meta = at->second.node ? server.world.find_meta(*at->second.node) : nullptr;
  if (!at->second.node || (meta && meta->has("form"))) return &at->second;
  notice(player.name(), false, at->second.name);
  server.impl_->open_forms.erase(at);
  return nullptr;
}
void Clients::Impl::close_form(Player& player) {
  const auto at = server.impl_->open_forms.find(player.name());
  if (at == server.impl_->open_forms.end()) return;
  notice(player.name(), false, at->second.name);
  server.impl_->open_forms.erase(at);
}

ShownForm Clients::Impl::shown(Player& player) {
  const OpenForm* const open = open_form(player);
  ShownForm form{.name = open ? open->name : "", .text = open ? open->text : player.inventory_form, .node = {}};
  if (open && open->node) {
    const NodeMeta& meta = *server.world.find_meta(*open->node);
    form.node = open->node;
    form.text = fill_metadata(meta.get("form"), meta);
  }
  // Whoever looks on reads the same many times.
  Reading& read = client(player).read;
  std::string written = with_prefix(player.form_prefix, form.text);
  // The translation is kept until the finished text or the language changes.
  if (read.written != written || read.language != player.language) {
    read = {std::move(written), player.language, {}};
    read.text = translate_form(server.translations, read.language, read.written);
  }
  form.text = read.text;
  return form;
}

ShownForm Clients::form(Player& player) {
  const Impl::Request request(*impl_, player);
  return impl_->shown(player);
}
std::string Clients::form_name(const Player& player) const {
  const OpenForm* const open = impl_->open_form(player);
  return open ? open->name : "";
}
bool Clients::form_open(const Player& player) const { return impl_->open_form(player) != nullptr; }
void Clients::show_node_form(Player& player, Pos pos) { impl_->show(player, {.name = node_address(pos), .node = pos}); }
std::vector<FormNotice> Clients::take_form_notices(std::string_view name) {
  const auto at = impl_->clients.find(name);
  return at == impl_->clients.end() ? std::vector<FormNotice>() : std::exchange(at->second.notices, {});
}

// ---- Answers

Taken Clients::submit(Player& player, const Fields& changed) {
  FormAnswer answer;
  {
    const Impl::Request request(*impl_, player);
    if (const Taken allowed = impl_->may_ask(player); !allowed) return allowed;
    OpenForm* const open = impl_->open_form(player);
    Fields& typed = open ? open->typed : impl_->client(player).typed;
    answer = answer_form(impl_->shown(player).text, changed, typed);
  }
  if (!answer.refusal.empty()) return {false, answer.refusal};
  return submit_raw(player, form_name(player), answer.fields);
}

Taken Clients::close(Player& player) {
  const OpenForm* const open = impl_->open_form(player);
  // The conditional makes a string of its own, so the name outlives the entry that `submit_raw`
  // erases.
  return submit_raw(player, open ? open->name : "", {{"quit", "true"}});
}

Taken Clients::submit_raw(Player& player, std::string_view form_name, const Fields& fields) {
  const Impl::Request request(*impl_, player);
  if (const Taken allowed = impl_->may_ask(player); !allowed) return allowed;
  size_t length = 0;
  for (const auto& [name, value] : fields) {
    if (!valid_utf8(name) || !valid_utf8(value)) return impl_->refuse(player, "the answer is no valid UTF-8");
    length += name.size() + value.size();
  }
  if (length > kLongestSubmission) return impl_->refuse(player, "the answer is longer than 64 KiB");

  const OpenForm* open = impl_->open_form(player);
  // An empty name means the inventory form, which can be answered even while another form is open.
  // Any other name has to match the open form.
  if (open && open->name != form_name) open = nullptr;
  if (!open && !form_name.empty())
    return impl_->refuse(player, "the form \"" + cut_text(form_name, 100) + "\" is not open");
  // Copied, because the form may be erased before the node's handler runs.
  const std::optional<Pos> node = open ? open->node : std::nullopt;
  const bool only_closes = fields.size() == 1 && fields.contains("quit");  // as whoever was pushed away must
  if (node && !only_closes && !is_near(server_.content, player, *node))
    return impl_->refuse(player, "the form's node is out of reach");

  // Closing comes before the handlers, so a form that they show stays open. From here on `open` is
  // only tested for null.
  if (fields.contains("quit")) open ? impl_->close_form(player) : impl_->client(player).typed.clear();
  const bool revives = open && form_name == kDeathForm;
  if (revives) impl_->close_form(player);
  if (node) {
    if (const ItemDef* const def = server_.world.def(*node))
      server_.content.run(def->package, "on_receive_fields",
                          [&] { def->on_receive_fields(*node, "", fields, player); });
  } else {
    const std::string name(form_name);
    const auto& handlers = server_.on_form_submitted;
    // The latest handler is asked first, and the first that answers true ends the round.
    for (size_t i = handlers.size(); i-- > 0;)
      if (run_one(server_, "on_form_submitted", handlers[i], player, name, fields)) break;
  }
  // Comes after the handlers, so that they still meet a dead player.
  if (revives) server_.impl_->revive(player);
  // Whatever else was shown meanwhile: a dead player always finds the way back.
  if (player.dead && !impl_->open_form(player)) server_.impl_->show_death(player);
  impl_->refresh_preview(player);
  return {};
}

}  // namespace engine
