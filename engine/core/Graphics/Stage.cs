using Engine.Content;

namespace Engine.Graphics;

/// <summary>Something that is seen in the world and stands in a layer.</summary>
public interface IStaged
{
    /// <summary>Things of higher layers cover those of lower ones; within a layer the nearer cover the farther.</summary>
    int Layer { get; }

    /// <summary>How far away it stands.</summary>
    float Depth { get; }

    /// <summary>Adds it to a picture.</summary>
    /// <param name="scale">Pixels for one unit of the world, for <see cref="Camera.Project"/>.</param>
    void Draw(DrawList picture, Camera camera, float scale);
}

/// <summary>All that is seen in the world of a host, through its cameras.</summary>
public sealed class Stage(EngineHost host)
{
    private readonly List<IStaged> _things = [];
    private ulong[] _keys = [];
    private IStaged[] _order = [];

    /// <summary>Raised with pages that will soon be drawn from.</summary>
    public event Action<TexturePage>? Expected;

    internal List<Camera> Cameras { get; } = [];

    /// <summary>Shows something from the next picture on, until it is taken away.</summary>
    public void Add(IStaged thing) => _things.Add(thing);

    public void Remove(IStaged thing) => _things.Remove(thing);

    /// <summary>Tells who draws the world what will soon be seen, so that it need not be loaded in the midst of things.</summary>
    public void Expect(Template template)
    {
        foreach (var page in template.Assets.SelectMany(static asset => asset.Parts.Prepend(asset)).OfType<Sprite>().Select(static sprite => sprite.Page).Distinct())
            Expected?.Invoke(page);
    }

    /// <summary>Painter's algorithm: adds the world to a picture, far things first.</summary>
    public void Draw(DrawList picture)
    {
        if (Cameras.Count == 0)
            return;
        var count = Sort();
        foreach (var camera in Cameras)
        {
            camera.Aim();
            Draw(picture, camera, camera.Scale, count, null);
        }
    }

    /// <summary>Adds what a camera sees of some layers to a picture, whatever the size of that is.</summary>
    public void Draw(DrawList picture, Camera camera, Predicate<int> layers)
    {
        var size = picture.Frame.Size;
        camera.Aim(size);
        Draw(picture, camera, size.Y / (2 * camera.Size), Sort(), layers);
    }

    private void Draw(DrawList picture, Camera camera, float scale, int count, Predicate<int>? layers)
    {
        for (var i = 0; i < count; i++)
        {
            if (layers?.Invoke(_order[i].Layer) == false)
                continue;
            try
            {
                _order[i].Draw(picture, camera, scale);
            }
            catch (Exception error)
            {
                host.ReportOnce(error, _order[i]);
            }
        }
    }

    private int Sort()
    {
        var count = _things.Count;
        if (_keys.Length < count)
            (_keys, _order) = (new ulong[count * 2], new IStaged[count * 2]);
        for (var i = 0; i < count; i++)
        {
            var thing = _things[i];
            _order[i] = thing;
            // What stands at the same depth keeps the order in which it came.
            _keys[i] = (ulong)(ushort)(thing.Layer - short.MinValue) << 48 | (ulong)Descending(thing.Depth) << 16 | (ushort)i;
        }
        Array.Clear(_order, count, _order.Length - count);
        Array.Sort(_keys, _order, 0, count);
        return count;
    }

    /// <summary>A whole number that is the smaller, the greater a number is.</summary>
    private static uint Descending(float number)
    {
        var bits = BitConverter.SingleToUInt32Bits(number + 0f);
        return bits >> 31 == 1 ? bits : ~bits & 0x7FFFFFFF;
    }
}

/// <summary>Gives every host its stage.</summary>
public static class StageExtensions
{
    extension(EngineHost host)
    {
        /// <summary>All that is seen in the world.</summary>
        public Stage Stage => host.Service(static host => new Stage(host));
    }
}
