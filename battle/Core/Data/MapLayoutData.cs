using System.Numerics;
using Engine.Content;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Data;

/// <summary>
/// Where the terrains, roads and castles of one or several maps lie; positions are shares of the battlefield, measured from its middle.
/// </summary>
public sealed class MapLayoutData : DataAsset
{
    [Authored]
    public MapNodeData[] Nodes { get; init; } = [];

    [Authored]
    public MapEdgeData[] Edges { get; init; } = [];

    /// <summary>One castle for each side.</summary>
    [Authored]
    public MapCastleData[] Castles { get; init; } = [];

    /// <summary>The places for buildings on every terrain that names none of its own, as offsets from its node.</summary>
    public Vector2[] Slots { get; init; } = [];

    /// <summary>Point symmetry: whether one side's half must be the other's turned round.</summary>
    public bool Symmetric { get; init; } = true;

    /// <summary>How much of the battlefield's length each side sees from its own end.</summary>
    [AuthoredRange(0, 1)]
    public float VisibilityArea { get; init; }

    public override IEnumerable<(string Key, string Problem)> FindMistakes() => MapValidator.Validate(this);

    public sealed class MapNodeData
    {
        public string Id { get; init; } = null!;

        [Authored, AuthoredRange(-0.5, 0.5)]
        public Vector2 NormalizedPosition { get; init; }

        /// <summary>The side that holds the terrain at the start.</summary>
        public Team InitialTeam { get; init; }

        /// <summary>What collectors can gather here.</summary>
        public ResourceType[] Resources { get; init; } = [];

        public Vector2[] Slots { get; init; } = [];
    }

    /// <summary>A road that can be walked both ways.</summary>
    public sealed class MapEdgeData
    {
        public string FromId { get; init; } = null!;

        public string ToId { get; init; } = null!;

        /// <summary>The length that counts when the shortest way is sought; without one that of the straight line between its ends.</summary>
        [AuthoredRange(0.001, 10000)]
        public float? Weight { get; init; }
    }

    public sealed class MapCastleData
    {
        [Authored]
        public Team Team { get; init; }

        public string Node { get; init; } = null!;

        public Vector2 NormalizedOffset { get; init; }

        /// <summary>The nodes at which the castle's walls stand.</summary>
        [Authored(FormerKey = "nodes")]
        public string[] WallNodes { get; init; } = [];

        /// <summary>The offset of each wall from its node.</summary>
        [Authored(Optional = true, FormerKey = "normalizedOffset")]
        public Vector2 WallNormalizedOffset { get; init; }
    }
}
