using System.Numerics;
using Engine.Graphics;
using Engine.Scenes;

namespace Engine.Interface;

/// <summary>The user interface of a host. Arranges and draws its elements, and finds those at a point.</summary>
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

    /// <summary>Mouse and touch as a single pointer.</summary>
    public Pointer Pointer { get; }

    /// <summary>The component that receives typed text, or null.</summary>
    public ITextInputTarget? Focus { get; private set; }

    /// <summary>Raised with the name of a pressed key, such as "F5" or "R". While the player types, it is only raised for Escape.</summary>
    public event Action<string>? KeyPressed;

    /// <summary>The visible canvases on the screen, in the order in which they appeared.</summary>
    internal List<Canvas> Canvases { get; } = [];

    internal List<Layout> Layouts { get; } = [];

    /// <summary>The component with the focus, or null if something covers it, such as a message.</summary>
    private ITextInputTarget? TypingTarget => Focus is Element element && IsCovered(element) ? null : Focus;

    /// <summary>Arranges all rows, columns and grids that have changed. This happens automatically before each frame is drawn.</summary>
    public void Arrange()
    {
        // Starts with the layouts that were added last. They are usually the inner ones, and outer layouts depend on their sizes. It can
        // still take several passes until nothing changes.
        for (var round = 0; round < 4; round++)
        {
            var changed = false;
            for (var i = Layouts.Count - 1; i >= 0; i--)
                changed |= Arrange(Layouts[i]);
            if (!changed)
                return;
        }
    }

    /// <summary>Draws all canvases, lowest first.</summary>
    public void Draw(DrawList drawList)
    {
        foreach (var canvas in SortCanvases())
            CanvasPainter.Draw(drawList, canvas, Matrix3x2.Identity, Host.Display.Scale);
    }

    /// <summary>Hit testing: finds all elements that the pointer can hit at the given position, topmost first.</summary>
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

    /// <summary>Returns the topmost element that the pointer can hit at the given position, or null.</summary>
    public Graphic? HitTest(Vector2 point)
    {
        HitTest(point, _hits);
        return _hits.Count > 0 ? _hits[0] : null;
    }

    /// <summary>Gives a component the focus so that it receives typed text. Null removes the focus.</summary>
    public void SetFocus(ITextInputTarget? target)
    {
        if (Focus == target)
            return;
        var previous = Focus;
        Focus = target;
        Call(previous, static f => f.OnFocusLost());
    }

    /// <summary>Sends typed text to the component with the focus.</summary>
    public void Type(string text) => Call(TypingTarget, f => f.OnTyped(text));

    /// <summary>Sends an editing key to the component with the focus.</summary>
    public void PressEditKey(EditKey key) => Call(TypingTarget, f => f.OnKey(key));

    /// <summary>Raises <see cref="KeyPressed"/>. While the player is typing, keys other than Escape are ignored.</summary>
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

/// <summary>Adds the user interface to <see cref="EngineHost"/> and <see cref="SceneObject"/>.</summary>
public static class InterfaceExtensions
{
    extension(EngineHost host)
    {
        public InterfaceRoot Interface => host.Service(static host => new InterfaceRoot(host));

        /// <summary>Draws everything that the host shows: first the world, then the user interface.</summary>
        public void Draw(DrawList drawList)
        {
            drawList.Begin(host.Display.Size);
            host.Stage.Draw(drawList);
            host.Interface.Draw(drawList);
        }
    }

    extension(SceneObject target)
    {
        /// <summary>The area that determines the object's position, or null if the object is not part of a user interface.</summary>
        public Rectangle? Rectangle => target.Placement as Rectangle;
    }
}
