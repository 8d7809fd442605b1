using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>All that lies on the screen of a host: lays it out, draws it and finds what lies under a point.</summary>
public sealed class InterfaceRoot
{
    private readonly List<Canvas> _sortedCanvases = [];
    private readonly List<Graphic> _hits = [];

    internal InterfaceRoot(EngineHost host)
    {
        Host = host;
        Pointer = new Pointer(this);
        host.ReadingInput += Pointer.Update;
        host.Arranging += Arrange;
    }

    public EngineHost Host { get; }

    /// <summary>Mouse and touch as one pointer.</summary>
    public Pointer Pointer { get; }

    /// <summary>The component that takes what is typed, or null.</summary>
    public ITextInputTarget? Focus { get; private set; }

    /// <summary>Raised with the name of a key that went down, such as "F5" or "R", while nobody takes what is typed.</summary>
    public event Action<string>? KeyPressed;

    /// <summary>The shown canvases, in the order in which they came.</summary>
    internal List<Canvas> Canvases { get; } = [];

    internal List<Layout> Layouts { get; } = [];

    /// <summary>Who has the focus, unless something has come to lie over it, such as a message: then keys are for that.</summary>
    private ITextInputTarget? TypingTarget => Focus is Element element && IsCovered(element) ? null : Focus;

    /// <summary>Brings all rows, columns and grids in line with their contents; runs by itself before every drawing.</summary>
    public void Arrange()
    {
        // What lies inside came last, and sizes pass from the inside out; a few rounds settle what was moved about.
        for (var round = 0; round < 4; round++)
        {
            var changed = false;
            for (var i = Layouts.Count - 1; i >= 0; i--)
                changed |= Arrange(Layouts[i]);
            if (!changed)
                return;
        }
    }

    /// <summary>Adds all canvases to a picture, lowest first.</summary>
    public void Draw(DrawList drawList)
    {
        foreach (var canvas in SortCanvases())
            CanvasPainter.Draw(drawList, canvas, Matrix3x2.Identity, Host.Display.Scale);
    }

    /// <summary>Hit testing: finds everything under a point that is in the way of the pointer, topmost first.</summary>
    public void HitTest(Vector2 point, List<Graphic> hits)
    {
        hits.Clear();
        foreach (var canvas in SortCanvases())
        {
            if (!IgnoresHits(canvas.Object))
                HitTest(point, canvas.Object, canvas, hits);
        }
        hits.Reverse();
    }

    /// <summary>The topmost thing under a point, or null.</summary>
    public Graphic? HitTest(Vector2 point)
    {
        HitTest(point, _hits);
        return _hits.Count > 0 ? _hits[0] : null;
    }

    /// <summary>Lets a component take what is typed; null takes it from the one that has it.</summary>
    public void SetFocus(ITextInputTarget? target)
    {
        if (Focus == target)
            return;
        var previous = Focus;
        Focus = target;
        Call(previous, static f => f.OnFocusLost());
    }

    /// <summary>Gives typed text to the component that has the focus.</summary>
    public void Type(string text) => Call(TypingTarget, f => f.OnTyped(text));

    /// <summary>Gives a key to the component that has the focus.</summary>
    public void PressEditKey(EditKey key) => Call(TypingTarget, f => f.OnKey(key));

    /// <summary>Tells who follows keys that one went down, unless it writes something.</summary>
    public void PressKey(string name)
    {
        if (TypingTarget.Exists() && name != nameof(EditKey.Escape))
            return;
        Host.Raise(KeyPressed, name, this);
    }

    private bool IsCovered(Element element)
    {
        if (element.Destroyed || HitTest(element.Rectangle.Bounds.Centre)?.Object is not { } hit)
            return false;
        return !IsSelfOrAncestor(hit, element.Object) && !IsSelfOrAncestor(element.Object, hit);
    }

    private static bool IsSelfOrAncestor(SceneObject target, SceneObject? other)
    {
        while (other != null && other != target)
            other = other.Parent;
        return other != null;
    }

    private bool Arrange(Layout layout)
    {
        try
        {
            return layout.Arrange();
        }
        catch (Exception error)
        {
            Host.ReportOnce(error, layout);
            return false;
        }
    }

    private void Call(ITextInputTarget? target, Action<ITextInputTarget> call)
    {
        if (!target.Exists())
            return;
        using var _ = Host.Enter();
        try
        {
            call(target);
        }
        catch (Exception error)
        {
            Host.Report(error, target);
        }
    }

    private List<Canvas> SortCanvases()
    {
        _sortedCanvases.Clear();
        foreach (var canvas in Canvases)
        {
            var index = _sortedCanvases.Count;
            while (index > 0 && _sortedCanvases[index - 1].Order > canvas.Order)
                index--;
            _sortedCanvases.Insert(index, canvas);
        }
        return _sortedCanvases;
    }

    private static void HitTest(Vector2 point, SceneObject target, Canvas canvas, List<Graphic> hits)
    {
        if (target.Rectangle is { } rectangle)
        {
            if (rectangle.Canvas is { Enabled: true } own && own != canvas)
                return;
            if (rectangle.Group is { Enabled: true, BlocksHits: false })
                return;
            if (rectangle.Graphic is { Enabled: true, ReceivesHits: true } graphic && rectangle.Contains(point))
                hits.Add(graphic);
            if (rectangle.Clips && !rectangle.Contains(point))
                return;
        }
        var children = target.Children;
        for (var i = 0; i < children.Count; i++)
        {
            if (children[i].ActiveSelf)
                HitTest(point, children[i], canvas, hits);
        }
    }

    private static bool IgnoresHits(SceneObject target)
    {
        for (var ancestor = target.Parent; ancestor != null; ancestor = ancestor.Parent)
        {
            if (ancestor.Rectangle?.Group is { Enabled: true, BlocksHits: false })
                return true;
        }
        return false;
    }
}

/// <summary>Gives every host its interface, and objects their area in it.</summary>
public static class InterfaceExtensions
{
    extension(EngineHost host)
    {
        /// <summary>All that lies on the screen, and the pointer over it.</summary>
        public InterfaceRoot Interface => host.Service(static host => new InterfaceRoot(host));

        /// <summary>Adds all that this host shows to a new picture: first the world, then what lies on the screen.</summary>
        public void Draw(DrawList drawList)
        {
            drawList.Begin(host.Display.Size);
            host.Stage.Draw(drawList);
            host.Interface.Draw(drawList);
        }
    }

    extension(SceneObject target)
    {
        /// <summary>The area that the object takes up on the screen, which then decides its place; null in the world.</summary>
        public Rectangle? Rectangle => target.Placement as Rectangle;
    }
}
