/*
 * Posts MsgReact to an agent and checks that animation 5 plays once for each message and then
 * ends.
 */
#include "Agents/SkinAgent_K.h"

#include "Agents/Messages.h"
#include "TestRing.h"

TEST(SkinAgent_K, ReactsOnceAndCalmsDown)
{
    TestRing   scene;
    auto&      boxer  = scene.AddBoxer<SkinAgent_K>("BOXER", {}, "SkinAgent_K");
    const auto reacts = [&] { return boxer.GetPlayAnim()->GetLayer(0).Anim == boxer.GetAnim(5); };
    scene.RunSeconds(0.1f);
    EXPECT_FALSE(reacts());
    boxer.PostMessage(MsgReact, {});
    scene.RunSeconds(0.3f);
    EXPECT_TRUE(reacts());
    boxer.PostMessage(MsgReact, {});  // again, from the beginning
    // The reaction lasts 0.5 seconds. It is now 0.7 seconds since the first message but 0.4 since
    // the second, so it plays only because it was restarted.
    scene.RunSeconds(0.4f);
    EXPECT_TRUE(reacts());
    scene.RunSeconds(0.3f);
    EXPECT_FALSE(reacts());
    boxer.PostMessage(MsgReact, {});
    scene.RunSeconds(0.1f);
    EXPECT_TRUE(reacts()) << "as often as it is touched";
}
