using Taloran.Art.Interface;
using Taloran.Art.Interface.Drawing;

namespace Taloran.Art.Battle.Field;

/// <summary>
/// Clouds over the area that the player cannot see: dark ones inside, brighter ones along the edge. All sizes are in world units.
/// </summary>
public static class Fog
{
    private static readonly (Tone Body, Tone Light)[] Inner = [("#263456", "#41568C"), ("#22304F", "#384B7C"), ("#2B3A60", "#4A6098")];

    public static IEnumerable<Picture> Pictures =>
    [
        .. Inner.Select((tone, i) => Cloud($"fog_{i}", 1 + i * .12f, tone.Body, tone.Light)),
        .. Inner.Select((tone, i) => Cloud($"fog_edge_{i}", .92f + i * .10f, tone.Body.Mix("#3A4D7E", .8f), tone.Light.Mix("#7C93C9", .75f))),
        Picture.Centred("fog_shadow", 3.2f, 2.4f, p =>
        {
            for (var i = 0; i < 12; i++)
                p.Oval(0, 0, .80f + i * .06f, .56f + i * .045f, "#142018", .045f);
        }),
    ];

    /// <summary>An oval with a light rim at the upper left.</summary>
    private static Picture Cloud(string name, float radius, Tone body, Tone light) => Picture.Centred(name, 2.6f, 2f, p =>
    {
        p.Oval(0, 0, radius, radius * .74f, light);
        p.Oval(.05f, .09f, radius - .025f, radius * .74f - .03f, body);
    });
}
