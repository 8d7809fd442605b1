using System.Numerics;
using Engine.Graphics;
using Engine.Interface;

namespace Engine.Tests.Graphics;

public sealed class StageTests : IDisposable
{
    private const float PixelsPerUnit = 61.57f;

    private readonly EngineHost _host = new();
    private readonly Camera _camera;

    public StageTests()
    {
        var pivot = _host.Create("Pivot");
        pivot.LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitX, float.DegreesToRadians(35));
        _camera = pivot.CreateChild("Camera").Add<Camera>();
        _camera.Size = 667 / PixelsPerUnit;
        _camera.Object.LocalPosition = new Vector3(0, _camera.Size, -10);
    }

    public void Dispose() => _host.Dispose();

    [Theory]
    [InlineData(0, 0, 0, 375, 0)]
    [InlineData(2, 0, 10, 498.1f, 353)]
    [InlineData(-1, 1, 10, 313.4f, 403.5f)]
    public void Camera_converts_between_the_scene_and_the_screen_without_perspective(float x, float y, float z, float left, float bottom)
    {
        var pixel = _camera.ToScreen(new Vector3(x, y, z));

        Assert.Equal(left, pixel.X, 1f);
        Assert.Equal(bottom, pixel.Y, 1f);
        Assert.Equal(0, _camera.ToGround(pixel).Y, 4);
        Assert.Equal(y == 0 ? z : z + y / MathF.Tan(float.DegreesToRadians(35)), _camera.ToGround(pixel).Z, 2);
    }

    [Fact]
    public void Sprites_are_drawn_by_layer_and_then_from_far_to_near()
    {
        Add("near", z: 2);
        Add("far", z: 9);
        Add("flat", z: 1, layer: -1);
        Add("beyond", z: 30);
        Add("bar", z: 20, layer: 1);
        Add("hidden", z: 3).Object.ActiveSelf = false;
        Add("behind us", z: -1);

        var drawList = new DrawList();
        _host.Draw(drawList);

        var names = new[] { "near", "far", "flat", "beyond", "bar", "hidden", "behind us" };
        var order = Enumerable.Range(0, drawList.QuadCount).Select(i => names[(drawList.Vertices[4 * i].Color & 0xFF) / 10]);
        Assert.Equal(["flat", "beyond", "far", "near", "behind us", "bar"], order);

        SpriteRenderer Add(string name, float z, int layer = 0)
        {
            var target = _host.Create(name);
            target.LocalPosition = new Vector3(0, 0, z);
            var red = _host.MainScene.Roots.Count - 2;
            return (SpriteRenderer)target.Add(new SpriteRenderer { Sprite = Square, Layer = layer, Color = new Color(red * 10 / 255f, 0, 0) });
        }
    }

    [Fact]
    public void Sprite_is_mirrored_around_its_origin_instead_of_its_centre()
    {
        var target = _host.Create("Target");
        target.LocalPosition = new Vector3(0, 0, 10);
        var sprite = (SpriteRenderer)target.Add(new SpriteRenderer { Sprite = Square });

        var origin = _camera.ToScreen(target.Position);
        var straight = sprite.GetBounds(_camera);
        sprite.FlipX = true;
        var mirrored = sprite.GetBounds(_camera);

        Assert.Equal(origin.X - 0.25f * PixelsPerUnit, straight.Min.X, 0.1f);
        Assert.Equal(origin.X - 0.75f * PixelsPerUnit, mirrored.Min.X, 0.1f);
        Assert.Equal(origin.Y, mirrored.Min.Y, 0.1f);
    }

    /// <summary>A sprite that is one world unit wide and high. Its origin is on the lower edge, a quarter from the left.</summary>
    private static Sprite Square { get; } = new()
    {
        Name = "square",
        Page = new MaskPage(16),
        Pixels = new Box(Vector2.Zero, new Vector2(16)),
        Origin = new Vector2(4, 16),
        PixelsPerUnit = 16,
    };
}
