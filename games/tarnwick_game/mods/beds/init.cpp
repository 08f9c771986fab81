/*
 * Describes two beds as plain data and puts the package together. A Beds object is added to the
 * server's packages, and its function slots are then filled one group at a time. Beds can be
 * registered only once the slot for that is filled, so the order of these steps matters. The slots
 * keep references to that one object, which is how placing, sleeping and respawning share their
 * state.
 */
#include "beds/parts.h"

namespace beds {
namespace {

using namespace engine;

// Boxes are relative to the node's centre, with the foot half first and the head half second. The
// selection box runs from z = -0.5 to 1.5, two nodes long, because the lower half stands for the
// whole bed when pointed at.
const BedDef kFancyBed{
    .description = "Fancy Bed",
    .inventory_image = "beds_bed_fancy.png",
    .wield_image = "beds_bed_fancy.png",
    .tiles = {{"beds_bed_top1.png", "beds_bed_under.png", "beds_bed_side1.png", "beds_bed_side1.png^[transformFX",
               "beds_bed_foot.png", "beds_bed_foot.png"},
              {"beds_bed_top2.png", "beds_bed_under.png", "beds_bed_side2.png", "beds_bed_side2.png^[transformFX",
               "beds_bed_head.png", "beds_bed_head.png"}},
    .nodebox = {{{-0.5, -0.5, -0.5, -0.375, -0.065, -0.4375},
                 {0.375, -0.5, -0.5, 0.5, -0.065, -0.4375},
                 {-0.5, -0.375, -0.5, 0.5, -0.125, -0.4375},
                 {-0.5, -0.375, -0.5, -0.4375, -0.125, 0.5},
                 {0.4375, -0.375, -0.5, 0.5, -0.125, 0.5},
                 {-0.4375, -0.3125, -0.4375, 0.4375, -0.0625, 0.5}},
                {{-0.5, -0.5, 0.4375, -0.375, 0.1875, 0.5},
                 {0.375, -0.5, 0.4375, 0.5, 0.1875, 0.5},
                 {-0.5, 0, 0.4375, 0.5, 0.125, 0.5},
                 {-0.5, -0.375, 0.4375, 0.5, -0.125, 0.5},
                 {-0.5, -0.375, -0.5, -0.4375, -0.125, 0.5},
                 {0.4375, -0.375, -0.5, 0.5, -0.125, 0.5},
                 {-0.4375, -0.3125, -0.5, 0.4375, -0.0625, 0.4375}}},
    .selectionbox = {-0.5, -0.5, -0.5, 0.5, 0.06, 1.5},
    .recipe = "- - group:stick / wool:white wool:white wool:white / group:wood group:wood group:wood"};

// Each half is one slab whose top is at 0.0625. A sleeper is laid 0.07 above the node's centre, so
// a higher bed would swallow him.
const BedDef kSimpleBed{
    .description = "Simple Bed",
    .inventory_image = "beds_bed.png",
    .wield_image = "beds_bed.png",
    .tiles = {{"beds_bed_top_bottom.png^[transformR90", "beds_bed_under.png", "beds_bed_side_bottom_r.png",
               "beds_bed_side_bottom_r.png^[transformFX", "blank.png", "beds_bed_side_bottom.png"},
              {"beds_bed_top_top.png^[transformR90", "beds_bed_under.png", "beds_bed_side_top_r.png",
               "beds_bed_side_top_r.png^[transformFX", "beds_bed_side_top.png", "blank.png"}},
    .nodebox = {{{-0.5, -0.5, -0.5, 0.5, 0.0625, 0.5}}, {{-0.5, -0.5, -0.5, 0.5, 0.0625, 0.5}}},
    .selectionbox = {-0.5, -0.5, -0.5, 0.5, 0.0625, 1.5},
    .recipe = "wool:white wool:white wool:white / group:wood group:wood group:wood"};

}  // namespace

// Calls beds.register_bed, so add_registrar must have run before.
void register_beds(Beds& beds, Server& server) {
  const std::tuple<const char*, const BedDef*, double> all[] = {{"beds:fancy_bed", &kFancyBed, 13},
                                                                {"beds:bed", &kSimpleBed, 12}};
  for (const auto& [name, def, burntime] : all) {
    // The definitions are shared constants, so the translated description goes into a copy.
    BedDef bed = *def;
    bed.description = beds.get_translator(bed.description);
    beds.register_bed(name, bed);
    // The item a player carries is the lower half, hence the fuel recipe names "beds:bed_bottom"
    // and not "beds:bed".
    server.hooks.register_craft(fuel(std::string(name) + "_bottom", burntime));
  }
  server.content.register_alias("beds:bed_bottom_red", "beds:bed_bottom");
  server.content.register_alias("beds:bed_top_red", "beds:bed_top");
}

void init(Server& server) {
  auto& beds = server.packages.add<Beds>();
  add_sleeping(server, beds);
  add_registrar(server, beds);
  register_beds(beds, server);
  add_spawns(server, beds);
}

}  // namespace beds
