#pragma once

class Node_K;
struct DrawContext_K;

/// A soft dark spot right below who is in the air, on land or on water: where he comes down.
void DrawLandingSpot(Node_K& hero, const DrawContext_K& context);
