// What hangs in the air becomes rectangles, all that are alike in a block as few as may be.
#include "web/land/hanging.h"

namespace web {
namespace {

constexpr int kSide = kSquareSide;
constexpr size_t kBlocks = kSide / kBlock;

// Added to a colour's number so that one int16_t holds both. Colour numbers must stay below 256,
// since packing keeps eight bits of them.
constexpr int kShaded = 256;  // beside the number of a colour

/// The faces of a block that look one way: in planes, these in rows. What they look like; 0: there is none.
using Row = std::array<int16_t, kBlock>;
using Planes = std::array<std::array<Row, kBlock>, kBlock>;

/// Calls `each(plane, row, place, rows, places, what)` for rectangles that cover all of them.
template <class Each>
void join(Planes& planes, Each&& each) {
  // Greedy: a rectangle grows along its row first, then takes in further rows that match over its
  // whole width. With 3 3 0 above 3 3 3 it covers two by two, and the last 3 becomes a rectangle
  // of its own.
  for (int plane = 0; plane < kBlock; ++plane)
    for (int row = 0; row < kBlock; ++row)
      for (int place = 0; place < kBlock; ++place) {
        auto& rows = planes[size_t(plane)];
        const auto begin = [&](int row) { return rows[size_t(row)].begin() + place; };
        const int16_t what = *begin(row);
        if (!what) continue;
        int high = 1, wide = 1;
        while (place + wide < kBlock && begin(row)[wide] == what) ++wide;
        while (row + high < kBlock && std::count(begin(row + high), begin(row + high) + wide, what) == wide) ++high;
        // Emptied at once, so that the search meets no face twice; the planes are used up by this.
        for (int i = 0; i < high; ++i) std::fill_n(begin(row + i), wide, int16_t(0));
        each(plane, row, place, high, wide, what);
      }
}

}  // namespace

/// Each cell is what two of four are.
Hanging::Grid Hanging::Grid::halved() const {
  Grid half{.side = side / 2};
  // From four nodes a cell on, heights become coarser along with the cells; at two nodes they keep
  // the default step.
  if (half.step() > 2) half.high = half.step();
  for (int z = 0; z < half.side; ++z)
    for (int x = 0; x < half.side; ++x) {
      const Cell *const a = &cells[size_t(2 * x + 2 * z * side)], *const b = a + side;
      const auto two = [&](Heights Cell::*of) {
        const Heights &p = a[0].*of, &q = a[1].*of, &r = b[0].*of, &s = b[1].*of;
        // Two of one pair, or one of each pair: if only p and s have a height, the last term finds
        // it.
        return ((p & q) | (r & s) | ((p | q) & (r | s))).in_steps(half.high);
      };
      half.cells.push_back({two(&Cell::things), two(&Cell::solid), a[0].open | a[1].open | b[0].open | b[1].open,
                            a[0].shade & a[1].shade & b[0].shade & b[1].shade});
    }
  return half;
}

// Ways 0 to 5 look to +x, +z, up, -x, -z and down, so way % 3 tells the axis. add_faces relies on
// this order.
std::array<std::vector<Heights>, 6> Hanging::Grid::faces() const {
  std::array<std::vector<Heights>, 6> all;
  for (int at = 0; at < side * side; ++at) {
    const Cell& cell = cells[size_t(at)];
    const int x = at % side, z = at / side;
    const auto towards = [&](bool is_inside, int step) {
      // Beyond the square's edge no neighbour is known, so the sides there are kept.
      if (!is_inside) return cell.things;
      const Cell& beside = cells[size_t(at + step)];
      return cell.things & (beside.open - beside.solid);
    };
    const Heights air = cell.open - cell.solid;
    size_t way = 0;
    for (const Heights& faces : {towards(x + 1 < side, 1), towards(z + 1 < side, side), cell.things & air.down(),
                                 towards(x > 0, -1), towards(z > 0, -side), cell.things & air.up()})
      all[way++].push_back(faces);
  }
  return all;
}

std::vector<int32_t> Hanging::faces(size_t most, bool tops, FarColours& colours) {
  Grid grid{.side = kSide};
  for (const Column& column : columns_) {
    const int ground = column.hangs ? column.ground : column.top;
    grid.cells.push_back({column.hangs ? column.all & Heights::above(column.below) : Heights(),
                          column.all | Heights::below(ground + 1), column.open, Heights::below(column.top)});
  }
  // Halves the grid until the faces are few enough. With one cell to a block the limit is lifted,
  // which ends the loop.
  for (;; grid = grid.halved()) {
    // A copy, so that a round that fails leaves no colours behind which no face uses.
    FarColours tried = colours;
    std::vector<int32_t> all;
    if (!add_faces(grid, size_t(grid.side) > kBlocks ? most : size_t(-1), tops, tried, all)) continue;
    colours = std::move(tried);
    return all;
  }
}

/// The uppermost that is to be seen there.
ContentId Hanging::node_in(const Grid& grid, int x, int y, int z) const {
  // Searches the step that holds y from its top down, through all columns of the cell, then climbs
  // past nodes that are not to be seen.
  const int step = grid.step(), lowest = y / grid.high * grid.high;
  for (int high = lowest + grid.high - 1; high >= lowest; --high)
    for (int i = 0; i < step * step; ++i)
      if (const int at = x * step + i % step + kSide * (z * step + i / step); columns_[size_t(at)].all.has(high)) {
        while (high < kSquareHigh - 1 && !nodes_.looks(nodes_.id(at % kSide, high, at / kSide)).seen) ++high;
        return nodes_.id(at % kSide, high, at / kSide);
      }
  return kAir;
}

/// False: they are too many.
bool Hanging::add_faces(const Grid& grid, size_t most, bool tops, FarColours& colours, std::vector<int32_t>& to) const {
  const int step = grid.step();
  const size_t wide = size_t(kBlock / step);
  const std::array<std::vector<Heights>, 6> faces = grid.faces();
  size_t count = 0;
  for (size_t block = 0; block < kBlocks * kBlocks * (kSquareHigh / kBlock); ++block) {
    const size_t block_x = block % kBlocks, block_z = block / kBlocks % kBlocks, block_y = block / kBlocks / kBlocks;
    // Where the block's head goes, if it gets any faces.
    const size_t head = to.size();
    for (int way = 0; way < 6; ++way) {
      if (way == 2 && !tops) continue;
      const bool by_x = way % 3 == 0, by_y = way % 3 == 2;
      constexpr int kEast[] = {1, 0, 0, -1, 0, 0}, kNorth[] = {0, 1, 0, 0, -1, 0};
      const auto is_shaded = [&](size_t x, size_t y, size_t z) {  // by what is over the air before it
        const int to_x = std::clamp(int(x) + kEast[way], 0, grid.side - 1);
        // At the square's edge the clamp makes a cell its own neighbour.
        const int to_z = std::clamp(int(z) + kNorth[way], 0, grid.side - 1);
        return !by_y && grid.cells[size_t(to_x + to_z * grid.side)].shade.has(int(block_y * kBlock + y));
      };
      Planes planes;
      bool any = false;
      for (size_t z = 0; z < wide; ++z)
        for (size_t x = 0; x < wide; ++x) {
          const size_t in_x = block_x * wide + x, in_z = block_z * wide + z;
          const unsigned all = faces[size_t(way)][in_x + in_z * size_t(grid.side)].in_block(int(block_y));
          // Takes the lowest bit off each time: 0b1010 gives y 1, then 3.
          for (unsigned left = all; left; left &= left - 1) {
            if (!std::exchange(any, true)) planes = {};
            const size_t y = size_t(std::countr_zero(left));
            const ContentId id = node_in(grid, int(in_x), int(block_y * kBlock + y), int(in_z));
            // Rows run along y for sides and along z for tops and undersides; places run along z
            // for faces that look along x, else along x.
            int16_t& face = by_x ? planes[x][y][z] : by_y ? planes[y][z][x] : planes[z][y][x];
            // The 1 keeps colour 0 apart from no face at all.
            face = int16_t(1 + colours.number({id, id, id}) + (is_shaded(in_x, y, in_z) ? kShaded : 0));
          }
        }
      if (!any) continue;
      join(planes, [&](int plane, int row, int place, int rows, int places, int what) {
        if (to.size() == head) to.push_back(0);
        ++count;
        // Heights are already in nodes, even in a coarse grid; x and z count cells and need the
        // step.
        const int deep = plane * (by_y ? 1 : step), up = row * (by_y ? step : 1), right = place * step;
        const int x = by_x ? deep : right, y = by_y ? deep : up, z = by_x ? right : by_y ? up : deep;
        // Lengths go in less one, so that 1 to 16 fit four bits: two places at step 4 are stored
        // as 7. The shift by 24 pushes the shade's bit out, hence its own bit 23.
        to.push_back(x | y << 4 | z << 8 | (places * step - 1) << 12 | (rows * (by_y ? step : 1) - 1) << 16 |
                     way << 20 | ((what - 1) & kShaded ? 1 << 23 : 0) | int32_t(uint32_t(what - 1) << 24));
      });
      // What has been added to the list and the colours by then is of no use; faces() drops both.
      if (count > most) return false;
    }
    // The head counts the words after it, by which a reader finds the next block.
    if (to.size() > head) to[head] = int32_t(block_x | block_z << 4 | block_y << 8 | (to.size() - head - 1) << 16);
  }
  return true;
}

}  // namespace web
