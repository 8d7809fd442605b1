using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>
/// The terrains, roads and castles of one or more maps. Positions are in fractions of the battlefield's size, measured from its
/// centre.
/// </summary>
public sealed class MapLayoutData : DataAsset
{
    [Authored]
    public MapNodeData[] Nodes { get; init; } = [];

    [Authored]
    public MapEdgeData[] Edges { get; init; } = [];

    /// <summary>One castle for each team.</summary>
    [Authored]
    public MapCastleData[] Castles { get; init; } = [];

    /// <summary>The building slots of all terrains that do not define their own, as offsets from the node.</summary>
    public Vector2[] Slots { get; init; } = [];

    /// <summary>Whether the map must have point symmetry: each half is the other one, rotated by 180°.</summary>
    public bool Symmetric { get; init; } = true;

    /// <summary>The fraction of the battlefield's length that each team can see from its own end.</summary>
    [AuthoredRange(0, 1)]
    public float VisibilityArea { get; init; }

    public override IEnumerable<(string Key, string Problem)> FindMistakes() => MapValidator.Validate(this);

    public sealed class MapNodeData
    {
        public string Id { get; init; } = null!;

        [Authored, AuthoredRange(-0.5, 0.5)]
        public Vector2 NormalizedPosition { get; init; }

        /// <summary>The team that holds the terrain at the start.</summary>
        public Team InitialTeam { get; init; }

        /// <summary>The resources that collectors can gather on the terrain.</summary>
        public ResourceType[] Resources { get; init; } = [];

        public Vector2[] Slots { get; init; } = [];
    }

    /// <summary>A road that troops can use in both directions.</summary>
    public sealed class MapEdgeData
    {
        public string FromId { get; init; } = null!;

        public string ToId { get; init; } = null!;

        /// <summary>The road's length in the search for the shortest path. By default, the distance between the nodes, rounded to 0.1 world units.</summary>
        [AuthoredRange(0.001, 10000)]
        public float? Weight { get; init; }
    }

    public sealed class MapCastleData
    {
        [Authored]
        public Team Team { get; init; }

        public string Node { get; init; } = null!;

        public Vector2 NormalizedOffset { get; init; }

        /// <summary>The nodes where the castle's walls stand.</summary>
        [Authored(FormerKey = "nodes")]
        public string[] WallNodes { get; init; } = [];

        /// <summary>The offset of each wall from its node.</summary>
        [Authored(Optional = true, FormerKey = "normalizedOffset")]
        public Vector2 WallNormalizedOffset { get; init; }
    }
}
