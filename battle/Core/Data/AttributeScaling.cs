namespace Taloran.Shared.Game.Data;

internal static class AttributeScaling
{
    /// <summary>Multiplies a whole number in single precision and rounds down.</summary>
    public static int Scale(this int value, float factor) => (int)MathF.Floor(value * factor);
}
