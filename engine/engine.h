#pragma once
// Everything that packages use.
#include "engine/base/box_index.h"
#include "engine/base/names.h"
#include "engine/base/noise.h"
#include "engine/base/saved.h"
#include "engine/base/slot.h"
#include "engine/base/task.h"
#include "engine/base/text.h"
#include "engine/base/value.h"
#include "engine/server/server.h"
