using Engine.Content;
using Engine.Interface;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

public sealed class RatingView : AnimatedView
{
    [Authored] private Text _stars = null!;

    public event Action? Liked;

    public int Stars { set => _stars.Content = $"You gave {value} stars."; }

    public void OnYesClick() => Liked?.Invoke();
}
