// Forms: what each player has open, how it looks to them, and what becomes of their answers.
#include <algorithm>

#include "engine/server/clients_impl.h"
#include "engine/server/item_calls.h"

namespace engine {
namespace {

constexpr size_t kLongestSubmission = 64 * 1024;
constexpr std::string_view kDeathForm = "engine:death";

/// `${key}` becomes that metadata, escaped.
std::string fill_metadata(std::string_view form, const Metadata& meta) {
  std::string out;
  while (!form.empty()) {
    const size_t plain = std::min(form.find_first_of("\\$"), form.size());
    out += form.substr(0, plain);
    form.remove_prefix(plain);
    const size_t end = form.find('}');
    if (form.starts_with("${") && end != form.npos) {
      out += escape_form(meta.get(form.substr(2, end - 2)));
      form.remove_prefix(end + 1);
    } else {
      const size_t length = std::min<size_t>(form.starts_with('\\') ? 2 : 1, form.size());
      out += form.substr(0, length);
      form.remove_prefix(length);
    }
  }
  return out;
}

/// Each text between a form's own signs is translated for itself and escaped again.
std::string translate_form(const Translations& translations, std::string_view language, std::string_view form) {
  const auto is_mark = [](char c) { return uint8_t(c) < 32 && c != '\n' && c != '\t'; };
  if (std::none_of(form.begin(), form.end(), is_mark)) return std::string(form);
  std::string out;
  while (!form.empty()) {
    std::string text;
    size_t end = 0;
    for (; end < form.size() && std::string_view("[];,").find(form[end]) == std::string_view::npos; ++end) {
      if (form[end] == '\\' && end + 1 < form.size()) ++end;
      text += form[end];
    }
    const std::string translated = translations.translate(language, text);
    out += translated == text ? std::string(form.substr(0, end)) : escape_form(translated);
    if (end < form.size()) out += form[end++];
    form.remove_prefix(end);
  }
  return out;
}

/// The prefix stands in front, but after the version, which always comes first.
std::string with_prefix(const std::string& prefix, const std::string& form) {
  if (form.empty() || form.find("no_prepend[") != form.npos) return form;
  const size_t head = form.starts_with("form_version[") ? std::min(form.find(']'), form.size() - 1) + 1 : 0;
  return form.substr(0, head) + prefix + form.substr(head);
}

bool goes_along(const FormField& field) {
  using Kind = FormField::Kind;
  return field.kind == Kind::text || field.kind == Kind::dropdown || field.kind == Kind::scrollbar;
}

}  // namespace

// ---- What packages ask for

void Server::show_form(Player& player, std::string_view name, const std::string& form) {
  if (form.empty()) return close_form(player, name);
  impl_->clients->impl_->show(player, {.name = std::string(name), .text = form});
}
void Server::close_form(Player& player, std::string_view name) {
  const OpenForm* open = impl_->clients->impl_->open_form(player);
  if (open && (name.empty() || open->name == name)) impl_->clients->impl_->close_form(player);
  if (player.dead && !impl_->clients->impl_->open_form(player)) impl_->show_death(player);
}
void Server::set_inventory_form(Player& player, const std::string& form) {
  player.inventory_form = form;
  impl_->clients->impl_->client(player).typed.clear();
}
void Server::set_form_prefix(Player& player, const std::string& form) { player.form_prefix = form; }

// ---- What is open

void Clients::Impl::notice(std::string_view player, bool shown, std::string name) {
  auto& notices = clients[std::string(player)].notices;
  if (notices.size() >= 1000) notices.erase(notices.begin(), notices.begin() + 500);
  notices.push_back({server.game_time(), shown, std::move(name)});
}
void Clients::Impl::show(Player& player, OpenForm form) {
  notice(player.name(), true, form.name);
  server.impl_->open_forms.insert_or_assign(player.name(), std::move(form));
}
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
  form.text = translate_form(server.translations, player.language, with_prefix(player.form_prefix, form.text));
  return form;
}

