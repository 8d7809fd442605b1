/*
 * Finds mistakes in a map layout and yields each one with the key of the value to correct. One
 * overload checks the layout alone and serves MapLayoutData.FindMistakes; the other compares it
 * with the conquest radius of a terrain. Both are lazy, so a check runs only when the caller
 * enumerates that far. The order of the checks matters: duplicate ids and broken references are
 * yielded before later steps look nodes up by id.
 */
using System.Numerics;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Util;

namespace Taloran.Shared.Game.Data;

/// <summary>Checks maps for errors that would break a battle or make it unfair.</summary>
internal static class MapValidator
{
    // The width of a building.
    private const float MinSlotDistance = 1;

    /// <summary>Checks a layout against the map's terrain data, such as the conquest radius.</summary>
    public static IEnumerable<(string Key, string Problem)> Validate(MapLayoutData layout, TerrainData terrain)
    {
        foreach (var (key, offset) in ListOffsets(layout))
        {
            // A building too far from the centre would not keep enemies from conquering the terrain.
            if (Utils.WorldFromNormalizedPosition(offset).Length() > terrain.ConquestRadius)
                yield return (key, $"is outside the conquest radius of '{terrain}', which is {terrain.ConquestRadius}.");
        }
        // Two circles overlap if their centres are less than two radii apart. With a radius of 3,
        // terrains 5 units apart are reported, while those exactly 6 apart are accepted.
        foreach (var (one, other) in FindOverlaps(layout.Nodes, static node => node.NormalizedPosition, 2 * terrain.ConquestRadius))
            yield return ($"nodes[{Array.IndexOf(layout.Nodes, other)}].normalizedPosition", $"the terrains '{one.Id}' and '{other.Id}' overlap.");
        foreach (var (i, edge) in layout.Edges.Index())
        {
            // Roads that do not connect two nodes are reported by the other overload, which checks the layout alone.
            if (Array.FindAll(layout.Nodes, node => node.Id == edge.FromId || node.Id == edge.ToId) is not [var from, var to])
                continue;
            // The road's own ends are left out, since their distance to it is 0. Only the first
            // terrain in the way is reported for each road.
            var crossed = layout.Nodes.FirstOrDefault(node => node != from && node != to && MeasureDistance(node, from, to) < terrain.ConquestRadius);
            if (crossed != null)
                yield return ($"edges[{i}]", $"the road between '{from.Id}' and '{to.Id}' leads through '{crossed.Id}'.");
        }
    }

