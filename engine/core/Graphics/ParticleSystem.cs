using System.Numerics;
using Engine.Content;
using Engine.Scenes;

namespace Engine.Graphics;

/// <summary>Throws small sprites about: dust, sparks, paper bits.</summary>
public sealed class ParticleSystem : Component, IStageItem
{
    private readonly List<Particle> _particles = [];
    private readonly Random _random = new(1);
    private float _elapsed;
    private float _pending;

    /// <summary>What a particle looks like: one picture after the other while it lives, or one of them.</summary>
    public IReadOnlyList<Sprite> Sprites { get; set; } = [];

    /// <summary>How often the pictures are played in a life.</summary>
    [AuthoredRange(0, 1000)]
    public float Rounds { get; set; } = 1;

    /// <summary>Whether each particle keeps one sprite, picked by chance.</summary>
    public bool PicksSprite { get; set; }

    /// <summary>How many appear at the start.</summary>
    [AuthoredRange(0, 10_000)]
    public int Burst { get; set; }

    /// <summary>How many appear each second.</summary>
    [AuthoredRange(0, 10_000)]
    public float Rate { get; set; }

    /// <summary>For how many seconds new ones appear.</summary>
    [AuthoredRange(0, int.MaxValue)]
    public float Duration { get; set; } = 1;

    public bool Loops { get; set; }

    /// <summary>Whether it plays as soon as it is shown.</summary>
    public bool PlaysAtOnce { get; set; } = true;

    /// <summary>The shortest and longest life in seconds.</summary>
    [AuthoredRange(0, int.MaxValue)]
    public Vector2 Life { get; set; } = new(0.5f);

    /// <summary>How far from the object they appear at most, along each axis.</summary>
    public Vector3 Room { get; set; }

    /// <summary>Units of the world a second.</summary>
    public Vector3 Velocity { get; set; }

    /// <summary>How much the velocity differs at most, along each axis.</summary>
    public Vector3 Spread { get; set; }

    /// <summary>Multiplies all movement along each axis.</summary>
    public Vector3 VelocityFactor { get; set; } = Vector3.One;

    /// <summary>How fast they gather speed downwards.</summary>
    public float Gravity { get; set; }

    /// <summary>The size at the beginning and the end of a life.</summary>
    public Vector2 Growth { get; set; } = Vector2.One;

    /// <summary>By how many degrees they are turned at most when they appear, to either side.</summary>
    public float Turn { get; set; }

    /// <summary>Degrees a second, at most, to either side.</summary>
    public float Spin { get; set; }

    public Color Color { get; set; } = Color.White;

    /// <summary>The colour at the end of a life.</summary>
    public Color EndColor { get; set; } = Color.White.WithAlpha(0);

    /// <summary>The share of a life for which the first colour stays.</summary>
    [AuthoredRange(0, 0.99)]
    public float Steady { get; set; }

    /// <summary>Colours of which each particle has one; with none they are all as they were drawn.</summary>
    public IReadOnlyList<Color> Tints { get; set; } = [];

    public int Layer { get; set; }

    /// <summary>Whether new ones still appear.</summary>
    public bool Playing { get; private set; }

    float IStageItem.Depth => Object.Position.Z;

    /// <summary>The share of particles that this machine is to show.</summary>
    private float QualityFactor => (Host.Display.Quality + 1f) / (Interface.Display.BestQuality + 1);

    /// <summary>Begins anew; what flies already goes on.</summary>
    public void Play()
    {
        Playing = true;
        (_elapsed, _pending) = (0, MathF.Ceiling(Burst * QualityFactor));
    }

    /// <summary>Lets no more appear.</summary>
    public void Stop() => Playing = false;

    /// <summary>Lets some appear at once at another place, so that one system serves all who need the same.</summary>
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
