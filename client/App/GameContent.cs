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

/// <summary>Loads and validates all content at start-up, even what players would only see on a certain day or in a later arena.</summary>
public static partial class GameContent
{
    private static readonly Assembly[] GameAssemblies = [typeof(GameContent).Assembly, typeof(GameData).Assembly];

    /// <summary>Loads the content folder. If there is an error, throws a <see cref="ContentException"/> with its location.</summary>
    /// <param name="otherAssemblies">Further assemblies with types that templates use.</param>
    /// <param name="warnings">Problems that do not stop the game, such as missing artwork or cards that players cannot get, with their locations.</param>
    /// <param name="showFirst">Receives the template of the start-up image, which players see while the rest is loading.</param>
    public static ContentLibrary Load(string folder, Assembly[] otherAssemblies, out IReadOnlyList<string> warnings, Action<Template>? showFirst = null)
    {
        ContentLibrary library;
        try
        {
            library = ContentLibrary.Load(folder, [""], [.. GameAssemblies, .. otherAssemblies], showFirst == null ? null : ("FirstPicture", showFirst));
        }
        finally
        {
            // Runs even after an error: content may only be missing because it is in the wrong folder.
            RequireKnownFolders(folder);
        }
        library.Require(GameAssemblies
            .SelectMany(static assembly => assembly.GetTypes())
            .Where(static type => type.IsAssignableTo(typeof(DataAsset)) || type.IsAssignableTo(typeof(View)))
            .Append(typeof(AudioComponent)));
        var game = GameData.Of(library);
        _ = game.PresentationPrefab;
        RequireBattleFolders(library, game);
        RequireTutorialMatches(game.MatchDataset);
        WebPages.RequirePages(folder, library.Read<BaseConfig>(folder, "metagame/client-config.json"));
        RequireNicknames(folder);
        RequireUniqueMessageIds(library.Read<InboxConfig>(folder, "metagame/inbox.json"));
        var economy = EconomyCheck.Run(library, game, folder, LeagueRules.Prizes);
        economy.RequireClientData(
            chest => library.Find<ChestData>(chest) != null,
            arena => library.All<ArenaInfoData>().Any(info => info.Number == arena),
            order => library.Find<OrderInfoData>(order) != null,
            product => library.Find<OrderInfoData>(product) is { Price: > 0 });
        RequireFallback(library.All<RarityLook>(), "common", static look => look.Rarity == CardRarity.Common);
        RequireFallback(library.All<FlagData>(), FlagDataset.UnknownCode, static flag => flag.CountryCode == FlagDataset.UnknownCode);
        RequireUniqueNames(library.All<RarityLook>(), "rarity", static look => $"{look.Rarity}");
        RequireUniqueNames(game.CardDataset.Where(static card => !card.Exclude), "cardName", static card => card.CardName);
        RequireUniqueNames(game.MapDataset, "title", static map => map.Title);
        RequireUniqueNames(library.All<ArenaInfoData>(), "arenaName", static arena => arena.ArenaName);
        RequireUniqueNames(library.All<ArenaInfoData>(), "number", static arena => $"{arena.Number}");
        // Only regular chests need different names. The tutorial chest may have the same name as one of them.
        RequireUniqueNames(library.All<ChestData>().Where(chest => economy.RegularChests.Contains(chest.Name)), "chestName", static chest => chest.ChestName);
        warnings = [.. game.Warnings, .. economy.FindWarnings()];
        return library;
    }