    public static IEnumerable<(string Key, string Problem)> Validate(MapLayoutData layout)
    {
        // Detects duplicate ids in this loop and then serves as the list of known ids for the
        // reference check.
        var nodes = new HashSet<string>();
        foreach (var (i, node) in layout.Nodes.Index())
        {
            if (!nodes.Add(node.Id))
                yield return ($"nodes[{i}].id", $"there is already a node '{node.Id}'.");
            // A node's own slots replace the shared ones entirely. The key follows the choice, so
            // a problem in the shared slots is reported under "slots" for each node that uses
            // them.
            var (key, slots) = node.Slots.Length > 0 ? ($"nodes[{i}].slots", node.Slots) : ("slots", layout.Slots);
            if (slots.Length == 0)
                yield return (key, $"'{node.Id}' has no building slots.");
            foreach (var (one, other) in FindOverlaps(slots, static slot => slot, MinSlotDistance))
                yield return (key, $"the building slots {one} and {other} overlap.");
        }
        foreach (var (key, id) in ListReferences(layout))
        {
            if (!nodes.Contains(id))
                yield return (key, $"there is no node '{id}'.");
        }
        foreach (var (i, castle) in layout.Castles.Index())
        {
            // First throws if the node does not exist, which the reference check above has
            // reported by then. A node at 0.4 with an offset of 0.15 puts the castle at 0.55,
            // beyond the edge at 0.5.
            if (LiesOutside(layout.Nodes.First(node => node.Id == castle.Node).NormalizedPosition + castle.NormalizedOffset))
                yield return ($"castles[{i}].normalizedOffset", $"puts the castle at '{castle.Node}' outside the battlefield.");
        }
        foreach (var team in (Team[])[Team.Home, Team.Visitor])
        {
            // Castles without wall nodes are not counted, so they neither meet the requirement nor
            // exceed it.
            if (layout.Castles.Count(castle => castle.Team == team && castle.WallNodes.Length > 0) != 1)
                yield return ("castles", $"{team} needs one castle with a wall.");
        }
        foreach (var (i, castle) in layout.Castles.Index())
        {
            foreach (var (key, id) in ListCastleNodes(castle, i))
            {
                // The "is var" pattern always matches; it only names the team for the comparison
                // and the message.
                if (layout.Nodes.First(node => node.Id == id).InitialTeam is var owner && owner != castle.Team)
                    yield return (key, $"{castle.Team}'s castle and walls must be on its own terrain, but the 'initialTeam' of '{id}' is {owner}.");
            }
        }
        // Flood fill from the first node.
        var reached = layout.Nodes.Take(1).Select(static node => node.Id).ToHashSet();
        // Looks for a road with exactly one end reached, in either direction. Each pass adds one
        // id, so the loop ends: roads a-b and b-c grow the set from a to a, b and then a, b, c.
        while (Array.Find(layout.Edges, edge => reached.Contains(edge.FromId) != reached.Contains(edge.ToId)) is { } road)
            reached.UnionWith([road.FromId, road.ToId]);
        foreach (var (i, node) in layout.Nodes.Index())
        {
            if (!reached.Contains(node.Id))
                yield return ($"nodes[{i}]", $"no road leads to '{node.Id}'.");
        }
        // Holds each road in both directions, so that b-a is recognised as a repetition of a-b.
        var connections = new HashSet<(string From, string To)>();
        foreach (var (i, edge) in layout.Edges.Index())
        {
            // The second Add also fails for a road from a terrain to itself.
            if (!connections.Add((edge.FromId, edge.ToId)) || !connections.Add((edge.ToId, edge.FromId)))
                yield return ($"edges[{i}]", $"'{edge.FromId}' and '{edge.ToId}' are already connected or the same node.");
        }
        // Comes last because it looks up the counterpart of every node that a road or castle
        // names.
        foreach (var mistake in layout.Symmetric ? FindAsymmetry(layout) : [])
            yield return mistake;
    }

    /// <summary>
    /// Positions are measured from the centre, so the edges lie at 0.5 in each direction. A point
    /// exactly on the edge is still inside.
    /// </summary>
    private static bool LiesOutside(Vector2 position) => MathF.Max(MathF.Abs(position.X), MathF.Abs(position.Y)) > 0.5f;

    /// <summary>Returns the pairs of items that are less than the given distance apart, in world units.</summary>
    private static IEnumerable<(T One, T Other)> FindOverlaps<T>(T[] items, Func<T, Vector2> getPosition, float distance) =>
        items.SelectMany((one, i) => items.Skip(i + 1).Select(other => (one, other)))
            .Where(pair => Utils.WorldFromNormalizedPosition(getPosition(pair.one) - getPosition(pair.other)).Length() < distance);

    /// <summary>Returns the distance between a terrain and a road, in world units.</summary>
    private static float MeasureDistance(MapLayoutData.MapNodeData node, MapLayoutData.MapNodeData from, MapLayoutData.MapNodeData to)
    {
        var road = Utils.WorldFromNormalizedPosition(to.NormalizedPosition - from.NormalizedPosition);
        var offset = Utils.WorldFromNormalizedPosition(node.NormalizedPosition - from.NormalizedPosition);
        // Projects the terrain onto the road and clamps the result to the stretch between its
        // ends. For a road (10, 0, 0), the offset (4, 0, 3) gives 0.4 and a distance of 3; (13, 0,
        // 4) gives 1.3, clamped to 1, and a distance of 5 from the road's end.
        return (offset - road * Math.Clamp(Vector3.Dot(offset, road) / road.LengthSquared(), 0, 1)).Length();
    }

