using Taloran.Art.Interface.Drawing;

namespace Taloran.Art.Interface.People;

/// <summary>The colours of one side of a battle.</summary>
public sealed record Livery(Tone Main, Tone Light, Tone Dark)
{
    public static readonly Livery Home = new(Palette.Blue, Palette.BlueLight, Palette.BlueDark);
    public static readonly Livery Visitor = new(Palette.Red, "#FF9076", "#8C2416");
}
