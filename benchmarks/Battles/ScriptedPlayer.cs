using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Simulation.Bots;

namespace Taloran.Benchmarks.Battles;

/// <summary>How somebody plays who follows one simple plan from beginning to end.</summary>
/// <param name="Name">What the plan is called.</param>
/// <param name="MinArmySize">How many troops must stand on a terrain before they march.</param>
internal sealed record Script(string Name, int MinArmySize)
{
    /// <summary>Seconds that pass before the first order.</summary>
    public float StartDelay { get; init; }

    /// <summary>Seconds between looks at the battle.</summary>
    public float DecisionInterval { get; init; } = 0.5f;

    /// <summary>Whether a look leads to one order at most.</summary>
    public bool SingleOrder { get; init; }

    /// <summary>How many mines come before anything else.</summary>
    public int Mines { get; init; }

    /// <summary>How many towers come before the first barrack.</summary>
    public int Towers { get; init; }

    /// <summary>The barracks that come before those of the army.</summary>
    public string[] Guard { get; init; } = [];

    /// <summary>The barracks that are built in turn.</summary>
    public string[] Army { get; init; } = ["swordsman", "archer"];

    /// <summary>The deck that holds them.</summary>
    public int Deck { get; init; }

    /// <summary>Whether troops take the nearest foreign terrain instead of going straight for the castle.</summary>
    public bool StepByStep { get; init; }

    /// <summary>Never marches: soldiers guard engines that are to reach the enemy's castle from the land one begins with.</summary>
    public static Script SiegeFromHome { get; } = new("engines_at_home", int.MaxValue) { Mines = 2, Towers = 1, Guard = ["swordsman", "swordsman", "swordsman"], Army = ["trebuchet"], Deck = 1 };

    /// <summary>Plans of several kinds, followed faster than hands can; the hardest bots hold their own against each.</summary>
    public static IReadOnlyList<Script> FastPlans { get; } =
    [
        new("fours", 4),
        new("eights", 8),
        new("mines_and_fours", 4) { Mines = 2 },
        new("mines_and_eights", 8) { Mines = 2 },
        new("step_by_step", 6) { Mines = 1, StepByStep = true },
        new("defence", int.MaxValue) { Mines = 2, Towers = 3 },
        new("economy", 10) { Mines = 5, StepByStep = true },
        new("saver", 12) { StartDelay = 60 },
        new("engines", 2) { Army = ["trebuchet"], Deck = 1 },
        SiegeFromHome,
        new("escorted_engines", 8) { Army = ["swordsman", "trebuchet"], Deck = 1 },
        new("shields", 4) { Army = ["shieldbearer", "catapult"] },
        new("stones", 2) { Army = ["catapult"] },
    ];

    /// <summary>People who play as fast as hands can, from the first evening to great practice: one order at each look, one terrain after the other.</summary>
    public static IReadOnlyList<Script> People { get; } =
    [
        Person("novice", start: 30, pause: 4, march: 4, mines: 1),
        Person("learner", start: 15, pause: 3, march: 5, mines: 1),
        Person("regular", start: 8, pause: 2, march: 6, mines: 2),
        Person("good", start: 5, pause: 1.2f, march: 7, mines: 2),
        Person("greedy", start: 4, pause: 1.5f, march: 10, mines: 4),
    ];

    /// <summary>Reads the cards for a minute and then gives an order every five seconds.</summary>
    public static Script Beginner { get; } = Person("beginner", start: 60, pause: 5, march: 4, mines: 0);

    public static Script Idler { get; } = new("idler", int.MaxValue) { Army = [] };

    public static IReadOnlyList<Script> All { get; } = [.. FastPlans, .. People, Beginner, Idler];

    public static Script Find(string name) => All.First(script => script.Name == name);

    private static Script Person(string name, float start, float pause, int march, int mines) =>
        new(name, march) { StartDelay = start, DecisionInterval = pause, Mines = mines, SingleOrder = true, StepByStep = true };
}

/// <summary>Leads a side by a <see cref="Script"/>, with no more than a player can do.</summary>
internal sealed class ScriptedPlayer(Script script) : BotBehaviour
{
    private int _barracks;

    protected override float DecisionInterval => script.DecisionInterval;

    protected override void MakeDecision()
    {
        if (CurrentTime < script.StartDelay)
            return;
        var terrains = State.FindByTeam<TerrainEntity>(PlayerTeam).OrderBy(DistanceToEnemy).ToList();
        foreach (var terrain in terrains)
        {
            if (TryMarch(terrain) && script.SingleOrder)
                return;
        }
        TryBuild(terrains);
    }

    private bool TryBuild(List<TerrainEntity> terrains)
    {
        var deck = Player.Profile.Deck;
        if (State.CountByTeam<CollectorEntity>(PlayerTeam) < script.Mines
            && deck.CollectorCards.Select(static card => card.CardData.CollectorData).Any(mine => Enumerable.Reverse(terrains).Any(terrain => TryBuildAt(mine, terrain))))
        {
            return true;
        }
        if (State.CountByTeam<TowerEntity>(PlayerTeam) < script.Towers
            && deck.TowerCards.Select(static card => card.CardData.TowerData).Any(tower => terrains.Exists(terrain => TryBuildAt(tower, terrain))))
        {
            return true;
        }
        if (script.Army.Length == 0)
            return false;
        var next = _barracks < script.Guard.Length ? script.Guard[_barracks] : script.Army[(_barracks - script.Guard.Length) % script.Army.Length];
        var barrack = deck.BarrackCards.Select(static card => card.CardData).First(card => card.Key == next).BarrackData;
        if (!Player.HasTier(barrack.RequiredTier))
            return TryUpgradeTier();
        if (!terrains.Exists(terrain => TryBuildAt(barrack, terrain)))
            return false;
        _barracks++;
        return true;
    }

    private bool TryMarch(TerrainEntity from) =>
        from.Troops.Count >= script.MinArmySize && TryMoveTo([.. from.Troops], FindTarget(from));

    private TerrainEntity? FindTarget(TerrainEntity from)
    {
        var castle = Finder.FindWalls(EnemyTeam).First().Terrain;
        if (!script.StepByStep)
            return castle;
        return State.Get<TerrainEntity>()
            .Where(terrain => terrain.ControllingTeam != PlayerTeam)
            .MinBy(terrain => Finder.Graph.Get(terrain.NodeId).GetPath(PlayerTeam, Finder.Graph.Get(from.NodeId))?.Length ?? int.MaxValue) ?? castle;
    }

    private int DistanceToEnemy(TerrainEntity terrain) =>
        Finder.Graph.GetClosestPathToEnemyCastle(PlayerTeam, Finder.Graph.Get(terrain.NodeId))?.Length ?? int.MaxValue;
}
