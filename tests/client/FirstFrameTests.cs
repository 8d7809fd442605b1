using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Tests;

public sealed class FirstFrameTests : IDisposable
{
    private const float MinAlpha = 0.02f;

    private readonly TestGame _game = new();
    private readonly List<string> _changes = [];
    private Dictionary<Graphic, string> _seen = [];
    private HashSet<Graphic> _newGraphics = [];

    [Fact]
    public void Screens_show_no_placeholder_values_in_their_first_frame()
    {
        var screens = AllScreens.Of(_game, _game.EnterHome(TestAccount.CreateRich));
        foreach (var screen in screens)
        {
            _game.Host.Drawing += FindChanges;
            screen.Open();
            _game.Run(1);
            _game.Host.Drawing -= FindChanges;
            if (_changes.Count > 0)
                Assert.Fail($"{screen.Name} first shows {string.Join(", ", _changes)}.");
            screen.Close();
            _game.Run(1);
        }
    }

    public void Dispose() => _game.Dispose();

    /// <summary>Records everything that changed or disappeared after its first frame.</summary>
    private void FindChanges()
    {
        var now = new Dictionary<Graphic, string>();
        foreach (var scene in _game.Host.Scenes)
        {
            foreach (var root in scene.Roots.Where(static root => root.Active))
                Collect(root, 1, now);
        }
        _changes.AddRange(_newGraphics
            .Where(graphic => now.GetValueOrDefault(graphic) != _seen[graphic])
            .Select(graphic => $"'{_seen[graphic]}' at {graphic.Object?.Name}"));
        _newGraphics = [.. now.Keys.Where(graphic => !_seen.ContainsKey(graphic))];
        _seen = now;
    }

    private static void Collect(SceneObject root, float alpha, Dictionary<Graphic, string> seen)
    {
        if (!root.ActiveSelf)
            return;
        if (root.Get<CanvasGroup>() is { Enabled: true } group)
            alpha *= group.Alpha;
        if (alpha < MinAlpha)
            return;
        if (root.Get<Graphic>() is { Enabled: true } graphic && graphic.Color.A * alpha > MinAlpha)
        {
            // Ignores percentages and empty bars because some bars count up from 0.
            if (graphic is Text { Content: [_, ..] and not [.., '%'] } text)
                seen[graphic] = text.Content;
            else if (graphic is Image { FillAmount: > 0 } image)
                seen[graphic] = image.Sprite?.Name ?? "nothing";
        }
        foreach (var child in root.Children)
            Collect(child, alpha, seen);
    }
}
