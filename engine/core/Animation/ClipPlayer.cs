using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>Puts the parts of an object into the pose of a clip. What a clip does not touch stays as it is.</summary>
internal sealed class ClipPlayer(SceneObject root)
{
    private readonly Dictionary<string, Part> _parts = [];
    private Clip? _clip;
    private Part[] _moved = [];
    private Part[] _painted = [];

    /// <summary>Shows a moment of a clip; null brings the pose of rest back.</summary>
    public void Show(Clip? clip, float time)
    {
        if (clip != _clip)
            Change(clip);
        for (var i = 0; i < _moved.Length; i++)
            _moved[i].Set(_clip!.Tracks[i].Kind, _clip.Tracks[i].At(time));
        for (var i = 0; i < _painted.Length; i++)
            _painted[i].Paint(_clip!.Sprites[i].At(time));
    }

    private void Change(Clip? clip)
    {
        for (var i = 0; i < _moved.Length; i++)
            _moved[i].Rest(_clip!.Tracks[i].Kind);
        foreach (var part in _painted)
            part.Unpaint();
        // A clip that misses a part fails once and then shows nothing.
        (_clip, _moved, _painted) = (clip, [], []);
        if (clip == null)
            return;
        var moved = clip.Tracks.Select(track => Find(track.Part)).ToArray();
        _painted = [.. clip.Sprites.Select(track => Find(track.Part))];
        _moved = moved;
    }

    private Part Find(string name)
    {
        if (_parts.TryGetValue(name, out var known))
            return known;
        var target = name.Length == 0 ? root : root.Find(name) ?? throw Refuse(name);
        var part = new Part(target);
        _parts.Add(name, part);
        return part;
    }

    private ContentException Refuse(string part) =>
        _clip!.Refuse(_clip.ListParts().First(track => track.Part == part).Key, ClipMistakes.Describe($"'{root.Name}'", part, []));

    /// <summary>An animated object with the pose in which it was found.</summary>
    private sealed class Part(SceneObject target)
    {
        private readonly Vector3 _scale = target.LocalScale;
        private readonly Quaternion _rotation = target.LocalRotation;
        private readonly Vector2 _place = Place(target);
        private readonly bool _shown = target.ActiveSelf;
        private readonly CanvasGroup? _group = target.Get<CanvasGroup>();
        private readonly IColored? _colored = target.Get<IColored>();
        private readonly IPicture? _picture = target.Get<IPicture>();
        private readonly float _alpha = target.Get<CanvasGroup>()?.Alpha ?? target.Get<IColored>()?.Color.A ?? 1;
        private readonly Sprite? _sprite = target.Get<IPicture>()?.Sprite;

        public void Set(TrackKind kind, float value)
        {
            switch (kind)
            {
                case TrackKind.X:
                    Move(Place(target) with { X = _place.X + value });
                    break;
                case TrackKind.Y:
                    Move(Place(target) with { Y = _place.Y + value });
                    break;
                case TrackKind.Turn:
                    target.LocalRotation = _rotation * Quaternion.CreateFromAxisAngle(Vector3.UnitZ, float.DegreesToRadians(value));
                    break;
                case TrackKind.ScaleX:
                    target.LocalScale = target.LocalScale with { X = _scale.X * value };
                    break;
                case TrackKind.ScaleY:
                    target.LocalScale = target.LocalScale with { Y = _scale.Y * value };
                    break;
                case TrackKind.Alpha when _group != null:
                    _group.Alpha = _alpha * value;
                    break;
                case TrackKind.Alpha when _colored != null:
                    _colored.Color = _colored.Color.WithAlpha(_alpha * value);
                    break;
                case TrackKind.Shown:
                    target.ActiveSelf = value >= 0.5f;
                    break;
            }
        }

        public void Rest(TrackKind kind) => Set(kind, kind switch
        {
            TrackKind.X or TrackKind.Y or TrackKind.Turn => 0,
            TrackKind.Shown => _shown ? 1 : 0,
            _ => 1,
        });

        public void Paint(Sprite sprite)
        {
            if (_picture != null)
                _picture.Sprite = sprite;
        }

        public void Unpaint()
        {
            if (_picture != null)
                _picture.Sprite = _sprite;
        }

        // An area keeps its distance from what it hangs on when the screen changes.
        private static Vector2 Place(SceneObject target) => target.Rectangle?.Offset ?? new Vector2(target.LocalPosition.X, target.LocalPosition.Y);

        private void Move(Vector2 place)
        {
            if (target.Rectangle is { } rectangle)
                rectangle.Offset = place;
            else
                target.LocalPosition = new Vector3(place, target.LocalPosition.Z);
        }
    }
}
