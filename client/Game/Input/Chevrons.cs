using System.Numerics;
using Engine;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;

namespace Taloran.Client.Game.Input;

/// <summary>Fills its area with chevrons that move upwards.</summary>
public sealed class Chevrons : Element
{
    private readonly List<Image> _images = [];

    [Authored]
    private Sprite _sprite = null!;

    [Authored]
    private Color _color;

    /// <summary>The distance from one chevron to the next, in the same unit as the height of the area.</summary>
    [Authored, AuthoredRange(0.01, 1000)]
    private float _distance;

    /// <summary>The speed: how many chevrons pass a point per second.</summary>
    [Authored]
    private float _speed;

    protected override void OnAnimate()
    {
        var (height, shown) = (Rectangle.Size.Y, 0);
        for (var y = (float)(Host.Time * _speed % 1) * _distance; y < height; y += _distance)
        {
            if (shown == _images.Count)
                _images.Add(Add());
            var image = _images[shown++];
            image.Object.ActiveSelf = true;
            image.Rectangle.Offset = new Vector2(0, y);
            image.Color = _color.WithAlpha(_color.A * Math.Min(Math.Min(y, height - y) / _distance, 1));
        }
        for (; shown < _images.Count; shown++)
            _images[shown].Object.ActiveSelf = false;
    }

    private Image Add()
    {
        var image = (Image)Object.CreateChild("Chevron").Add(new Image { Sprite = _sprite, ReceivesHits = false });
        (image.Rectangle.AnchorMin, image.Rectangle.AnchorMax) = (new Vector2(0.5f, 0), new Vector2(0.5f, 0));
        return image;
    }
}
