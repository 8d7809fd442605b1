using Engine.Content;
using Taloran.Client.Views.Core;

namespace Taloran.Client.Views.Common;

public sealed class RatingViewController(Template template) : CloseableViewController<RatingView>(template)
{
    private int _stars = 4;

    protected override void OnPresent()
    {
        View.Stars = _stars;
        View.Liked += AddStar;
    }

    protected override void OnDismiss() => View.Liked -= AddStar;

    private void AddStar() => View.Stars = ++_stars;
}
