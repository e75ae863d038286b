#pragma once

// Where things are, seen from above with x to the left:
//
//          z 35   ~~~~~~~~~~~~~~~~~~ beck ~~ jetty
//                             hut       gate
//          z 29           catapult   spout  pool
//                                  \ slide /
//          z -1.5     ------------- gate -------------
//                         tors               nettles, cairn
//          z -10                    start    gully, cairn

#include "Levels/Sheepwash/Valley.h"
#include "Pieces/Stash.h"

namespace sheepwash {

inline constexpr float Tops = 6, Bottom = BeckLine::BankHeight;  ///< heights of the two flats

inline constexpr float WallZ = -1.5f, GateHalf = 0.45f;
inline constexpr float SlideFrom = 0.5f, SlideTo = 24.5f, SlideWidth = 1.3f;  ///< z

inline constexpr float TorsX = 3.6f, TorHeight = 0.85f, LedgeHeight = 0.62f;
inline constexpr Vec3f WayBackUp{ TorsX - 0.95f, Tops, -5.55f };                         ///< for who has been on the second tor
inline constexpr Vec3f Lookout{ 1.3f, Tops, -7.2f }, LookoutSize{ 0.55f, 0.62f, 0.5f };  ///< beside the first path, with a plum on top
inline constexpr Vec2f MeadowRock{ 3.2f, 12.5f };  ///< x and z; the same for who walks up beside the slide
inline constexpr Vec3f LookoutSpring = Lookout + Vec3f{ -0.35f, 0, -0.6f };
inline constexpr Vec3f Stack{ -5, Tops, -7.8f };  ///< in the middle of the gully
inline constexpr float StackRadius = 0.85f, GullyRadius = 2.6f, GullyDepth = 2.2f;
inline constexpr Vec3f FarDown    = Stack + Vec3f{ 0.45f, 0, 0.3f };            ///< thistledown for the way back
inline constexpr Vec3f DownBehind = Stack - Vec3f{ GullyRadius + 0.4f, 0, 0 };  ///< and for who has flown past it
inline constexpr Vec3f FirstSpoon{ 0.6f, Tops, -8.85f };                        ///< throws him from the first path onto the tors
inline constexpr float LaneZ = -3, LaneHalf = 0.77f;
inline constexpr Vec3f Ants{ TorsX + 1.1f, Tops, -6.6f }, AntLane{ 0.7f, 0.3f, 1.6f };  ///< and how far they go

/// On the tors, in the gully, and behind the nettles.
inline constexpr Vec3f CairnPlaces[] = { { TorsX, Tops + TorHeight + LedgeHeight, -2.1f },
                                         { Stack.x - 0.3f, Tops, Stack.z - 0.1f },
                                         { -7.8f, Tops, LaneZ - 0.7f } };

inline constexpr writer::Bounds Pool{ { -3.6f, -0.6f, 27.8f }, { -1, 0.03f, 30.2f } };
/// One in each of its corners, so close to the stones that whoever holds the stick gets on from each to the next, and round. x and z; the
/// first is the nearest to the slide.
inline constexpr Vec2f PoolPads[] = { { -1.68f, 28.4f }, { -1.68f, 29.6f }, { -2.92f, 29.6f }, { -2.92f, 28.4f } };
// Their x and z, and the height, or the size.
inline constexpr Vec3f Tors[]     = { { 9, -3, 1.8f }, { -11.5f, -9, 2.2f }, { -11.2f, 13, 1.6f }, { 4, -15, 1.5f }, { 12, 42.5f, 2 } };
inline constexpr Vec3f Boulders[] = { { 1.5f, -8.1f, 0.2f }, { -1.7f, -5.2f, 0.26f }, { -1.5f, 5, 0.3f },
                                      { 4.2f, 15, 0.35f },   { 2.8f, 12, 0.25f },     { -2.3f, -10, 0.3f } };
inline constexpr Vec3f Hut{ 3.2f, Bottom, 30.7f };
inline constexpr Vec3f HutTop  = Hut + Vec3f{ 0, 0.85f, 0 };
inline constexpr float HutHalf = 0.5f;  ///< of its front; it is built against the wall behind it
/// Peat, dried and stacked between the hut and that wall, with a top that is as high as the eaves. Whom the toadstool before it throws on
/// the way on which he came lands on either.
inline constexpr writer::Bounds PeatStack{ { Hut.x - 1.4f, Bottom, Hut.z + 0.6f }, { Hut.x - HutHalf, Bottom + 0.6f, 32.2f } };
inline constexpr Vec3f          Mud{ -1.5f, Bottom, 31.4f }, Reeds{ -4.2f, Bottom, 26.3f };  ///< either hides a pane
inline constexpr Vec3f          Sundew{ -4.9f, Bottom, 27.75f }, Mussels{ -4.6f, Bottom, 29 }, MusselBed{ 0.7f, 0.3f, 1.4f };
inline constexpr Vec3f          Frog{ 1.6f, Bottom, 28.7f };
inline constexpr Vec3f          Lantern{ 1.2f, Bottom, 31.4f }, TopLantern{ -1.1f, Tops, -9 };  ///< where games are saved
inline constexpr Vec3f          BeckGate{ 0, Bottom, 32.2f };
inline constexpr Valley         Beck{ .From = -2.5f, .To = 29.5f, .Z = 35, .Swing = 2.6f };
/// The green beyond the gate runs on to the water, so far and so wide, and out onto the jetty, but not within a raft's reach.
inline constexpr float LandingEnd = Beck.Z - BeckLine::HalfWidth, LandingHalf = 0.45f, JettyEnd = Beck.Z - 0.5f, JettyHalf = 0.2f;
inline constexpr float JettyAt = -Beck.From;  ///< so far down the beck, on its left: before the gate
// So far down the beck, and to the left of its middle. Something lies before whoever only goes straight on, now on this side and now on
// that; the wisp flies round it.
inline constexpr Vec2f BeckWhirlpools[] = { { 11.3f, 0.3f }, { 14, 0.4f }, { 24.3f, -0.35f }, { 28.6f, -0.7f } };
inline constexpr Vec2f BeckRocks[]      = { { 6.9f, -0.2f }, { 9.4f, 0.25f }, { 26.2f, 0.3f } };
// The shepherd's flock is washed in two rows, which slant down from either bank, and across the middle: whoever drifts into one slips along
// it to its end.
inline constexpr Vec2f BeckFlock[] = { { 15.3f, 0.85f },  { 15.5f, 0.6f },  { 15.7f, 0.35f },  { 15.9f, 0.1f },
                                       { 17.0f, -0.85f }, { 17.2f, -0.6f }, { 17.4f, -0.35f }, { 17.6f, -0.1f } };
/// The ride ends where the bow of a raft comes under the last arch: so far before the end of the beck.
inline constexpr float BeckGoal = BeckLine::BehindArch + 0.35f;
/// There the beck parts round an islet, and is calm to the left of it and wild to its right.
inline constexpr float BeckForksAt = 20.2f, BeckMeetsAt = 22.4f;
/// Who has come so far goes on from there when the wisp gets away: between the first rocks, before the flock, and behind it.
inline constexpr float BeckRests[] = { 8.1f, 12.8f, 17.95f };
/// How far to the left of its middle one goes down it: as the wisp flies, or on the wild side of the islet.
float GetRaftWay(float along, bool isWild);
/// Green arrows in the air, for who leaps off his raft and comes down on it again.
inline constexpr float BeckLeaps[] = { 13.2f, 23.3f }, BeckLeapHeight = 0.27f;
/// White water, from so far down to there: it carries rafts faster, and lies on either way.
struct Rapid {
    float From, To;
    bool  IsWild = false;
    float Flow   = 1;
};
inline constexpr Rapid Rapids[] = { { 6.5f, 12.5f }, { 19.2f, 23.4f, true, 1.7f }, { 24.8f, 28.3f }, { 29.4f, 32.4f } };

// From a spoon at the foot of the slide onto a toadstool, from that to the next spoon, if he steers, and on to a crag with golden plums.
inline constexpr Vec3f CragSpoon{ -2.2f, Bottom, 25 };
struct CragRock {
    Vec3f Landing;  ///< where a throw ends
    Vec3f Middle;   ///< of its top, from there
    Vec2f Size;     ///< along x and z
};
// The second one leans on the first, so that whoever comes down short of its spoon is beside it.
inline constexpr CragRock CragRocks[] = { { { -2.9f, 1.45f, 22.3f }, {}, { 0.6f, 0.55f } },
                                          { { -3.77f, 1.6f, 22.5f }, { 0.11f, 0, -0.27f }, { 0.94f, 1.05f } },
                                          { { -4.3f, 4, 18.8f }, { -0.2f, 0, -0.2f }, { 1.8f, 1.6f } } };

/// In front of the slide, and by the hut.
inline constexpr Stash Stashes[] = { { { 4.3f, Bottom, 29.8f }, { 0, 0, -0.35f }, 0.4f },
                                     { .Place = { 3.2f, Tops, -0.8f }, .Star = { -0.35f, 0, 0 }, .IsPot = true } };

// The slide winds between the walls. Where it swings out to the right it forks: the bend leads round a bog, and the short way leaps over
// it.
inline constexpr float HillHalf = 9.2f;
using SlideWay                  = Vec3f (*)(float z);
/// The middle of its bottom.
Vec3f                  OnSlide(float z);
inline constexpr float LeapFrom = 7.8f, LeapTo = 17.2f;  ///< z; it lies in the slide before it leaves that, and again after it
inline constexpr float LeapLip = 12.2f;                  ///< there he has to jump
Vec3f                  OnLeap(float z);
/// How far away it is from a place, and the z where it is nearest.
Vec2f FindNearest(SlideWay way, float x, float z);
/// The z that is so far down it from there, or up: it may run across the hill.
float GoDown(SlideWay way, float z, float length);
/// How far it curves up there, from -1 at its right rim to 1 at its left one.
float GetSlideRise(float across);
/// Across from there, from -1 at the right rim to 1 at the left one.
Vec3f Across(SlideWay way, float z, float across);
/// What is left of the height of its side, -1 for the right one or 1 for the left one: where its two ways part and meet, a low tongue runs
/// out between them.
float GetSideShare(SlideWay way, float z, float side);
/// How high the slide lies at a place; beyond its rims nowhere.
float GetFloor(SlideWay way, float x, float z);
/// From the middle of the nearer one.
float GetWayToSlide(float x, float z);

/// Low enough to be jumped, and there is no way past it.
struct SlideStep {
    float Z;
    bool  HasStar = false;
};
inline constexpr float     SlideStepHeight = 0.09f;
inline constexpr float     SlideTakeOff    = 0.5f;  ///< so far before each lies a white board
inline constexpr SlideStep SlideSteps[]    = { { 5.5f, true }, { 12.5f, true }, { 22.5f }, { 23.6f } };
/// Into these holes slides whoever doesn't steer, or doesn't leap; from -1 at the right rim to 1 at the left one.
struct SlideBog {
    float    Z, HalfLength, From, To;
    SlideWay Way        = OnSlide;
    float    Reach      = 0.03f;  ///< so high above its ground it takes him: who jumps is over it
    bool     HasTakeOff = true;

