/*
 * Turns a map block into a compressed record and back. Encoding writes version, flags, times and
 * cells through a Writer, then metadata, timers, waiting liquids and entities if there are some,
 * and packs it all with zstd; decoding unpacks and reads the same fields through a Reader. The
 * record carries no field names, so each writing function and its reading partner must keep the
 * same order and change together. Whatever doesn't fit ends in a StorageError. The cells come
 * before the rarer parts, so decode_cells can stop after them.
 */
#include "engine/world/block_codec.h"

#include <zstd.h>

#include <algorithm>
#include <cstring>

#include "engine/world/storage.h"

namespace engine {
namespace {

// read_most refuses any other number, so a change of the layout needs a new one.
constexpr uint8_t kVersion = 1;
constexpr int kLevel = 1;                       // denser ones cost ten times as long for a tenth less
constexpr size_t kFirstRoom = size_t(1) << 20;  // what a damaged length can cost; nearly all blocks fit
enum Flags : uint8_t { kActive = 1, kHasMore = 2 };

/// Numbers in as few bytes as they need, texts with their length.
class Writer {
 public:
  void byte(int v) { out.push_back(char(v)); }
  // Seven bits a byte, lowest first; the high bit says that more follow. 300 becomes 172, 2: 300 &
  // 127 is 44, plus 128, then 300 >> 7.
  void number(uint64_t v) {
    for (; v >= 128; v >>= 7) byte(int(v & 127) | 128);
    byte(int(v));
  }
  // Moves the sign into the lowest bit, so that small negative numbers stay short: 0, -1, 1, -2
  // become 0, 1, 2, 3.
  void signed_number(int64_t v) { number(uint64_t(v) << 1 ^ uint64_t(v >> 63)); }
  void text(std::string_view v) {
    number(v.size());
    out += v;
  }
  // The raw bytes as they lie in memory, so a record depends on the layout of Vec3.
  void vec(Vec3 v) { out.append(reinterpret_cast<const char*>(&v), sizeof v); }
  std::string out;
};

// Reads from the front of a view and never copies: texts that it returns point into the input,
// which must outlive them.
class Reader {
 public:
  explicit Reader(std::string_view in) : in_(in) {}
  uint8_t byte() { return uint8_t(take(1)[0]); }
  uint64_t number() {
    uint64_t v = 0;
    // Ten bytes at most, with shifts from 0 to 63; a tenth that still announces more is damage.
    for (int shift = 0; shift < 64; shift += 7) {
      const uint8_t b = byte();
      v |= uint64_t(b & 127) << shift;
      if (b < 128) return v;
    }
    throw StorageError("a number is too long");
  }
  int64_t signed_number() {
    const uint64_t v = number();
    return int64_t(v >> 1) ^ -int64_t(v & 1);
  }
  /// A count of things that take a byte or more each.
  size_t count() {
    const uint64_t v = number();
    // Checked against the bytes that are left before anybody makes room for so many elements, so a
    // damaged count can't ask for an enormous vector.
    if (v > in_.size()) throw StorageError("it ends too early");
    return size_t(v);
  }
  std::string_view text() { return take(count()); }
  Vec3 vec() {
    Vec3 v;
    std::memcpy(&v, take(sizeof v).data(), sizeof v);
    return v;
  }
  std::string_view take(size_t size) {
    if (size > in_.size()) throw StorageError("it ends too early");
    const std::string_view taken = in_.substr(0, size);
    in_.remove_prefix(size);
    return taken;
  }
  bool at_end() const { return in_.empty(); }

