using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>Emits small sprites, such as dust, sparks or confetti.</summary>
public sealed class ParticleSystem : Component, IStageItem
{
    private readonly List<Particle> _particles = [];
    private readonly Random _random = new(1);
    private float _elapsed;
    private float _pending;

    /// <summary>The sprites that each particle shows one after another. With <see cref="PicksSprite"/>, it only shows one.</summary>
    public IReadOnlyList<Sprite> Sprites { get; set; } = [];

    /// <summary>How many times a particle plays its sprites during its lifetime.</summary>
    [AuthoredRange(0, 1000)]
    public float Rounds { get; set; } = 1;

    /// <summary>Whether each particle shows a single sprite, picked at random.</summary>
    public bool PicksSprite { get; set; }

    /// <summary>The number of particles that appear together at the start. Lower graphics quality reduces it.</summary>
    [AuthoredRange(0, 10_000)]
    public int Burst { get; set; }

    /// <summary>The number of new particles per second. Lower graphics quality reduces it.</summary>
    [AuthoredRange(0, 10_000)]
    public float Rate { get; set; }

    /// <summary>The number of seconds until the system stops emitting or, with <see cref="Loops"/>, starts again.</summary>
    [AuthoredRange(0, int.MaxValue)]
    public float Duration { get; set; } = 1;

    public bool Loops { get; set; }

    /// <summary>Whether the system starts as soon as it is enabled.</summary>
    public bool PlaysAtOnce { get; set; } = true;

    /// <summary>The minimum and maximum lifetime of a particle in seconds.</summary>
    [AuthoredRange(0, int.MaxValue)]
    public Vector2 Life { get; set; } = new(0.5f);

    /// <summary>The maximum distance from the object at which particles appear, along each axis.</summary>
    public Vector3 Room { get; set; }

    /// <summary>The initial velocity in world units per second.</summary>
    public Vector3 Velocity { get; set; }

    /// <summary>The maximum random change to the velocity, along each axis.</summary>
    public Vector3 Spread { get; set; }

    /// <summary>A factor for all movement along each axis.</summary>
    public Vector3 VelocityFactor { get; set; } = Vector3.One;

    /// <summary>The downward acceleration.</summary>
    public float Gravity { get; set; }

    /// <summary>The scale at the beginning and end of a particle's lifetime.</summary>
    public Vector2 Growth { get; set; } = Vector2.One;

    /// <summary>The maximum random rotation of a new particle, in degrees to either side.</summary>
    public float Turn { get; set; }

    /// <summary>The maximum random rotation speed, in degrees per second to either side.</summary>
    public float Spin { get; set; }

    public Color Color { get; set; } = Color.White;

    /// <summary>The colour at the end of a particle's lifetime.</summary>
    public Color EndColor { get; set; } = Color.White.WithAlpha(0);

    /// <summary>The fraction of its lifetime during which a particle keeps its first colour.</summary>
    [AuthoredRange(0, 0.99)]
    public float Steady { get; set; }

    /// <summary>Each particle is tinted with one of these colours, picked at random. If there are none, it is not tinted.</summary>
    public IReadOnlyList<Color> Tints { get; set; } = [];

    public int Layer { get; set; }

    /// <summary>Whether new particles still appear.</summary>
    public bool Playing { get; private set; }

    float IStageItem.Depth => Object.Position.Z;

    /// <summary>The fraction of particles to show at the current graphics quality.</summary>
    private float QualityFactor => (Host.Display.Quality + 1f) / (Interface.Display.BestQuality + 1);

    /// <summary>Starts from the beginning. Existing particles stay.</summary>
    public void Play()
    {
        Playing = true;
        (_elapsed, _pending) = (0, MathF.Ceiling(Burst * QualityFactor));
    }

    /// <summary>Stops emitting new particles.</summary>
    public void Stop() => Playing = false;

    /// <summary>Emits particles at the given position so that many objects can share one system.</summary>
    public void Emit(Vector3 position, int count)
    {
        for (var i = 0; i < count; i++)
            _particles.Add(CreateParticle(position));
    }

    void IStageItem.Draw(DrawList drawList, Camera camera, float scale)
    {
        foreach (var particle in _particles)
        {
            var fraction = particle.Age / particle.Life;
            var sprite = Sprites[PicksSprite ? particle.Sprite : (int)(fraction * Rounds * Sprites.Count) % Sprites.Count];
            var color = Color.Lerp(Color, EndColor, Math.Max(fraction - Steady, 0) / (1 - Steady));
            if (Tints.Count > 0)
                color *= Tints[particle.Tint];
            var size = float.Lerp(Growth.X, Growth.Y, fraction) * scale / sprite.PixelsPerUnit * Object.Scale.X;
            var position = camera.Project(particle.Position, scale);
            var (sin, cos) = MathF.SinCos(particle.Angle);
            var pen = new Pen(drawList, new Matrix3x2(cos * size, sin * size, -sin * size, cos * size, position.X, position.Y), 1, scale);
            var (origin, pixels) = (sprite.Origin, sprite.Pixels.Size);
            pen.Add(sprite.Page, new Box(new Vector2(-origin.X, origin.Y - pixels.Y), new Vector2(pixels.X - origin.X, origin.Y)), sprite.Area, color);
        }
    }

    protected internal override void OnEnabled()
    {
        Host.Stage.Add(this);
        if (PlaysAtOnce)
            Play();
    }

    protected internal override void OnDisabled()
    {
        Host.Stage.Remove(this);
        _particles.Clear();
        Playing = false;
    }

    protected internal override void OnFrame()
    {
        var time = Host.FrameTime;
        for (var i = _particles.Count - 1; i >= 0; i--)
        {
            var particle = _particles[i];
            particle.Age += time;
            if (particle.Age >= particle.Life)
            {
                _particles.RemoveAt(i);
                continue;
            }
            particle.Velocity.Y -= Gravity * time;
            particle.Position += particle.Velocity * VelocityFactor * time;
            particle.Angle += particle.Spin * time;
            _particles[i] = particle;
        }
        if (!Playing || Sprites.Count == 0)
            return;
        _elapsed += time;
        _pending += Rate * QualityFactor * time;
        Emit(Object.Position, (int)_pending);
        _pending -= (int)_pending;
        if (_elapsed < Duration)
            return;
        if (Loops)
            Play();
        else
            Stop();
    }

    private Particle CreateParticle(Vector3 position) => new()
    {
        Position = position + Room * GetRandomOffset(),
        Velocity = Velocity + Spread * GetRandomOffset(),
        Life = float.Lerp(Life.X, Life.Y, _random.NextSingle()),
        Angle = float.DegreesToRadians(Turn) * GetRandomOffset().X,
        Spin = float.DegreesToRadians(Spin) * GetRandomOffset().X,
        Sprite = _random.Next(Sprites.Count),
        Tint = _random.Next(Tints.Count),
    };

    private Vector3 GetRandomOffset() => new Vector3(_random.NextSingle(), _random.NextSingle(), _random.NextSingle()) * 2 - Vector3.One;

    private struct Particle
    {
        public Vector3 Position;
        public Vector3 Velocity;
        public float Age;
        public float Life;
        public float Angle;
        public float Spin;
        public int Sprite;
        public int Tint;
    }
}
