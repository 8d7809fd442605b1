using Engine.Interface;
using Taloran.Client.Game.Input;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Model;

namespace Taloran.Sample.Tests;

public sealed class FighterTests
{
    [Theory]
    [InlineData(1)]
    [InlineData(5)]
    public void Soldiers_bound_by_their_fight_are_not_sent_away(int soldiers)
    {
        using var game = TestSandbox.Alone(soldiers);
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

        game.Send(own.First(Fights).Position, game.Terrain("n1").Position);

        Assert.DoesNotContain(sent, Fights);
        Assert.Equal(own.All(Fights) ? 0 : 1, requests);
        Assert.Empty(game.Errors);

        void SendToTheMiddle(Team team) => game.Send(game.State.FindOneByTeam<TroopEntity>(team)!.Position, game.Terrain("n7").Position);

        void Press(string key)
        {
            game.Host.Interface.PressKey(key);
            game.Run(0.5);
        }

        static bool Fights(TroopEntity troop) => troop.TroopStatus == TroopStatus.Attacking;
    }
}
