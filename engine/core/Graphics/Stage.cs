using Engine.Content;

namespace Engine.Graphics;

/// <summary>Something visible in the world.</summary>
public interface IStageItem
{
    /// <summary>Items in higher layers cover those in lower ones. Within a layer, nearer items cover those farther away.</summary>
    int Layer { get; }

    /// <summary>The position from front to back. Within a layer, items with a greater depth are drawn first.</summary>
    float Depth { get; }

    /// <summary>Adds the item to an image.</summary>
    /// <param name="scale">The number of pixels per world unit, for <see cref="Camera.Project"/>.</param>
    void Draw(DrawList drawList, Camera camera, float scale);
}

/// <summary>Everything that the cameras of a host can see in its world.</summary>
public sealed class Stage(EngineHost host)
{
    private readonly List<IStageItem> _items = [];
    private ulong[] _keys = [];
    private IStageItem[] _order = [];

    /// <summary>Raised for texture pages that will soon be needed.</summary>
    public event Action<TexturePage>? PreloadRequested;

    internal List<Camera> Cameras { get; } = [];

    /// <summary>Shows an item until it is removed.</summary>
    public void Add(IStageItem item) => _items.Add(item);

    public void Remove(IStageItem item) => _items.Remove(item);

    /// <summary>Requests the texture pages of a template in advance so that loading them later does not interrupt the game.</summary>
    public void Preload(Template template)
    {
        var assets = template.Assets.SelectMany(static asset => asset.Dependencies.Prepend(asset));
        foreach (var page in assets.OfType<Sprite>().Select(static sprite => sprite.Page).Distinct())
            PreloadRequested?.Invoke(page);
    }

    /// <summary>Painter's algorithm: draws the world from back to front.</summary>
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

    /// <summary>Draws only the given layers, as a camera sees them. The image can have any size.</summary>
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
            // Items at the same depth keep the order in which they were added.
            _keys[i] = (ulong)(ushort)(item.Layer - short.MinValue) << 48 | (ulong)ToDescendingKey(item.Depth) << 16 | (ushort)i;
        }
        Array.Clear(_order, count, _order.Length - count);
        Array.Sort(_keys, _order, 0, count);
        return count;
    }

    /// <summary>Converts a number to an integer with the opposite sort order.</summary>
    private static uint ToDescendingKey(float number)
    {
        var bits = BitConverter.SingleToUInt32Bits(number + 0f);
        return bits >> 31 == 1 ? bits : ~bits & 0x7FFFFFFF;
    }
}

/// <summary>Adds the stage to <see cref="EngineHost"/>.</summary>
public static class StageExtensions
{
    extension(EngineHost host)
    {
        public Stage Stage => host.Service(static host => new Stage(host));
    }
}