ShownForm Clients::form(Player& player) { return impl_->shown(player); }
bool Clients::form_open(const Player& player) const { return impl_->open_form(player) != nullptr; }
void Clients::show_node_form(Player& player, Pos pos) { impl_->show(player, {.name = node_address(pos), .node = pos}); }
std::vector<FormNotice> Clients::take_form_notices(std::string_view name) {
  const auto at = impl_->clients.find(name);
  return at == impl_->clients.end() ? std::vector<FormNotice>() : std::exchange(at->second.notices, {});
}

// ---- Answers

Taken Clients::submit(Player& player, const Fields& changed) {
  const ShownForm form = impl_->shown(player);
  OpenForm* const open = impl_->open_form(player);
  Fields& typed = open ? open->typed : impl_->client(player).typed;
  const std::vector<FormField> known = form_fields(parse_form(form.text));

  Fields fields;
  bool closes = changed.contains("quit");
  for (const FormField& field : known) {
    const auto own = changed.find(field.name);
    const auto left = typed.find(field.name);
    const std::string mark = field.kind == FormField::Kind::scrollbar ? "VAL:" : "";
    if (own == changed.end() && goes_along(field))
      fields[field.name] = mark + (left == typed.end() ? field.value : left->second);
    if (own != changed.end() && field.kind == FormField::Kind::exit_button) closes = true;
  }
  if (changed.contains("key_enter")) {
    const auto name = changed.find("key_enter_field");
    const auto entered = std::find_if(known.begin(), known.end(), [&](const FormField& field) {
      return name != changed.end() && field.name == name->second;
    });
    closes = closes || entered == known.end() || entered->close_on_enter;
  }
  for (const auto& [name, value] : changed) {
    const auto field = std::find_if(known.begin(), known.end(), [&](const FormField& f) { return f.name == name; });
    if (field == known.end() && name != "quit" && name != "key_enter" && name != "key_enter_field") {
      std::vector<std::string> names;
      for (const FormField& f : known)
        if (std::find(names.begin(), names.end(), f.name) == names.end()) names.push_back(f.name);
      return {false, "the form has no field \"" + name + "\"" +
                         (names.empty() ? "" : "; it has " + engine::join(names, ", "))};
    }
    fields[name] = value;
    if (field != known.end() && goes_along(*field))
      typed[name] = field->kind == FormField::Kind::scrollbar && value.starts_with("CHG:") ? value.substr(4) : value;
  }
  // A form of text fields alone has no button: Enter is how it is answered.
  const bool only_text = !known.empty() && std::all_of(known.begin(), known.end(), [](const FormField& field) {
    return field.kind == FormField::Kind::text;
  });
  if (only_text && !closes && !changed.contains("key_enter")) {
    const auto typed_in =
        std::find_if(known.begin(), known.end(), [&](const FormField& field) { return changed.contains(field.name); });
    const FormField& entered = typed_in == known.end() ? known.front() : *typed_in;
    fields["key_enter"] = "true";
    fields["key_enter_field"] = entered.name;
    closes = entered.close_on_enter;
  }
  if (closes) fields["quit"] = "true";
  return submit_raw(player, form.name, fields);
}

Taken Clients::close(Player& player) {
  const OpenForm* const open = impl_->open_form(player);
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
  if (open && open->name != form_name) open = nullptr;
  if (!open && !form_name.empty())
    return impl_->refuse(player, "the form \"" + cut_text(form_name, 100) + "\" is not open");
  const std::optional<Pos> node = open ? open->node : std::nullopt;
  if (node && !impl_->in_reach(player, *node)) return impl_->refuse(player, "the form's node is out of reach");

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
    for (size_t i = handlers.size(); i-- > 0;)
      if (run_one(server_, "on_form_submitted", handlers[i], player, name, fields)) break;
  }
  if (revives) server_.impl_->revive(player);
  // Whatever else was shown meanwhile: a dead player always finds the way back.
  if (player.dead && !impl_->open_form(player)) server_.impl_->show_death(player);
  impl_->refresh_preview(player);
  return {};
}

}  // namespace engine
