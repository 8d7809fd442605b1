using System.Reflection;
using System.Text.RegularExpressions;
using Engine.Content;
using Taloran.Client.Data;
using Taloran.Client.Metagame.Cache;
using Taloran.Client.Metagame.Config;
using Taloran.Client.Views.Core;
using Taloran.Shared.Game.Data;
using Taloran.Shared.Rules;

namespace Taloran.Client.App;

/// <summary>Validates everything that authors made before anything starts: no mistake waits for the day or the arena that needs it.</summary>
public static partial class GameContent
{
    private static readonly Assembly[] Own = [typeof(GameContent).Assembly, typeof(GameData).Assembly];

    /// <summary>Reads the content folder; fails with one sentence that names the place of a mistake.</summary>
    /// <param name="others">Assemblies with further types that templates use.</param>
    /// <param name="gaps">What is still to be drawn, played or found, each with its place.</param>
    /// <param name="showFirst">Gets what players see first, while the rest is still being read.</param>
    public static ContentLibrary Load(string folder, Assembly[] others, out IReadOnlyList<string> gaps, Action<Template>? showFirst = null)
    {
        ContentLibrary library;
        try
        {
            library = ContentLibrary.Load(folder, [""], [.. Own, .. others], showFirst == null ? null : ("FirstPicture", showFirst));
        }
        finally
        {
            // Also when something is missing, as it may only lie where nobody looks for it.
            RequireHomes(folder);
        }
        library.Require(Own.SelectMany(static assembly => assembly.GetTypes()).Where(static type => type.IsAssignableTo(typeof(DataAsset)) || type.IsAssignableTo(typeof(View)))
            .Append(typeof(AudioComponent)));
        var game = GameData.Of(library);
        _ = game.PresentationPrefab;
        RequireServed(library, game);
        RequireLessons(game.MatchDataset);
        WebPages.RequirePages(folder, library.Read<BaseConfig>(folder, "metagame/client-config.json"));
        RequireNicknames(folder);
        CheckMessages(library.Read<InboxConfig>(folder, "metagame/inbox.json"));
        var economy = EconomyCheck.Run(library, game, folder, LeagueRules.Prizes);
        economy.RequireLooks(
            chest => library.Find<ChestData>(chest) != null,
            arena => library.All<ArenaInfoData>().Any(info => info.Number == arena),
            order => library.Find<OrderInfoData>(order) != null,
            product => library.Find<OrderInfoData>(product) is { Price: > 0 });
        RequireStandIn(library.All<RarityLook>(), "common", static look => look.Rarity == CardRarity.Common);
        RequireStandIn(library.All<FlagData>(), FlagDataset.UnknownCode, static flag => flag.CountryCode == FlagDataset.UnknownCode);
        RequireNames(library.All<RarityLook>(), "rarity", static look => $"{look.Rarity}");
        RequireNames(game.CardDataset.Where(static card => !card.Exclude), "cardName", static card => card.CardName);
        RequireNames(game.MapDataset, "title", static map => map.Title);
        RequireNames(library.All<ArenaInfoData>(), "arenaName", static arena => arena.ArenaName);
        RequireNames(library.All<ArenaInfoData>(), "number", static arena => $"{arena.Number}");
        // Newcomers take the chest of their lessons for one of the usual ones.
        RequireNames(library.All<ChestData>().Where(chest => economy.Usual.Contains(chest.Name)), "chestName", static chest => chest.ChestName);
        gaps = [.. game.Gaps, .. economy.FindGaps()];
        return library;
    }

    /// <summary>Refuses data and templates in folders where nobody looks for them.</summary>
    private static void RequireHomes(string folder)
    {
        foreach (var (pattern, home, kind) in new[] { ("*.json", "data", Data()), ("*.xml", "templates", Template()) })
        {
            var strays = Directory.EnumerateFiles(folder, pattern, SearchOption.AllDirectories).Select(file => Path.GetRelativePath(folder, file).Replace('\\', '/'))
                .Where(file => !file.StartsWith(home + '/', StringComparison.Ordinal) && !Path.GetFileName(file).StartsWith('.'));
            if (strays.FirstOrDefault(file => kind.IsMatch(File.ReadAllText(Path.Combine(folder, file)))) is { } stray)
                throw new ContentException($"{stray}:1: the file must lie in '{home}', or nobody finds it.");
        }
    }

    /// <summary>Refuses what battles are made of where only the game finds it, as servers read no other folders.</summary>
    private static void RequireServed(ContentLibrary library, GameData game)
    {
        const string Data = "data/battle/", Templates = "templates/battle/";
        if (library.All<DataAsset>().FirstOrDefault(static data => data.GetType().Assembly == typeof(GameData).Assembly && data.Place?.StartsWith(Data, StringComparison.Ordinal) == false) is { } data)
            throw data.Refuse("", $"belongs into {Data}, or servers do not find it.");
        var templates = game.EntityDataset.Select(static entity => entity.Prefab).Append(game.SimulationPrefab).Append(game.NetworkClockPrefab);
        if (templates.FirstOrDefault(static template => template?.Place.StartsWith(Templates, StringComparison.Ordinal) == false) is { } template)
            throw template.Refuse($"belongs into {Templates}, or servers do not find it.");
    }

    private static void RequireLessons(MatchDataset matches)
    {
        // The step after them.
        const int Lessons = (int)TutorialStep.InputName;
        if (matches.TutorialMatches.Length != Lessons)
            throw matches.Refuse("tutorialMatches", $"has {matches.TutorialMatches.Length} battles, but newcomers have {Lessons} lessons.");
    }

    private static void RequireNicknames(string folder)
    {
        const string Names = "resources/league/nicknames.txt";
        if (LeagueCache.ReadNames(ContentLibrary.ReadText(folder, Names)).Length == 0)
            throw new ContentException($"{Names}:1: is empty; it needs a name for the league's rivals on each line.");
    }

    private static void CheckMessages(AuthoredFile<InboxConfig> inbox)
    {
        var ids = new HashSet<string?>();
        foreach (var (i, message) in inbox.Value.Messages.Index())
        {
            // Players are told of each id only once.
            if (!ids.Add(message.Id))
                throw inbox.Refuse($"messages[{i}].id", $"another message has the id '{message.Id}'.");
        }
    }

    /// <summary>Refuses a kind of data in which the one is missing that is shown for all that have none.</summary>
    private static void RequireStandIn<T>(IEnumerable<T> all, string name, Func<T, bool> standsIn) where T : DataAsset
    {
        if (!all.Any(standsIn))
            throw all.First().Refuse("", $"'{name}' is missing beside it, which is shown for all that have none of their own.");
    }

    /// <summary>Refuses what players could not tell from something else by its name.</summary>
    private static void RequireNames<T>(IEnumerable<T> named, string key, Func<T, string?> getName) where T : DataAsset
    {
        var known = new Dictionary<string, T>();
        foreach (var data in named)
        {
            if (getName(data) is not { } name || string.IsNullOrWhiteSpace(name))
                throw data.Refuse(key, "is empty.");
            if (!known.TryAdd(name, data))
                throw data.Refuse(key, $"'{name}' is that of '{known[name]}' already.");
        }
    }

    [GeneratedRegex("""\A(\s|//.*\n)*\[?\s*\{\s*"type"\s*:""")]
    private static partial Regex Data();

    [GeneratedRegex("<Template")]
    private static partial Regex Template();
}
