using System.Reflection;
using Engine.Content;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Rules;

namespace Taloran.Client.App;

/// <summary>Validates everything that authors made before anything starts: no mistake waits for the day or the arena that needs it.</summary>
public static class GameContent
{
    private static readonly Assembly[] Own = [typeof(GameContent).Assembly, typeof(GameData).Assembly];

    /// <summary>Reads the content folder; fails with one sentence that names the place of a mistake.</summary>
    /// <param name="others">Assemblies with further types that templates use.</param>
    /// <param name="gaps">What is still to be drawn, played or found, each with its place.</param>
    public static ContentLibrary Load(string folder, Assembly[] others, out IReadOnlyList<string> gaps)
    {
        var library = ContentLibrary.Load(folder, [.. Own, .. others]);
        library.Require(Own.SelectMany(static assembly => assembly.GetTypes()).Where(static type => type.IsAssignableTo(typeof(DataAsset)) || type.IsAssignableTo(typeof(View)))
            .Append(typeof(AudioComponent)));
        var game = GameData.Of(library);
        _ = (game.SimulationPrefab, game.PresentationPrefab, game.NetworkClockPrefab);
        library.Read<BaseConfig>(folder, "metagame/client-config.json");
        var inbox = library.Read<InboxConfig>(folder, "metagame/inbox.json");
        foreach (var (i, message) in inbox.Value.Messages.Index())
        {
            // Ids must be unique, as players are told of each only once.
            if (inbox.Value.Messages.Take(i).Any(other => other.Id == message.Id))
                throw inbox.Refuse($"messages[{i}].id", $"another message has the id '{message.Id}'.");
        }
        var economy = EconomyCheck.Run(library, game, folder);
        economy.RequireChests(LeagueRules.Prizes);
        economy.RequireLooks(
            chest => library.Find<ChestData>(chest) != null,
            arena => library.All<ArenaInfoData>().Any(info => info.Number == arena),
            order => library.Find<OrderInfoData>(order) != null,
            product => library.Find<OrderInfoData>(product) is { Price: > 0 });
        gaps = [.. game.Gaps, .. economy.FindLostCards(game)];
        return library;
    }
}
