/*
 * Checks that the troop art is complete by comparing sprite names from the atlases under
 * content/art. Names have five parts joined by underscores: troop, side, action, direction and
 * frame.
 */
using Engine.Graphics;

namespace Engine.Tests;

public sealed class TroopSpriteTests
{
    private static readonly string[] Directions = ["270", "292", "315", "338", "000", "022", "045", "067", "090"];

    [Fact]
    public void Each_troop_has_sprites_for_both_teams_and_its_shadow_in_all_directions()
    {
        var names = SpriteAtlas.LoadAll(Path.Combine(Root(), "content", "art")).SelectMany(a => a.Sprites).Select(s => s.Name).ToHashSet();

        // Home frames serve as the reference: each one demands 27 names, from three sides and nine
        // directions. The NotEmpty assertion below keeps the test from passing when no name
        // matches this pattern.
        var frames = names.Where(n => n.Contains("_home_") && n.Split('_') is [_, _, "idle" or "walk" or "attack", _, _]).ToList();
        var missing = from frame in frames
                      let parts = frame.Split('_')
                      from side in new[] { "home", "visitor", "shadow" }
                      from direction in Directions
                      let name = $"{parts[0]}_{side}_{parts[2]}_{direction}_{parts[4]}"
                      where !names.Contains(name)
                      select name;

        Assert.NotEmpty(frames);
        Assert.Empty(missing);
    }

    private static string Root()
    {
        var folder = new DirectoryInfo(AppContext.BaseDirectory);
        while (!File.Exists(Path.Combine(folder.FullName, "Taloran.slnx")))
            folder = folder.Parent ?? throw new DirectoryNotFoundException("The tests run outside the repository.");
        return folder.FullName;
    }
}
