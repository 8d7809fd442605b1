using System.Numerics;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Scenes;

namespace Engine.Animation;

/// <summary>
/// Applies clips to an object and its descendants. Before a new clip starts, everything that the previous clip animated returns to its
/// rest pose.
/// </summary>
internal sealed class ClipPlayer(SceneObject root)
{
    private readonly Dictionary<string, Part> _parts = [];
    private Clip? _clip;
    private Part[] _trackParts = [];
    private Part[] _spriteParts = [];

    /// <summary>Shows a clip at the given time in seconds. Null restores the rest pose.</summary>
    public void Show(Clip? clip, float time)
    {
        if (clip != _clip)
            Change(clip);
        for (var i = 0; i < _trackParts.Length; i++)
            _trackParts[i].Set(_clip!.Tracks[i].Kind, _clip.Tracks[i].At(time));
        for (var i = 0; i < _spriteParts.Length; i++)
            _spriteParts[i].SetSprite(_clip!.Sprites[i].At(time));
    }

    private void Change(Clip? clip)
    {
        for (var i = 0; i < _trackParts.Length; i++)
            _trackParts[i].Reset(_clip!.Tracks[i].Kind);
        foreach (var part in _spriteParts)
            part.ResetSprite();
        // Sets the clip before finding its parts. Otherwise, a missing part would cause an exception in every frame instead of only one.
        (_clip, _trackParts, _spriteParts) = (clip, [], []);
        if (clip == null)
            return;
        var trackParts = clip.Tracks.Select(track => Find(track.Part)).ToArray();
        _spriteParts = [.. clip.Sprites.Select(track => Find(track.Part))];
        _trackParts = trackParts;
    }

    private Part Find(string name)
    {
        if (_parts.TryGetValue(name, out var known))
            return known;
        var target = name.Length == 0 ? root : root.Find(name) ?? throw CreateError(name);
        var part = new Part(target);
        _parts.Add(name, part);
        return part;
    }

    private ContentException CreateError(string part) =>
        _clip!.CreateError(_clip.ListParts().First(track => track.Part == part).Key, ClipMistakes.DescribeMissingPart($"'{root.Name}'", part, []));

    /// <summary>An animated object and its rest pose, which is the pose it had when a clip first used it.</summary>
    private sealed class Part(SceneObject target)
    {
        private readonly Vector3 _scale = target.LocalScale;
        private readonly Quaternion _rotation = target.LocalRotation;
        private readonly Vector2 _position = GetPosition(target);
        private readonly bool _active = target.ActiveSelf;
        private readonly CanvasGroup? _group = target.Get<CanvasGroup>();
        private readonly IColored? _colored = target.Get<IColored>();
        private readonly ISpriteComponent? _spriteComponent = target.Get<ISpriteComponent>();
        private readonly float _alpha = target.Get<CanvasGroup>()?.Alpha ?? target.Get<IColored>()?.Color.A ?? 1;
        private readonly Sprite? _sprite = target.Get<ISpriteComponent>()?.Sprite;

        public void Set(TrackKind kind, float value)
        {
            switch (kind)
            {
                case TrackKind.X:
                    Move(GetPosition(target) with { X = _position.X + value });
                    break;
                case TrackKind.Y:
                    Move(GetPosition(target) with { Y = _position.Y + value });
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

        public void Reset(TrackKind kind) => Set(kind, kind switch
        {
            TrackKind.X or TrackKind.Y or TrackKind.Turn => 0,
            TrackKind.Shown => _active ? 1 : 0,
            _ => 1,
        });

        public void SetSprite(Sprite sprite)
        {
            if (_spriteComponent != null)
                _spriteComponent.Sprite = sprite;
        }

        public void ResetSprite()
        {
            if (_spriteComponent != null)
                _spriteComponent.Sprite = _sprite;
        }

        // Interface elements use the offset from their anchor, which stays the same when the screen size changes.
        private static Vector2 GetPosition(SceneObject target) => target.Rectangle?.Offset ?? new Vector2(target.LocalPosition.X, target.LocalPosition.Y);

        private void Move(Vector2 position)
        {
            if (target.Rectangle is { } rectangle)
                rectangle.Offset = position;
            else
                target.LocalPosition = new Vector3(position, target.LocalPosition.Z);
        }
    }
}
