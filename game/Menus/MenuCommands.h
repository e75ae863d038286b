#pragma once

/// The words of a menu description. They are accepted and change nothing: the dialogs are built by the code.
void RegisterMenuCommands();
