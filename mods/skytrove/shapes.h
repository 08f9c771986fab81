/*
 * Declares the functions that draw the trees and rocks of the lands, one for each variant. They
 * take nothing and return a Drawing by value, so each of them fits the draw and grown pointers of
 * the rows in parts.h.
 */
#pragma once
#include "skytrove/drawing.h"

// All that is drawn for the lands.
namespace skytrove {

Drawing paleooak(), high_paleooak(), leaning_paleooak(), fallen_oak(), broken_oak();
Drawing paleoredwood(), paleoredwood_with_fungus(), high_paleoredwood(), high_paleoredwood_with_fungus();
Drawing giant_paleoredwood(), fallen_redwood(), uprooted_redwood();

Drawing red_pine(), leaning_red_pine(), norway_spruce(), young_spruce(), tall_larch(), small_larch();
Drawing granite_tor(), granite_boulders(), limestone_beds();

Drawing clubmoss(), high_clubmoss(), wide_clubmoss(), conifere(), old_conifere();
Drawing paleopalm(), high_paleopalm(), twin_paleopalm();

Drawing joshua(), young_joshua(), forked_joshua(), paleopine();
Drawing sandstone_arch(), mushroom_rocks(), table_rock(), rock_fins();

}  // namespace skytrove