 private:
  std::string_view in_;
};

/// One byte of each cell: a layer of one value takes one byte, others 4096.
template <class Get>
void write_layer(Writer& to, const MapBlock& block, Get get) {
  char layer[4096], others = 0;
  const Cell* const cells = block.cells.begin();
  for (size_t i = 0; i < 4096; ++i) layer[i] = char(get(cells[i]));
  // Collects every bit in which a cell differs from the first one; it stays 0 only if all are
  // equal.
  for (const char c : layer) others |= char(c ^ layer[0]);
  to.byte(others == 0);
  to.out.append(layer, others == 0 ? 1 : 4096);
}
struct Layer {
  // `uniform` must stay declared before `bytes`: members are initialized in that order, and the
  // flag byte decides how many bytes to take.
  explicit Layer(Reader& from) : uniform(from.byte()), bytes(from.take(uniform ? 1 : 4096)) {}
  uint8_t operator[](size_t i) const { return uint8_t(bytes[uniform ? 0 : i]); }
  bool is(uint8_t value) const { return uniform && (*this)[0] == value; }
  const bool uniform;
  const std::string_view bytes;
};

void write_cells(Writer& to, const MapBlock& block) {
  const std::vector<ContentId> ids = block.cells.ids();
  // Relies on `ids` being ascending and not empty, so that the last is the largest. For the ids 0,
  // 5 and 9 the table has 10 entries, and place[9] is 2.
  std::vector<uint16_t> place(size_t(ids.back()) + 1);  // in `ids`, by number
  to.number(ids.size());
  for (size_t i = 0; i < ids.size(); ++i) {
    to.number(ids[i]);
    place[ids[i]] = uint16_t(i);
  }
  // A single kind needs no layer of places. Up to 256 kinds fit into the low byte, and only more
  // need the second layer.
  if (ids.size() > 1) write_layer(to, block, [&](Cell cell) { return place[cell.id] & 255; });
  if (ids.size() > 256) write_layer(to, block, [&](Cell cell) { return place[cell.id] >> 8; });
  write_layer(to, block, [](Cell cell) { return cell.param1; });
  write_layer(to, block, [](Cell cell) { return cell.param2; });
  const bool uniform =
      std::all_of(block.sun.begin(), block.sun.end(), [&](uint16_t row) { return row == block.sun[0]; });
  to.byte(uniform);
  to.out.append(reinterpret_cast<const char*>(block.sun.data()), uniform ? 2 : 32);
}

void read_cells(Reader& from, MapBlock& block, const Content& content) {
  std::vector<ContentId> ids(from.count());
  // A block has 4096 cells, so it can't hold more kinds than that.
  if (ids.empty() || ids.size() > 4096) throw StorageError("it holds no nodes");
  for (ContentId& id : ids) {
    const uint64_t stored = from.number();
    // Compared at full width, before the cast could cut a large number down to a valid one.
    if (stored >= content.id_count()) throw StorageError("it holds a node that the world doesn't know");
    id = content.resolved_id(ContentId(stored));
  }
  std::optional<Layer> low, high;
  if (ids.size() > 1) low.emplace(from);
  if (ids.size() > 256) high.emplace(from);
  const Layer param1(from), param2(from);
  // A block of nothing but open air keeps the cells that a new MapBlock starts with; for others
  // renew() gives an array to fill.
  if (low || ids[0] != kAir || !param1.is(BlockCells::kOpenAir.param1) || !param2.is(0)) {
    Cell* const cells = block.cells.renew();
    for (size_t i = 0; i < 4096; ++i) {
      const size_t place = (low ? (*low)[i] : 0u) | (high ? (*high)[i] << 8 : 0u);
      // A layer's byte reaches 255 even where fewer ids are listed, so each place is checked. With
      // both layers, low 44 and high 1 make 300.
      if (place >= ids.size()) throw StorageError("a node has no name");
      cells[i] = {ids[place], param1[i], param2[i]};
    }
  }
  const bool uniform = from.byte();
  const std::string_view sun = from.take(uniform ? 2 : 32);
  std::memcpy(block.sun.data(), sun.data(), sun.size());
  // Only the first row was copied, and the others repeat it.
  if (uniform) block.sun.fill(block.sun[0]);
  // Resolving may have changed the order or led two stored numbers to one id, while `holds` gets
  // each id once, ascending.
  std::sort(ids.begin(), ids.end());
  ids.erase(std::unique(ids.begin(), ids.end()), ids.end());
  block.holds = std::move(ids);
}

void write_meta(Writer& to, const NodeMeta& meta) {
  to.number(meta.all().size());
  for (const auto& [key, text] : meta.all()) {
    to.text(key);
    to.text(text);
  }
  const std::vector<std::string> lists = meta.inventory().lists();
  to.number(lists.size());
  for (const std::string& name : lists) {
    to.text(name);
    const std::vector<ItemStack>& stacks = meta.inventory().get_list(name);
    // Empty slots are written too, so that a list keeps its size and each stack its slot.
    to.number(stacks.size());
    for (const ItemStack& stack : stacks) to.text(stack.to_string());
  }
}
void read_meta(Reader& from, NodeMeta& meta) {
  for (size_t n = from.count(); n > 0; --n) {
    // Read in a statement of its own, since the order in which a call's arguments are evaluated
    // isn't fixed and the key comes first in the record.
    const std::string_view key = from.text();
    meta.set(key, from.text());
  }
  for (size_t n = from.count(); n > 0; --n) {
    const std::string_view name = from.text();
    std::vector<ItemStack> stacks(from.count());
    for (ItemStack& stack : stacks) stack = ItemStack(from.text());
    // The size is taken before the stacks are moved away.
    meta.inventory().set_size(name, int(stacks.size()));
    meta.inventory().set_list(name, std::move(stacks));
  }
}

/// What most blocks have nothing of.
void write_more(Writer& to, const MapBlock& block) {
  // Must count by the same test as the loop below, or the reader would lose its place.
  to.number(size_t(std::count_if(block.metas.begin(), block.metas.end(), [](auto& m) { return !m.second.empty(); })));
  for (const auto& [index, meta] : block.metas)
    if (!meta.empty()) {
      to.number(uint64_t(index));
      write_meta(to, meta);
    }
  to.number(block.timers.size());
  for (const auto& [index, timer] : block.timers) {
    to.number(uint64_t(index));
    to.signed_number(timer.start);
    to.signed_number(timer.due);
  }
  to.number(block.waiting_liquids.size());
  for (const int index : block.waiting_liquids) to.number(uint64_t(index));
  to.number(block.entities.size());
  for (const StoredEntity& entity : block.entities) {
    to.text(entity.name);
    to.vec(entity.pos);
    to.vec(entity.velocity);
    to.vec(entity.rotation);
    to.signed_number(entity.hp);
    to.text(entity.staticdata);
    to.signed_number(entity.since);
  }
}
void read_more(Reader& from, MapBlock& block, const Content& content) {
  // Masked to 0 to 4095, so that a damaged index still names a cell of the block.
  const auto index = [&] { return int(from.number() & 4095); };
  for (size_t n = from.count(); n > 0; --n) read_meta(from, block.metas.try_emplace(index(), content).first->second);
  for (size_t n = from.count(); n > 0; --n) {
    TimerState& timer = block.timers[index()];
    timer.start = from.signed_number();
    timer.due = from.signed_number();
  }
  for (size_t n = from.count(); n > 0; --n) block.waiting_liquids.push_back(index());
  for (size_t n = from.count(); n > 0; --n) {
    StoredEntity entity;
    entity.name = from.text();
    entity.pos = from.vec();
    entity.velocity = from.vec();
    entity.rotation = from.vec();
    entity.hp = int(from.signed_number());
    entity.staticdata = from.text();
    entity.since = from.signed_number();
    block.entities.push_back(std::move(entity));
  }
  // activate() and put_to_rest() go by this to mark the block as changed, as its entities will
  // have moved.
  block.stored_entities = !block.entities.empty();
}

/// All but that. Answers the flags.
uint8_t read_most(Reader& from, MapBlock& block, const Content& content) {
  if (from.byte() != kVersion) throw StorageError("it was made by another version");
  const uint8_t flags = from.byte();
  block.active = flags & kActive;
  block.active_until = from.signed_number();
  block.known_load_modifiers = uint32_t(from.number());
  read_cells(from, block, content);
  return flags;
}

struct Compressor {
  ZSTD_CCtx* context = ZSTD_createCCtx();
  Compressor() {
    ZSTD_CCtx_setParameter(context, ZSTD_c_compressionLevel, kLevel);
    // The checksum lets unpacking notice altered content that would still decompress.
    ZSTD_CCtx_setParameter(context, ZSTD_c_checksumFlag, 1);
  }
  ~Compressor() { ZSTD_freeCCtx(context); }
};
struct Decompressor {
  ZSTD_DCtx* context = ZSTD_createDCtx();
  ~Decompressor() { ZSTD_freeDCtx(context); }
};

/// As long as the data itself turns out to be, whatever its head says.
std::string unpack(std::string_view data) {
  const unsigned long long size = ZSTD_getFrameContentSize(data.data(), data.size());
  if (size == ZSTD_CONTENTSIZE_UNKNOWN || size == ZSTD_CONTENTSIZE_ERROR) throw StorageError("it is no packed block");
  thread_local Decompressor decompressor;
  // An earlier call on this thread may have thrown in the middle of a frame; the next one has to
  // start afresh.
  ZSTD_DCtx_reset(decompressor.context, ZSTD_reset_session_only);
  // The size in the head is only a claim, so the room grows as data really arrives. For a claimed
  // 3 MiB it is 1, then 2, then 3 MiB.
  std::string plain(std::min<size_t>(size, kFirstRoom), '\0');
  ZSTD_inBuffer in{data.data(), data.size(), 0};
  ZSTD_outBuffer out{plain.data(), plain.size(), 0};
  while (const size_t more = ZSTD_decompressStream(decompressor.context, &out, &in)) {
    if (ZSTD_isError(more)) throw StorageError(ZSTD_getErrorName(more));
    // The input is used up but the frame isn't complete, though there was room left or the claimed
    // size is reached.
    if (in.pos == in.size && (out.pos < out.size || out.size == size)) throw StorageError("it ends too early");
    plain.resize(std::min<size_t>(size, 2 * plain.size()));
    // Growing may have moved the string. out.pos stays, so the output goes on where it stopped.
    out.dst = plain.data();
    out.size = plain.size();
  }
  return plain;
}

}  // namespace

std::string encode_block(const MapBlock& block) {
  Writer to;
  to.out.reserve(size_t(4) << 12);
  const bool more =
      !block.metas.empty() || !block.timers.empty() || !block.waiting_liquids.empty() || !block.entities.empty();
  to.byte(kVersion);
  to.byte((block.active ? kActive : 0) | (more ? kHasMore : 0));
  to.signed_number(block.active_until);
  to.number(block.known_load_modifiers);
  write_cells(to, block);
  if (more) write_more(to, block);

  // One for each thread, as encoding may run on several and a context can't be shared while in
  // use. Keeping it saves setting it up for every block.
  thread_local Compressor compressor;
  char small[16 << 10];
  std::string large;  // when chests hold much
  // The longest that the packed data can get, so the compressor can't run out of room in either
  // buffer.
  const size_t most = ZSTD_compressBound(to.out.size());
  if (most > sizeof small) large.resize(most);
  char* const packed = most > sizeof small ? large.data() : small;
  const size_t size = ZSTD_compress2(compressor.context, packed, most, to.out.data(), to.out.size());
  if (ZSTD_isError(size)) throw StorageError(ZSTD_getErrorName(size));
  return {packed, size};
}

std::unique_ptr<MapBlock> decode_block(std::string_view data, Pos pos, const Content& content) {
  const std::string plain = unpack(data);
  Reader from(plain);
  auto block = std::make_unique<MapBlock>();
  block->pos = pos;
  if (read_most(from, *block, content) & kHasMore) read_more(from, *block, content);
  // Bytes left over mean that the reader and the record disagree about the layout.
  if (!from.at_end()) throw StorageError("something follows its end");
  return block;
}

BlockCells decode_cells(std::string_view data, const Content& content) {
  const std::string plain = unpack(data);
  Reader from(plain);
  MapBlock block;
  // The rest of the record stays unread, so unlike in decode_block there is no check for its end.
  read_most(from, block, content);
  return std::move(block.cells);
}

}  // namespace engine