    private static IEnumerable<(string Key, string Id)> ListReferences(MapLayoutData layout)
    {
        foreach (var (i, edge) in layout.Edges.Index())
        {
            yield return ($"edges[{i}].fromId", edge.FromId);
            yield return ($"edges[{i}].toId", edge.ToId);
        }
        foreach (var reference in layout.Castles.SelectMany(ListCastleNodes))
            yield return reference;
    }

    /// <summary>
    /// The parameter order lets SelectMany pass this method the castle's index, which the keys
    /// need.
    /// </summary>
    private static IEnumerable<(string Key, string Id)> ListCastleNodes(MapLayoutData.MapCastleData castle, int i) =>
        castle.WallNodes.Select((node, j) => ($"castles[{i}].wallNodes[{j}]", node)).Prepend(($"castles[{i}].node", castle.Node));

    private static IEnumerable<(string Key, Vector2 Offset)> ListOffsets(MapLayoutData layout)
    {
        foreach (var (i, slot) in layout.Slots.Index())
            yield return ($"slots[{i}]", slot);
        foreach (var (i, node) in layout.Nodes.Index())
        {
            foreach (var (j, slot) in node.Slots.Index())
                yield return ($"nodes[{i}].slots[{j}]", slot);
        }
        // The walls of a castle share one offset, so it is listed once. The castle's own offset is
        // missing here because it is checked against the battlefield's edge instead.
        foreach (var (i, castle) in layout.Castles.Index())
            yield return ($"castles[{i}].wallNormalizedOffset", castle.WallNormalizedOffset);
    }

    private static IEnumerable<(string Key, string Problem)> FindAsymmetry(MapLayoutData layout)
    {
        // Point symmetry: each node needs a counterpart on the opposite side, with the same resources and the opposite team.
        var twins = new Dictionary<string, string>();
        foreach (var (i, node) in layout.Nodes.Index())
        {
            // The comparison is exact: mirrored coordinates must be equal without tolerance, and
            // the resources must be in the same order.
            var twin = layout.Nodes.FirstOrDefault(other => other.NormalizedPosition == -node.NormalizedPosition
                && other.InitialTeam == Teams.Opposite(node.InitialTeam)
                && other.Resources.SequenceEqual(node.Resources));
            if (twin == null)
                yield return ($"nodes[{i}]", $"'{node.Id}' has no counterpart on the other half.");
            else
                twins.Add(node.Id, twin.Id);
        }
        // Holds both directions, since a counterpart may be authored the other way round. The
        // weights must match too, and a missing weight matches only another missing one.
        var roads = layout.Edges.SelectMany(static edge => new[] { (edge.FromId, edge.ToId, edge.Weight), (edge.ToId, edge.FromId, edge.Weight) }).ToHashSet();
        foreach (var (i, edge) in layout.Edges.Index())
        {
            // The indexer throws for a node without a counterpart, which the first loop has
            // already reported.
            if (!roads.Contains((twins[edge.FromId], twins[edge.ToId], edge.Weight)))
                yield return ($"edges[{i}]", $"has no counterpart between '{twins[edge.FromId]}' and '{twins[edge.ToId]}'.");
        }
        foreach (var (i, castle) in layout.Castles.Index())
        {
            // Teams need no comparison: twins start with opposite teams, and an earlier check ties
            // each castle to its node's team. The order of the wall nodes does not matter.
            if (!Array.Exists(layout.Castles, other => other.Node == twins[castle.Node]
                && other.NormalizedOffset == -castle.NormalizedOffset
                && other.WallNormalizedOffset == -castle.WallNormalizedOffset
                && other.WallNodes.ToHashSet().SetEquals(castle.WallNodes.Select(node => twins[node]))))
                yield return ($"castles[{i}]", $"has no counterpart at '{twins[castle.Node]}': the counterpart needs the opposite offsets.");
        }
    }
}
