/*
 * Registers the bookshelf and two wall signs, nodes that keep their contents in node metadata and
 * show them through a form and an infotext. The shelf rewrites both after each put, take or move,
 * because its form has a picture for each vacant slot. A sign sets its form once, when it is
 * built, and write_sign later changes just the text and infotext. The callbacks hold references to
 * the server and to Default, so both must outlive the registered nodes.
 */
#include "default/parts.h"

namespace default_ {
namespace {

// Two rows of eight. The 8 by 2 list in bookshelf_form and the row arithmetic in update_bookshelf
// depend on this number.
constexpr int kBooks = 16;
// In bytes, as submitted.
constexpr size_t kSignText = 512;

Form bookshelf_form(const Default& default_) {
  Form form;
  // The player's main list is drawn in two parts, its first 8 slots as a row of their own and the
  // other 24 from index 8 on. The listrings let a shift-click move items between shelf and player.
  form.size(8, 7)
      .list("context", "books", 0, 0.3, 8, 2)
      .list("current_player", "main", 0, 2.85, 8, 1)
      .list("current_player", "main", 0, 4.08, 8, 3, 8)
      .listring("context", "books")
      .listring("current_player", "main")
      .add(default_.get_hotbar_bg(0, 2.85));
  return form;
}

void update_bookshelf(Server& server, Default& default_, Pos pos) {
  auto& meta = server.world.meta(pos);
  Form form = bookshelf_form(default_);
  // These add up stack sizes: three blank books in one slot count as 3.
  int written = 0, empty = 0;
  for (int slot = 1; slot <= kBooks; ++slot) {
    const ItemStack& stack = meta.inventory().get_stack("books", slot);
    // Slot 8 gives column 7 in the upper row, slot 9 column 0 in the lower one, which matches the
    // list's place at 0, 0.3.
    if (stack.empty())
      form.image((slot - 1) % 8, slot <= 8 ? 0.3 : 1.3, 1, 1, "default_bookshelf_slot.png");
    else
      (stack.meta().has("text") ? written : empty) += stack.count();
  }
  const auto& t = default_.get_translator;
  meta.set("form", form.text());
  meta.set("infotext",
           written + empty == 0 ? t("Empty Bookshelf") : t("Bookshelf (@1 written, @2 empty books)", written, empty));
}

void register_bookshelf(Server& server, Default& default_) {
  const auto update = [&server, &default_](Pos pos) { update_bookshelf(server, default_, pos); };
  ItemDef def{.description = default_.get_translator("Bookshelf"),
              .groups = "choppy=3 oddly_breakable_by_hand=2 flammable=3"};
  def.tiles = {"default_wood.png", "default_wood.png",      "default_wood.png",
               "default_wood.png", "default_bookshelf.png", "default_bookshelf.png"};
  def.paramtype2 = engine::ParamType2::facedir;
  def.is_ground_content = false;
  def.sounds = default_.node_sound_wood_defaults({});
  def.on_construct = [&server, update](Pos pos) {
    // The list must have its size before update() goes through slots 1 to 16.
    server.world.meta(pos).inventory().set_size("books", kBooks);
    update(pos);
  };
  def.can_dig = [&server](Pos pos, Actor*) { return server.world.meta(pos).inventory().is_empty("books"); };
  // The return value is how many items may go in, so 0 refuses anything outside the group "book".
  def.allow_put = [&server](Pos, const std::string&, int, const ItemStack& stack, Actor*) {
    return server.content.group(stack.name(), "book") != 0 ? stack.count() : 0;
  };
  def.on_move = [update](Pos pos, const std::string&, int, const std::string&, int, int, Actor*) { update(pos); };
  def.on_put = def.on_take = [update](Pos pos, const std::string&, int, const ItemStack&, Actor*) { update(pos); };
  // Comes after the callbacks above are set, and they keep working: one put both writes a log line
  // and refreshes the infotext.
  default_.set_inventory_action_loggers(def, "bookshelf");
  // The drops are gathered before the node goes, because its inventory goes with it.
  def.extensions.get<BlastNode>().on_blast = [&server, &default_](Pos pos, double) {
    std::vector<std::string> drops;
    default_.get_inventory_drops(pos, "books", drops);
    drops.push_back("default:bookshelf");
    server.world.remove_node(pos);
    return drops;
  };
  server.content.register_node("default:bookshelf", std::move(def));
}

// Escapes text for one log entry: a"b becomes "a\"b". A newline stays a newline but gets a
// backslash before it, which marks that the entry goes on.
std::string quoted(std::string_view text) {
  std::string out = "\"";
  for (const char c : text) {
    if (c == '"' || c == '\\' || c == '\n') out += '\\';
    out += c;
  }
  return out + '"';
}

void write_sign(Server& server, Default& default_, Pos pos, const engine::Fields& fields, Player& sender) {
  // An answer without "quit" comes while the form is still open, and is not stored.
  if (!fields.contains("quit")) return;
  if (server.hooks.refuses(pos, sender.name())) return;
  const auto submitted = fields.find("text");
  if (submitted == fields.end()) return;
  const auto& t = default_.get_translator;
  // Checked before the controls are removed, so characters that would vanish still count.
  if (submitted->second.size() > kSignText) return server.chat_to(sender.name(), t("Text too long"));
  const std::string text = engine::remove_controls(submitted->second, "\t\n");
  default_.log_player_action(&sender, {"wrote", quoted(text), "to the sign at", pos});
  auto& meta = server.world.meta(pos);
  meta.set("text", text);
  // An empty text gets an empty infotext rather than a pair of quotes.
  meta.set("infotext", text.empty() ? "" : t("\"@1\"", text));
}

void register_sign(Server& server, Default& default_, const std::string& material, std::string_view description,
                   std::string_view groups, NodeSounds sounds) {
  const std::string image = "default_sign_" + material + ".png";
  ItemDef def{.description = default_.get_translator(description),
              .inventory_image = image,
              .wield_image = image,
              .groups = groups};
  def.drawtype = engine::DrawType::nodebox;
  def.tiles = {"default_sign_wall_" + material + ".png"};
  def.use_texture_alpha = "opaque";
  def.paramtype = engine::ParamType::light;
  def.paramtype2 = engine::ParamType2::wallmounted;
  def.sunlight_propagates = true;
  def.is_ground_content = false;
  def.walkable = false;
  // The plate is 14 by 10 by 1 sixteenths, given for the ceiling, the floor and a wall in that
  // order.
  def.node_box = engine::wallmounted_box(sixteenths(-7, 7, -5, 7, 8, 5), sixteenths(-7, -8, -5, 7, -7, 5),
                                         sixteenths(-8, -5, -7, -7, 5, 7));
  def.sounds = std::move(sounds);
  def.on_construct = [&server](Pos pos) {
    // The field refers to the metadata key "text" instead of holding a copy, so the form shows the
    // current text without being set again.
    server.world.meta(pos).set("form", Form().field("text", "", engine::meta_text("text")).text());
  };
  def.on_receive_fields = [&server, &default_](Pos pos, const std::string&, const engine::Fields& fields,
                                               Player& sender) { write_sign(server, default_, pos, fields, sender); };
  server.content.register_node("default:sign_wall_" + material, std::move(def));
}

}  // namespace

void register_bookshelf_and_signs(Server& server, Default& default_) {
  register_bookshelf(server, default_);
  register_sign(server, default_, "wood", "Wooden Sign",
                "choppy=2 attached_node=1 flammable=2 oddly_breakable_by_hand=3",
                default_.node_sound_wood_defaults({}));
  register_sign(server, default_, "steel", "Steel Sign", "cracky=2 attached_node=1",
                default_.node_sound_metal_defaults({}));
}

}  // namespace default_
