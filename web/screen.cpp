/*
 * Puts the game on a web page: it answers requests for the page's files and for pictures of items,
 * and drives either the menu or the sessions of an open world. The main loop calls one of the two
 * `serve` functions; the first call with a server sets up painter, sessions and item pictures for
 * that world, and later ones just pass the time on. `let_go` has to come before that server ends,
 * because the sessions refer to it. Gate and menu stay while worlds change.
 */
#include "web/screen.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netdb.h>
#include <netinet/in.h>

#include <algorithm>
#include <fstream>
#include <optional>
#include <sstream>

#include "web/item_pictures.h"
#include "web/menu.h"
#include "web/sessions.h"

namespace web {
namespace {

/// What browsers call the page's files, by the end of their names.
constexpr std::pair<std::string_view, const char*> kTypes[] = {{".html", "text/html"},
                                                               {".css", "text/css"},
                                                               {".js", "text/javascript"},
                                                               {".json", "application/manifest+json"},
                                                               {".png", "image/png"}};

/// The page's own files, by name.
std::pair<std::string, std::string> page_file(const std::string& folder, std::string_view path) {
  // What follows a question mark isn't part of the file's name; without one, `npos` keeps the
  // whole path.
  path = path.substr(0, path.find('?'));
  const std::string name(path == "/" ? "/index.html" : path);
  // Capitals, digits and other signs give an empty answer, and so does "..", which would lead out
  // of the page's folder. A new file of the page needs a name that passes here and an ending from
  // `kTypes`.
  if (name.find_first_not_of("/abcdefghijklmnopqrstuvwxyz._") != name.npos || name.find("..") != name.npos) return {};
  const auto type = std::ranges::find_if(kTypes, [&](const auto& type) { return name.ends_with(type.first); });
  std::ifstream in(folder + "/web/page" + name, std::ios::binary);
  if (!in || type == std::end(kTypes)) return {};
  std::stringstream content;
  content << in.rdbuf();
  return {type->second, content.str()};
}

/// By which others on this network know this computer: by IPv6 where it has nothing else.
std::string own_address() {
  std::string found = "localhost";
  ifaddrs* all = nullptr;
  if (getifaddrs(&all) != 0) return found;
  // The second round, for IPv6, finds something only if the first has left "localhost" in place.
  for (const int kind : {AF_INET, AF_INET6})
    for (const ifaddrs* one = all; one && found == "localhost"; one = one->ifa_next) {
      // An interface may have no address at all, so the pointer is tested before its family is
      // read.
      if (!one->ifa_addr || one->ifa_addr->sa_family != kind || one->ifa_flags & IFF_LOOPBACK) continue;
      char text[NI_MAXHOST];
      const socklen_t size = kind == AF_INET ? sizeof(sockaddr_in) : sizeof(sockaddr_in6);
      if (getnameinfo(one->ifa_addr, size, text, sizeof text, nullptr, 0, NI_NUMERICHOST) != 0) continue;
      const std::string address(text);
      if (address.find('%') != address.npos) continue;  // no browser takes these
      // An IPv6 address has colons of its own; the brackets keep them apart from the one before
      // the port.
      found = kind == AF_INET ? address : '[' + address + ']';
    }
  freeifaddrs(all);
  return found;
}

}  // namespace

// The order of the members matters: they are destroyed from the last to the first, so the sessions
// go while the gate and the painter they refer to still exist.
struct Screen::Impl {
  explicit Impl(const Options& options)
      : options(options),
        gate(options.is_public, static_cast<unsigned short>(options.port),
             [this](std::string_view path) -> std::pair<std::string, std::string> {
               if (std::string picture = items.file(path); !picture.empty()) return {"image/png", std::move(picture)};
               // `this->` means the copy that is kept; the bare name would be the constructor's
               // parameter, which is gone by the time a page asks.
               return page_file(this->options.source_folder, path);
             }) {}
  /// Pictures in the world's come before those of the game.
  std::vector<std::string> media_folders() const {
    std::vector<std::string> folders{options.source_folder + "/media"};
    const std::string world = options.world_folder ? options.world_folder() : "";
    if (!world.empty()) folders.insert(folders.begin(), world + "/media");
    return folders;
  }
  Options options;
  Painter painter;
  ItemPictures items;
  Gate gate;
  MenuPage menu{gate};
  std::optional<Sessions> sessions;
};

Screen::Screen(const Options& options) : impl_(std::make_unique<Impl>(options)) {}
Screen::~Screen() = default;
std::string Screen::address() const {
  return "http://" + (impl_->options.is_public ? own_address() : "localhost") + ':' +
         std::to_string(impl_->options.port);
}
void Screen::let_go() { impl_->items.close(), impl_->sessions.reset(); }
bool Screen::waits() const { return impl_->sessions && impl_->sessions->waits(); }
void Screen::serve(const Menu& menu) { impl_->menu.serve(menu); }
void Screen::serve(engine::Server* server, double dtime) {
  if (!server) return;
  // After `let_go` this is empty again, so the next world gets a painter and sessions of its own.
  // The painter comes first because both others are given it.
  if (!impl_->sessions) {
    impl_->painter = Painter(impl_->media_folders(), &server->content);
    impl_->sessions.emplace(*server, impl_->gate, impl_->painter, impl_->options.is_public);
    impl_->items.open(server->content, impl_->painter);
  }
  impl_->sessions->serve(dtime);
}

}  // namespace web
