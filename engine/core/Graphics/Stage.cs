using Engine.Content;

namespace Engine.Graphics;

/// <summary>Something that is seen in the world and stands in a layer.</summary>
public interface IStageItem
{
    /// <summary>Things of higher layers cover those of lower ones; within a layer the nearer cover the farther.</summary>
    int Layer { get; }

    /// <summary>How far away it stands.</summary>
    float Depth { get; }

    /// <summary>Adds it to a picture.</summary>
    /// <param name="scale">Pixels for one unit of the world, for <see cref="Camera.Project"/>.</param>
    void Draw(DrawList drawList, Camera camera, float scale);
}

/// <summary>All that is seen in the world of a host, through its cameras.</summary>
public sealed class Stage(EngineHost host)
{
    private readonly List<IStageItem> _items = [];
    private ulong[] _keys = [];
    private IStageItem[] _order = [];

    /// <summary>Raised with pages that will soon be drawn from.</summary>
    public event Action<TexturePage>? PreloadRequested;

    internal List<Camera> Cameras { get; } = [];

    /// <summary>Shows something from the next picture on, until it is taken away.</summary>
    public void Add(IStageItem item) => _items.Add(item);

    public void Remove(IStageItem item) => _items.Remove(item);

    /// <summary>Tells who draws the world what will soon be seen, so that it need not be loaded in the midst of things.</summary>
    public void Preload(Template template)
    {
        foreach (var page in template.Assets.SelectMany(static asset => asset.Dependencies.Prepend(asset)).OfType<Sprite>().Select(static sprite => sprite.Page).Distinct())
            PreloadRequested?.Invoke(page);
    }

    /// <summary>Painter's algorithm: adds the world to a picture, far things first.</summary>
    public void Draw(DrawList drawList)
    {
        if (Cameras.Count == 0)
            return;
        var count = Sort();
        foreach (var camera in Cameras)
        {
            camera.UpdateView();
            Draw(drawList, camera, camera.Scale, count, null);
        }
    }

    /// <summary>Adds what a camera sees of some layers to a picture, whatever the size of that is.</summary>
    public void Draw(DrawList drawList, Camera camera, Predicate<int> layers)
    {
        var size = drawList.Frame.Size;
        camera.UpdateView(size);
        Draw(drawList, camera, size.Y / (2 * camera.Size), Sort(), layers);
    }

    private void Draw(DrawList drawList, Camera camera, float scale, int count, Predicate<int>? layers)
    {
        for (var i = 0; i < count; i++)
        {
            if (layers?.Invoke(_order[i].Layer) == false)
                continue;
            try
            {
                _order[i].Draw(drawList, camera, scale);
            }
            catch (Exception error)
            {
                host.ReportOnce(error, _order[i]);
            }
        }
    }

    private int Sort()
    {
        var count = _items.Count;
        if (_keys.Length < count)
            (_keys, _order) = (new ulong[count * 2], new IStageItem[count * 2]);
        for (var i = 0; i < count; i++)
        {
            var item = _items[i];
            _order[i] = item;
            // What stands at the same depth keeps the order in which it came.
            _keys[i] = (ulong)(ushort)(item.Layer - short.MinValue) << 48 | (ulong)ToDescendingKey(item.Depth) << 16 | (ushort)i;
        }
        Array.Clear(_order, count, _order.Length - count);
        Array.Sort(_keys, _order, 0, count);
        return count;
    }

    /// <summary>A whole number that is the smaller, the greater a number is.</summary>
    private static uint ToDescendingKey(float number)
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
