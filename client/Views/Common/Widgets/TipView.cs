using Engine.Content;
using Engine.Interface;
using Taloran.Client.Data;
using Taloran.Shared.Util;

namespace Taloran.Client.Views.Common;

/// <summary>Shows a random tip.</summary>
public sealed class TipView : Element
{
    [Authored]
    private Text _label = null!;

    protected override void OnCreated()
    {
        if (ClientDatasets.Instance.Tips.RandomElement() is { } tip)
            _label.Markup = tip;
        else
            Object.ActiveSelf = false;
    }
}
