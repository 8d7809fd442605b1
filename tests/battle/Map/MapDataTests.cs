using Engine.Content;
using Taloran.Shared.Game.Data;

namespace Taloran.Battle.Tests.Map;

public class MapDataTests
{
    private const string Layout = """
        { "type": "MapLayoutData", "Ford": {
          "slots": [[0.1, 0.01]],
          "nodes": [
            { "id": "a", "normalizedPosition": [0.1, -0.3], "initialTeam": "Home" },
            { "id": "b", "normalizedPosition": [0, 0], "resources": ["Gold"] },
            { "id": "c", "normalizedPosition": [-0.1, 0.3], "initialTeam": "Visitor" } ],
          "edges": [{ "fromId": "a", "toId": "b", "weight": 10 }, { "fromId": "c", "toId": "b", "weight": 10 }],
          "castles": [{ "team": "Home", "node": "a", "wallNodes": ["a"] }, { "team": "Visitor", "node": "c", "wallNodes": ["c"] }] } }
        """;

    [Theory]
    [InlineData("\"id\": \"c\"", "\"id\": \"a\"", "nodes[2].id': there is already a node 'a'")]
    [InlineData("\"toId\": \"b\"", "\"toId\": \"d\"", "edges[0].toId': there is no node 'd'")]
    [InlineData("\"wallNodes\": [\"c\"]", "\"wallNodes\": [\"d\"]", "castles[1].wallNodes[0]': there is no node 'd'")]
    [InlineData("\"team\": \"Visitor\"", "\"team\": \"Home\"", "castles': Home needs one castle")]
    [InlineData("\"fromId\": \"c\"", "\"fromId\": \"a\"", "nodes[2]': no road leads to 'c'")]
    [InlineData("\"edges\": [", "\"edges\": [{ \"fromId\": \"b\", \"toId\": \"a\" }, ", "edges[1]': 'a' and 'b' are already connected")]
    [InlineData("[0.1, 0.01]", "[0.1, 0.06]", "slots[0]': is outside the conquest radius of 'Terrain'")]
    [InlineData("[-0.1, 0.3]", "[0.1, 0.3]", "nodes[0]': 'a' has no counterpart")]
    [InlineData("\"toId\": \"b\", \"weight\": 10", "\"toId\": \"b\", \"weight\": 9", "edges[0]': has no counterpart between 'c' and 'b'")]
    [InlineData("\"node\": \"c\"", "\"node\": \"a\"", "castles[1].node': Visitor's castle and walls must be on its own terrain, but the 'initialTeam' of 'a' is Home.")]
    [InlineData("\"wallNodes\": [\"c\"]", "\"wallNodes\": [\"b\"]", "castles[1].wallNodes[0]': Visitor's castle and walls must be on its own terrain, but the 'initialTeam' of 'b' is None.")]
    [InlineData("\"wallNodes\": [\"c\"]", "\"normalizedOffset\": [0, 0.01], \"wallNodes\": [\"c\"]", "castles[0]': has no counterpart at 'c'")]
    [InlineData("\"edges\": [", "\"edges\": [{ \"fromId\": \"c\", \"toId\": \"a\" }, ", "edges[0]': the road between 'a' and 'c' leads through 'b'")]
    [InlineData("\"weight\": 10", "\"weight\": 0", "edges[0].weight': 0 is not between")]
    public void Error_for_an_invalid_map_layout_names_the_key_and_the_problem(string valid, string invalid, string message)
    {
        Assert.Equal(3, Load(Layout).Graph.Nodes.Count);

        var error = Assert.Throws<ContentException>(() => Load(ReplaceFirst(valid, invalid)));

        Assert.Contains($", key '{message}", error.Message);
    }

    private static MapData Load(string layout) => ContentLibrary.Parse(
        [
            layout,
            """{ "type": "MapData", "ford": { "title": "Ford", "arena": 1, "skin": "meadow", "terrain": "Terrain", "layout": "Ford" } }""",
            """{ "type": "MapSkinData", "meadow": { "water": "#4fb7c8" } }""",
            """{ "type": "TerrainData", "Terrain": { "prefab": "Terrain", "conquestRadius": 2 } }""",
            """<Template name="Terrain"><TerrainEntity /></Template>""",
        ],
        typeof(MapData).Assembly).Get<MapData>("ford");

    private static string ReplaceFirst(string old, string replacement)
    {
        var start = Layout.IndexOf(old, StringComparison.Ordinal);
        return Layout[..start] + replacement + Layout[(start + old.Length)..];
    }
}
