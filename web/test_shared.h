#pragma once
#include "web/bodies/models.h"
#include "web/land/horizon.h"
#include "web/paint/painter.h"
#include "web/subject.h"

namespace web {

/// What those who look at a world share, without a line to them.
struct TestShared {
  explicit TestShared(Server& server, std::vector<std::string> media_folders = {})
      : painter(std::move(media_folders)),
        land(server.world, pictures),
        horizon(server.world, land, painter),
        models(server.content, pictures),
        shared{server, pictures, land, horizon, models} {}

  Painter painter;
  Pictures pictures{painter};
  Land land;
  Horizon horizon;
  Models models;
  Shared shared;
};

}  // namespace web