    /// <summary>Throws if data or templates are in folders from which they are never loaded.</summary>
    private static void RequireKnownFolders(string folder)
    {
        foreach (var (pattern, expectedFolder, filePattern) in new[] { ("*.json", "data", DataFilePattern()), ("*.xml", "templates", TemplateFilePattern()) })
        {
            var misplacedFiles = Directory.EnumerateFiles(folder, pattern, SearchOption.AllDirectories)
                .Select(file => Path.GetRelativePath(folder, file).Replace('\\', '/'))
                .Where(file => !file.StartsWith(expectedFolder + '/', StringComparison.Ordinal) && !Path.GetFileName(file).StartsWith('.'));
            if (misplacedFiles.FirstOrDefault(file => filePattern.IsMatch(File.ReadAllText(Path.Combine(folder, file)))) is { } misplacedFile)
                throw new ContentException($"{misplacedFile}:1: the file must be in '{expectedFolder}', or it won't be loaded.");
        }
    }

    /// <summary>Throws if content for battles is outside the battle folders. Battle servers load no others.</summary>
    private static void RequireBattleFolders(ContentLibrary library, GameData game)
    {
        const string DataFolder = "data/battle/", TemplatesFolder = "templates/battle/";
        if (library.All<DataAsset>()
            .FirstOrDefault(static data => data.GetType().Assembly == typeof(GameData).Assembly
                && data.Location?.StartsWith(DataFolder, StringComparison.Ordinal) == false) is { } data)
            throw data.CreateError("", $"must be in {DataFolder}, or servers won't find it.");
        var templates = game.EntityDataset.Select(static entity => entity.Prefab).Append(game.SimulationPrefab).Append(game.NetworkClockPrefab);
        if (templates.FirstOrDefault(static template => template?.Location.StartsWith(TemplatesFolder, StringComparison.Ordinal) == false) is { } template)
            throw template.CreateError($"must be in {TemplatesFolder}, or servers won't find it.");
    }

    private static void RequireTutorialMatches(MatchDataset matches)
    {
        // InputName is the first step after the tutorial's battles, so its value is the number of battles.
        const int TutorialBattles = (int)TutorialStep.InputName;
        if (matches.TutorialMatches.Length != TutorialBattles)
            throw matches.CreateError("tutorialMatches", $"has {matches.TutorialMatches.Length} battles, but the tutorial needs {TutorialBattles}.");
    }

    private static void RequireNicknames(string folder)
    {
        const string NicknamesFile = "resources/league/nicknames.txt";
        if (LeagueCache.ReadNames(ContentLibrary.ReadText(folder, NicknamesFile)).Length == 0)
            throw new ContentException($"{NicknamesFile}:1: is empty; it needs one name per line for the league's rivals.");
    }

    private static void RequireUniqueMessageIds(AuthoredFile<InboxConfig> inbox)
    {
        var ids = new HashSet<string?>();
        foreach (var (i, message) in inbox.Value.Messages.Index())
        {
            // A message counts as read if the player has seen another one with the same id.
            if (!ids.Add(message.Id))
                throw inbox.CreateError($"messages[{i}].id", $"another message has the id '{message.Id}'.");
        }
    }

    /// <summary>Throws if there is no asset that can replace missing ones of the same type.</summary>
    private static void RequireFallback<T>(IEnumerable<T> all, string name, Func<T, bool> isFallback) where T : DataAsset
    {
        if (!all.Any(isFallback))
            throw all.First().CreateError("", $"there is no '{name}', which the game needs as a fallback.");
    }

    /// <summary>Throws if a name is empty or used twice. Players could not tell the two assets apart.</summary>
    private static void RequireUniqueNames<T>(IEnumerable<T> named, string key, Func<T, string?> getName) where T : DataAsset
    {
        var dataByName = new Dictionary<string, T>();
        foreach (var data in named)
        {
            if (getName(data) is not { } name || string.IsNullOrWhiteSpace(name))
                throw data.CreateError(key, "is empty.");
            if (!dataByName.TryAdd(name, data))
                throw data.CreateError(key, $"'{name}' is already used by '{dataByName[name]}'.");
        }
    }

    [GeneratedRegex("""\A(\s|//.*\n)*\[?\s*\{\s*"type"\s*:""")]
    private static partial Regex DataFilePattern();

    [GeneratedRegex("<Template")]
    private static partial Regex TemplateFilePattern();
}
