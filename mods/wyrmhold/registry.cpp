// Every fire and ice dragon, wherever it is. What living ones say of themselves is asked when somebody wants to know,
// and whenever the world is saved.
#include <algorithm>

#include "wyrmhold/wyrmhold.h"

namespace wyrmhold {

using namespace engine;

namespace {

// own.save() serves here as the list of keys: its values are ignored and each key names an entry
// in storage. Text that doesn't give a table is handed to keep_unreadable, while empty text just
// means that nothing was stored yet.
void load(Server& server, Wyrmhold& own) {
  Table kept;
  for (const auto& [key, nothing] : own.save()) {
    const std::string& name = std::get<std::string>(key);
    const std::string text = server.storage().get(name);
    auto data = deserialize(text);
    if (data && data->table())
      kept.set(key, std::move(*data));
    else if (!text.empty())
      server.keep_unreadable("wyrmhold_" + name, text);
  }
  own.load(std::move(kept));
  // call_dragon rebuilds a dragon from its staticdata, so a record without any is of no use and is
  // dropped with a warning.
  std::erase_if(own.dragons, [&](const auto& entry) {
    if (entry.second.staticdata.empty())
      server.log.warning("[wyrmhold] what is kept of dragon " + entry.first + " can't be read");
    return entry.second.staticdata.empty();
  });
}

// Living dragons first bring their records up to date; record is called for that effect and its
// answer is not needed. Then each key gets its own entry, the way load reads them.
void store(Server& server, Wyrmhold& own) {
  for (const ObjectRef& object : own.living)
    if (const auto* const dragon = object.entity<Dragon>()) own.record(dragon->dragon_id);
  for (const auto& [key, value] : own.save()) server.storage().set(std::get<std::string>(key), serialize(value));
}

// ---- Nodes and things of older worlds, and dragons that come by themselves

/// Left by older versions: it goes as soon as it wakes.
struct Eyes final : Entity {
  void on_activate(const std::string&, double) override { object.remove(); }
};

// The old names stay registered so that what worlds still hold of them can be met and replaced:
// eyes remove themselves, spawn nodes are exchanged by the block modifier.
void replace_old_things(Server& server) {
  for (const Element element : {Element::fire, Element::ice})
    server.content.register_entity("wyrmhold:" + std::string(word(element)) + "_eyes", Eyes());
  ItemDef marker;
  marker.drawtype = DrawType::airlike;
  server.content.register_node("wyrmhold:spawn_node", std::move(marker));
  server.content.register_block_modifier({
      .label = "Fix Spawn Nodes",
      .nodenames = "wyrmhold:spawn_node",
      .interval = 10,
      .action =
          [&server](Pos pos, const Node&) {
            // Read before the node is exchanged, then written to the new one under another key:
            // "name" becomes "mob".
            const std::string mob = server.world.meta(pos).get("name");
            server.world.set_node(pos, "velmora:spawn_node");
            server.world.meta(pos).set("mob", mob);
          },
  });
}

/// Others may bring the flames and the ice of this world.
void find_substitutes(const Server& server, Wyrmhold& own) {
  // Changes the name in place. A registered name is kept; otherwise the first fitting node wins,
  // and if none fits the name stays as it was.
  const auto find = [&](std::string& name, auto fits) {
    if (server.content.find(name)) return;
    for (const ItemDef& def : server.content.items())
      if (def.is_node() && fits(def)) {
        name = def.name;
        return;
      }
  };
  const auto names = [](const ItemDef& def, const char* part) { return def.name.find(part) != std::string::npos; };
  find(own.flame, [&](const ItemDef& def) {
    return def.drawtype == DrawType::firelike && (names(def, "flame") || names(def, "fire"));
  });
  // The colon ties the match to the start of the part after the package's name, so "x:ice_block"
  // fits and "x:dice" doesn't.
  find(own.ice, [&](const ItemDef& def) { return names(def, ":ice") && def.groups["slippery"] > 0; });
}

void let_them_come(Server& server) {
  if (!server.settings.get_bool("simple_spawning", false)) return;
  velmora::MobSpawn spawn;
  // Settings below 1, zero and negative ones included, count as 1.
  spawn.chance = std::max(1.0, server.settings.get_number("simple_spawn_rate", 80000));
  spawn.max_group = 1;
  spawn.nodes = "air";
  // The lambda below holds on to both rules by reference, so they must stay in place until the
  // packages are loaded.
  velmora::SpawnRule& ice = velmora::register_mob_spawn(server, "wyrmhold:ice_dragon", spawn);
  velmora::SpawnRule& fire = velmora::register_mob_spawn(server, "wyrmhold:fire_dragon", spawn);
  // Biomes may come from packages registered later, hence the wait. A heat point of 39 is cold and
  // 40 is warm; a biome without one counts as 0 and so as cold.
  server.on_packages_loaded([&server, &ice, &fire] {
    std::vector<std::string> cold, warm;
    for (const BiomeDef& biome : server.content.biomes())
      (biome.heat_point.value_or(0) < 40 ? cold : warm).push_back(biome.name);
    ice.biomes = join(cold, " ");
    fire.biomes = join(warm, " ");
  });
}

}  // namespace

Wyrmhold& wyrmhold(Server& server) { return server.packages.get<Wyrmhold>(); }

// Searches the living by id. Other creatures and objects that are gone are passed over; the
// pointer is good only as long as the dragon's object is.
Dragon* Wyrmhold::awake(std::string_view id) {
  for (const ObjectRef& object : living)
    if (auto* const dragon = object.entity<Dragon>(); dragon && object && dragon->dragon_id == id) return dragon;
  return nullptr;
}

// Asking refreshes: if the dragon is awake, place, owner, name, kind and staticdata are taken from
// it first. For a sleeping one the answer is what was last noted, for an unknown id it is null.
Record* Wyrmhold::record(std::string_view id) {
  const auto found = dragons.find(id);
  if (found == dragons.end()) return nullptr;
  Record& record = found->second;
  if (const Dragon* const dragon = awake(id)) {
    record.last_pos = dragon->object.pos();
    record.owner = dragon->owner;
    record.name = dragon->nametag;
    record.kind = dragon->object.entity_name();
    record.staticdata = dragon->get_staticdata();
  }
  return &record;
}

// Six digits, as text. Ids of forgotten dragons are refused too, so none is given twice. After a
// clash six more digits are added to those already drawn, which makes twelve.
std::string Wyrmhold::generate_id() {
  std::string id;
  do
    for (int i = 0; i < 6; ++i) id += char('0' + server->random(0, 9));
  while (dragons.contains(id) || gone.contains(id));
  return id;
}

// The id is read again after the erase, so it must not be a view of the key inside dragons. It is
// noted as gone even if no record existed.
void Wyrmhold::forget(std::string_view id) {
  if (const auto found = dragons.find(id); found != dragons.end()) dragons.erase(found);
  gone.emplace(id);
}

ObjectRef spawn_dragon(Server& server, Vec3 pos, Element element, double age) {
  const ObjectRef added = server.objects.add_entity(pos, "wyrmhold:" + std::string(word(element)) + "_dragon");
  auto* const dragon = added.entity<Dragon>();
  if (!dragon) return {};
  dragon->age = age;
  // An age of 50 gives a scale of 0.5, and 100 gives full size.
  dragon->growth_scale = age * 0.01;
  dragon->gender = server.random.chance(3) ? "male" : "female";
  dragon->set_scale(dragon->growth_scale);
  return added;
}

// Makes the dragon anew at pos from its record and removes the one that is awake, if any. The
// answer is empty when the id is unknown, its data can't be read or the entity isn't added.
ObjectRef call_dragon(Server& server, Vec3 pos, std::string_view id) {
  Wyrmhold& own = wyrmhold(server);
  Record* const record = own.record(id);
  auto data = record ? deserialize(record->staticdata) : std::nullopt;
  if (!data || !data->table() || !(*data)["perm_data"].table()) return {};
  const Record former = *record;
  Table memory = *(*data)["perm_data"].table();
  // The same number goes into the entity's memory and into the record: after copy 2 both say 3.
  memory.set("copy", double(former.copy + 1));
  data->table()->set("perm_data", std::move(memory));
  // Looked up before the new one is added, because afterwards two dragons could answer to this id.
  Dragon* const old = own.awake(id);
  record->copy = former.copy + 1;
  record->stored_in_item = false;
  const ObjectRef added = server.objects.add_entity(pos, former.kind, serialize(*data));
  // The old dragon goes only once the new one exists. If adding fails, the record is put back as
  // it was and the old one stays.
  if (!added)
    own.dragons[std::string(id)] = former;
  else if (old)
    old->object.remove();
  return added;
}

void register_registry(Server& server) {
  Wyrmhold& own = server.packages.add<Wyrmhold>();
  own.server = &server;
  load(server, own);
  server.on_save([&server, &own] { store(server, own); });
  // Clearing all objects takes the dragons with it, so their ids are forgotten; those stored in
  // items are kept.
  server.hooks.clear_objects.wrap([&own](const auto& former) {
    former();
    // Collected first, since forget erases from the map this loop walks through.
    std::vector<std::string> wiped;
    for (const auto& [id, record] : own.dragons)
      if (!record.stored_in_item) wiped.push_back(id);
    for (const std::string& id : wiped) own.forget(id);
  });
  server.on_packages_loaded([&server, &own] { find_substitutes(server, own); });
  replace_old_things(server);
  let_them_come(server);
}

}  // namespace wyrmhold
