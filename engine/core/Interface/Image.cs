using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>How much of an image is shown, from empty to full.</summary>
public enum FillMode
{
    None,
    FromLeft,
    FromRight,
    FromBottom,
    FromTop,
    /// <summary>Around the middle, from twelve o'clock on.</summary>
    Clockwise,
}

/// <summary>Shows a sprite, or a plain colour without one.</summary>
public sealed class Image : Graphic
{
    /// <summary>What is shown; an area without a size takes that of its first sprite.</summary>
    public Sprite? Sprite
    {
        get;
        set
        {
            field = value;
            TakeSize();
        }
    }

    public FillMode FillMode { get; set; }

    /// <summary>The share that is shown, from 0 to 1, when the image has a fill mode.</summary>
    public float FillAmount { get; set; } = 1;

    /// <summary>Whether the sprite keeps its proportions and is centred in the area.</summary>
    public bool KeepsProportions { get; set; }

    /// <summary>Gives the area the size that the sprite was drawn for.</summary>
    public void UseNativeSize()
    {
        if (Sprite != null)
            Rectangle.Size = Sprite.Size;
    }

    internal override void Attach(SceneObject owner)
    {
        base.Attach(owner);
        TakeSize();
    }

    internal override void Draw(in Pen pen)
    {
        var area = Rectangle.Area;
        var share = Math.Clamp(FillAmount, 0, 1);
        if (FillMode != FillMode.None && share <= 0)
            return;
        if (Sprite == null)
        {
            pen.Fill(Filled(area, share), Color);
            return;
        }
        if (KeepsProportions)
        {
            var half = Sprite.Size * Math.Min(area.Size.X / Sprite.Size.X, area.Size.Y / Sprite.Size.Y) / 2;
            area = new Box(area.Centre - half, area.Centre + half);
        }
        if (FillMode == FillMode.Clockwise && share < 1)
            DrawSector(pen, Sprite, area, share);
        else if (Sprite.Cuts is { } cuts)
            DrawNine(pen, Sprite, cuts, area, Filled(area, share));
        else
            DrawPart(pen, Sprite, area, Sprite.Area, Filled(area, share));
    }

    private void TakeSize()
    {
        if (Sprite != null && Object?.Rectangle is { } area && area.SizeOffset == Vector2.Zero && area.AnchorMin == area.AnchorMax)
            area.SizeOffset = Sprite.Size;
    }

    private Box Filled(in Box area, float share) => FillMode switch
    {
        FillMode.FromLeft => area with { Max = new Vector2(area.Min.X + area.Size.X * share, area.Max.Y) },
        FillMode.FromRight => area with { Min = new Vector2(area.Max.X - area.Size.X * share, area.Min.Y) },
        FillMode.FromBottom => area with { Max = new Vector2(area.Max.X, area.Min.Y + area.Size.Y * share) },
        FillMode.FromTop => area with { Min = new Vector2(area.Min.X, area.Max.Y - area.Size.Y * share) },
        _ => area,
    };

    /// <summary>Keeps the corners' size, stretches the edges between them one way and the middle both ways.</summary>
    private void DrawNine(in Pen pen, Sprite sprite, Cuts cuts, in Box area, in Box shown)
    {
        // An area smaller than the corners squeezes them.
        var squeeze = Vector2.Min(Vector2.One, area.Size * sprite.Unit / Vector2.Max(new Vector2(cuts.Left + cuts.Right, cuts.Top + cuts.Bottom), new Vector2(0.001f)));
        var scale = new Vector2(Math.Min(squeeze.X, squeeze.Y)) / sprite.Unit;
        var page = new Vector2(sprite.Page.Width, sprite.Page.Height);
        ReadOnlySpan<float> x = [area.Min.X, area.Min.X + cuts.Left * scale.X, area.Max.X - cuts.Right * scale.X, area.Max.X];
        ReadOnlySpan<float> y = [area.Max.Y, area.Max.Y - cuts.Top * scale.Y, area.Min.Y + cuts.Bottom * scale.Y, area.Min.Y];
        ReadOnlySpan<float> u = [sprite.Area.Min.X, sprite.Area.Min.X + cuts.Left / page.X, sprite.Area.Max.X - cuts.Right / page.X, sprite.Area.Max.X];
        ReadOnlySpan<float> v = [sprite.Area.Min.Y, sprite.Area.Min.Y + cuts.Top / page.Y, sprite.Area.Max.Y - cuts.Bottom / page.Y, sprite.Area.Max.Y];
        for (var row = 0; row < 3; row++)
        {
            for (var column = 0; column < 3; column++)
                DrawPart(pen, sprite, new Box(new Vector2(x[column], y[row + 1]), new Vector2(x[column + 1], y[row])), new Box(new Vector2(u[column], v[row]), new Vector2(u[column + 1], v[row + 1])), shown);
        }
    }

    private void DrawPart(in Pen pen, Sprite sprite, in Box place, in Box part, in Box shown)
    {
        var seen = place.Intersect(shown);
        if (seen.Empty)
            return;
        var scale = part.Size / place.Size;
        var (low, high) = (seen.Min - place.Min, place.Max - seen.Max);
        var seenPart = new Box(part.Min + new Vector2(low.X, high.Y) * scale, part.Max - new Vector2(high.X, low.Y) * scale);
        pen.Add(sprite.Page, seen, seenPart, Color);
    }

    private void DrawSector(in Pen pen, Sprite sprite, in Box area, float share)
    {
        // The corners of the square lie at eighths of the way round.
        ReadOnlySpan<Vector2> edge = [new(0.5f, 1), new(1, 1), new(1, 0), new(0, 0), new(0, 1), new(0.5f, 1)];
        ReadOnlySpan<float> at = [0, 0.125f, 0.375f, 0.625f, 0.875f, 1];
        Span<Vector2> corners = stackalloc Vector2[7];
        Span<Vector2> parts = stackalloc Vector2[7];
        var color = DrawList.Pack(Color, pen.Opacity);
        // Half a disc at a time stays convex.
        for (var from = 0f; from < share; from += 0.5f)
        {
            var to = Math.Min(from + 0.5f, share);
            var count = 0;
            Put(new Vector2(0.5f), area, corners, parts, ref count);
            Put(OnEdge(from), area, corners, parts, ref count);
            for (var i = 0; i < at.Length; i++)
            {
                if (at[i] > from && at[i] < to)
                    Put(edge[i], area, corners, parts, ref count);
            }
            Put(OnEdge(to), area, corners, parts, ref count);
            pen.Add(sprite.Page, corners[..count], parts[..count], color);
        }

        void Put(Vector2 point, in Box place, Span<Vector2> corners, Span<Vector2> parts, ref int count)
        {
            corners[count] = place.At(point);
            parts[count++] = sprite.Area.At(new Vector2(point.X, 1 - point.Y));
        }

        static Vector2 OnEdge(float share)
        {
            var angle = share * MathF.Tau;
            var way = new Vector2(MathF.Sin(angle), MathF.Cos(angle));
            return new Vector2(0.5f) + way * (0.5f / Math.Max(Math.Abs(way.X), Math.Abs(way.Y)));
        }
    }
}
