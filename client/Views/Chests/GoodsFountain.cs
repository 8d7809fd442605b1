using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Tweens;

namespace Taloran.Client.Views.Chests;

/// <summary>Throws coins and gems into the air and lets them fall off the screen.</summary>
public sealed class GoodsFountain : Element
{
    private const int Amount = 44;
    private const float Size = 64;
    private const float Width = 1000;
    private const float Depth = 1100;

    [Authored]
    private Sprite[] _goods = [];

    public void Play()
    {
        for (var i = 0; i < Amount; i++)
        {
            var piece = Object.CreateChild("Piece");
            piece.Add(new Image { Sprite = _goods[i % _goods.Length], ReceivesHits = false, KeepsProportions = true });
            piece.Rectangle!.Size = new Vector2(Size * Random(0.7f, 1.1f));
            var time = Random(0.9f, 1.5f);
            piece.Jump(new Vector3(Random(-Width, Width), -Depth, 0), Random(400, 1300), time).With(Ease.Linear).After(i * 0.008f).Then(() => piece.Destroy());
            piece.TweenRotation(Quaternion.CreateFromAxisAngle(Vector3.UnitZ, Random(-3, 3)), time);
        }
    }

    private float Random(float from, float to) => float.Lerp(from, to, Host.Random.NextSingle());
}
