namespace Engine;

public sealed partial class EngineHost
{
    /// <summary>Draws chances and amounts.</summary>
    public Random Random { get; private set; } = new();

    /// <summary>Shuffles and picks, apart from <see cref="Random"/> so that neither disturbs the other's order.</summary>
    public Random PickRandom { get; private set; } = new();

    /// <summary>Makes everything that is drawn from now on repeatable.</summary>
    public void Seed(int seed)
    {
        Random = new Random(seed);
        PickRandom = new Random(~seed);
    }
}
