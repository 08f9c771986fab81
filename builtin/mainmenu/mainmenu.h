#pragma once
#include "engine/menu/ui.h"

namespace mainmenu {

/// Opens the menu on its main screen.
void open(engine::menu::Ui& ui);

/// Installs or updates a package from the repository, once the player agrees to what it brings along. A package that
/// can't be installed throws.
void install_or_update_package(engine::menu::Ui& ui, engine::menu::Package package);

}  // namespace mainmenu