    float GetMiddle() const { return (From + To) / 2; }
    /// Beside it, where there is more room.
    float GetWayPast() const { return From + To > 0 ? (From - 1) / 2 : (To + 1) / 2; }
};
/// Whoever only slides off its lip falls through the air above it.
inline constexpr SlideBog LeaptBog{ LeapLip + 0.33f, 0.31f, -0.76f, 0.76f, OnLeap, 0.2f };
/// Where the slide runs straight, and on its bottom, which is nearly level: mud doesn't lie on steep sides. To the last two the bend before
/// them carries whoever doesn't steer. Before the second one low branches hang, and nobody can leap.
inline constexpr SlideBog SteeredBogs[] = { { 7.6f, 0.4f, -0.5f, 0.4f },
                                            { 17.4f, 0.6f, -0.46f, 0.38f, OnSlide, 0.03f, false },
                                            { 21.7f, 0.45f, -0.12f, 0.5f } };
/// So far down branches hang over it: who slides passes below them, and who jumps bumps his head. Right below one of the next.
inline constexpr float LowFrom = 16.3f, LowTo = 16.62f;
/// Whoever has slid into a bog, or bumped his head, goes on from the last of these, or from the top: before the first bog, where the ways
/// part, before the low branches, and after the bog below those.
inline constexpr float SlideRests[] = { 6.1f, 8.5f, 16.1f, 18.9f };
inline constexpr int   RestAtFork = 1, RestAtBranches = 2;
/// The others: their z, and how far across. Over its sides only those get who steer.
inline constexpr Vec2f SlideStars[] = { { 13.8f, -0.45f }, { 19.6f, -0.3f } };
/// A golden plum, for who takes the first bend high up.
inline constexpr Vec2f SlidePlum{ 4.1f, 0.62f };
/// And in the leap: so far beyond its lip, and so high over that.
inline constexpr Vec2f LeapStars[] = { { 0.7f, 0.1f }, { 1.4f, -0.4f } };
/// The way down between the bars and past the stars.
Vec3f OnSlideWay(float z);
/// Where they are.
Vec3f                  GetSlideStar(const SlideStep& step);
Vec3f                  GetLeapStar(const Vec2f& star);
inline constexpr Vec3f TurfColor{ 0.47f, 0.58f, 0.22f };  ///< where it is green, as along the beck
/// Around all that he can reach on foot.
const Outline& GetPasture();
/// Trodden paths, which his nose follows too.
const std::vector<Outline>& GetPaths();
const Land&                 GetLand();
/// From all that he can reach on foot or by raft.
float GetWayOut(float x, float z);
/// So far out FELLS covers the land.
inline constexpr float          FellsFrom = 2.6f;
inline constexpr writer::Bounds FellsRoom{ { -45, 0, -45 }, { 61, 0, 70 } };
// For what grows: 0 to 1.
float GetHeather(float x, float z);
float GetBareness(float x, float z);

}  // namespace sheepwash
