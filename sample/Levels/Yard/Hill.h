#pragma once

class Level;

/// The path behind the yard's gate: up a hill, between trees, to a bench. It is loaded while the yard is played.
void AddHill(Level& yard);
