using Engine.Interface;
using Engine.Tests;
using Taloran.Client.Game.Input;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample.Tests;

public sealed class FighterTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [Theory]
    [InlineData(1)]
    [InlineData(5)]
    public void March_order_excludes_fighting_troops_and_briefly_marks_them(int soldiers)
    {
        using var game = TestSandbox.StartAlone(soldiers);
        Press("F");
        SendToTheMiddle(Team.Home);
        Press("S");
        SendToTheMiddle(Team.Visitor);
        Press("S");
        var own = game.State.FindByTeam<TroopEntity>(Team.Home);
        game.RunUntil(() => own.Count(Fights) > soldiers / 2, within: 30);
        game.Run(1.3);
        var input = game.FindAll<InputController>().Single();
        var (sent, requests) = (new List<TroopEntity>(), 0);
        input.OnMovementRequested += (troops, _) =>
        {
            requests++;
            sent.AddRange(troops);
        };

        var (from, to) = (game.ToScreen(own.First(Fights).Position), game.ToScreen(game.Terrain("n1").Position));
        game.Send(PointerAction.Press, from);
        game.Run(0.2);
        game.Send(PointerAction.Move, to);
        game.Run(0.4);
        game.TakePictures(studio, $"held_{soldiers}", new(540, 960), new(1280, 720));
        Assert.NotEmpty(Marked());
        Assert.All(Marked(), static troop => Assert.True(Fights(troop)));
        game.Send(PointerAction.Release, to);
        game.Run(0.1);
        var stillMarked = Marked();
        game.Run(0.9);
        Assert.Equal(stillMarked.Where(static troop => !troop.Dead()), Marked());
        game.Run(1);
        Assert.Empty(Marked());

        Assert.Empty(sent.Intersect(stillMarked));
        Assert.Equal(own.All(Fights) ? 0 : 1, requests);
        Assert.Empty(game.Errors);

        List<TroopEntity> Marked() => [.. own.Where(static troop => troop.Object.Find("Held")!.Active)];

        void SendToTheMiddle(Team team) => game.DragOnField(game.State.FindOneByTeam<TroopEntity>(team)!.Position, game.Terrain("n7").Position);

        void Press(string key)
        {
            game.Host.Interface.PressKey(key);
            game.Run(0.5);
        }

        static bool Fights(TroopEntity troop) => troop.TroopStatus == TroopStatus.Attacking;
    }
}
