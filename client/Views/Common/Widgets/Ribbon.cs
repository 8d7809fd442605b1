using Engine.Content;
using Engine.Interface;

namespace Taloran.Client.Views.Common;

/// <summary>Widens a ribbon if its title is long.</summary>
public sealed class Ribbon : Element
{
    [Authored]
    private Text _title = null!;

    private string? _fittedTitle;
    private float _minWidth;

    public float Widest { get; set; }

    protected override void OnCreated() => _minWidth = Rectangle.Width;

    protected override void OnLateFrame()
    {
        if (_title.Content == _fittedTitle)
            return;
        _fittedTitle = _title.Content;
        var margin = Rectangle.Width - _title.Rectangle.Size.X;
        // Measures the title at its natural width.
        _title.FitsWidth = true;
        var width = _title.Extent.X + margin;
        _title.FitsWidth = false;
        Rectangle.Width = Math.Clamp(width, _minWidth, Math.Max(_minWidth, Widest));
    }
}
