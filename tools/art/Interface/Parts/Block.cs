/*
 * Paints a button as an ink silhouette, a lip inside it and a face that leaves the lip visible at
 * the bottom. Draw and DrawPressed both start with Body, which paints these layers and returns the
 * outline of the face; they use it as a clip for their highlights or shadow. The static blocks are
 * immutable, so they can be shared freely.
 */
using Taloran.Art.Interface.Drawing;
using static Taloran.Art.Interface.Drawing.Palette;
using static Taloran.Art.Interface.Drawing.Shapes;

namespace Taloran.Art.Interface.Parts;

/// <summary>The thick block that buttons consist of.</summary>
/// <param name="Face">The colour of the upper side.</param>
/// <param name="Lip">The colour of the edge below the face.</param>
public sealed record Block(Tone Face, Tone Lip)
{
    private const float Outline = 4;

    public static readonly Block Green = new("#5BBB45", "#3C8A2D");
    public static readonly Block Orange = new("#F58B22", "#C2630F");
    public static readonly Block Blue = new("#3F8FE8", "#1F5CAB");
    public static readonly Block Red = new("#E5543F", "#9E2E1E");
    public static readonly Block Gold = new("#FFC93C", "#C8871B");
    public static readonly Block Purple = new("#A259E6", "#6B2FA8");
    public static readonly Block Wood = new("#B27A47", "#704622");
    public static readonly Block Parchment = new("#FBF0D6", "#CFAE78");
    public static readonly Block Grey = new("#9A958C", "#6E6A62");

    /// <param name="glint">Length of the white highlight at the upper left.</param>
    public void Draw(Painter p, float x, float y, float width, float height, float radius, float lip, float glint = 20)
    {
        // With a height of 100 and a lip of 10, the face spans 4 to 86 from the top, the lip shows
        // down to 96 and the ink to 100.
        var face = Body(p, x, y, width, height, radius, lip, Face);
        var (top, inner) = (y + Outline, InnerRadius(radius));
        var faceHeight = height - 2 * Outline - lip;
        using (p.Inside(face))
        {
            p.Fill(Box(x, top, width, faceHeight * .46f), White, .13f);
            p.Line(Round(x + Outline + 1.5f, top + 1.5f, width - 2 * Outline - 3, faceHeight - 3, MathF.Max(3, inner - 1.5f)), White, 3, .42f);
            // Must follow the highlight line: it repaints the lower half and so erases the line
            // there, leaving only its upper part. The box extends past the face, but the clip cuts
            // it off.
            p.Fill(Box(x, top + faceHeight * .5f, width, faceHeight), Face);
        }

        if (glint > 0)
            p.Line($"M{x + Outline + inner * .9f} {top + 6}h{glint}", White, 5, .9f);
    }

    public void DrawPressed(Painter p, float x, float y, float width, float height, float radius, float lip)
    {
        // Moves the block down and shortens it by the same amount, so the bottom edge stays in
        // place and the face keeps its height. A lip of 10 sinks by 8 and leaves 2 visible. The
        // lip must exceed 2 for the block to sink at all.
        var sunk = lip - 2;
        var face = Body(p, x, y + sunk, width, height - sunk, radius, 2, Face.Mix(Ink, .16f));
        using (p.Inside(face))
            p.Fill(Box(x, y + sunk + Outline, width, 7), Ink, .3f);
    }

    /// <summary>
    /// Takes the face colour as a parameter because a pressed block darkens it. The lip layer fills
    /// the whole inside, and the shorter face then covers all but its lower edge.
    /// </summary>
    private string Body(Painter p, float x, float y, float width, float height, float radius, float lip, Tone face)
    {
        var inner = InnerRadius(radius);
        var shape = Round(x + Outline, y + Outline, width - 2 * Outline, height - 2 * Outline - lip, inner);
        p.Fill(Round(x, y, width, height, radius), Ink);
        p.Fill(Round(x + Outline, y + Outline, width - 2 * Outline, height - 2 * Outline, inner), Lip);
        p.Fill(shape, face);
        return shape;
    }

    /// <summary>
    /// Keeps the corners of the inner layers roughly parallel to the outer ones: a radius of 20
    /// gives 17. Small radii stop at 4, so 5 gives 4 rather than 2.
    /// </summary>
    private static float InnerRadius(float radius) => MathF.Max(4, radius - Outline + 1);
}
