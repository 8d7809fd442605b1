using Engine.Interface;
using Taloran.Client.Game;
using Taloran.Sample.Utils;
using Taloran.Shared.Game.Simulation;

namespace Taloran.Sample.Tests;

public sealed class ShortcutTests
{
    [Fact]
    public void S_key_switches_sides_in_a_battle_against_a_bot()
    {
        using var game = new TestSandbox();
        game.StartBattle();
        Assert.NotNull(game.Find("HOME"));

        game.Host.Interface.PressKey("S");
        game.Run(0.1);

        Assert.NotNull(game.Find("VISITOR"));
    }

    [Fact]
    public void R_key_restarts_a_battle_that_AutoPlay_started()
    {
        using var game = new TestSandbox();
        Preferences.AutoPlay = true;
        game.Run(1);
        var first = SimulationWorld.Find()!;
        Assert.True(first.Clock.Running);

        game.Host.Interface.PressKey("R");
        game.Run(1);

        var second = SimulationWorld.Find()!;
        Assert.NotSame(first, second);
        Assert.True(second.Clock.Running);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void Sandbox_shortcut_keys_work_in_a_battle_without_an_opponent()
    {
        using var game = TestSandbox.StartAlone(swordsmen: 1);

        Press("S");
        game.Tap(game.Terrain("n6"));
        Assert.Equal("n6", game.BuildMenu?.Terrain.Entity.NodeId);
        Assert.NotNull(game.Find("VISITOR"));
        Press("S");
        Assert.Null(game.BuildMenu);

        Press("F");
        Assert.False(PresentationWorld.Find()!.FogOfWar);

        var previousWorld = SimulationWorld.Find()!;
        Press("R");
        game.Run(1);
        Assert.True(previousWorld.Destroyed);
        Assert.True(SimulationWorld.Find()!.Clock.Running);

        Press("F5");
        Assert.Null(SimulationWorld.Find());
        Assert.NotNull(game.Find("PLAY"));
        Assert.Empty(game.Errors);

        void Press(string key)
        {
            game.Host.Interface.PressKey(key);
            game.Run(0.5);
        }
    }
}
