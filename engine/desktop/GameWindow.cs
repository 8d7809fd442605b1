using System.Diagnostics;
using Engine.Audio;
using Engine.Content;
using Engine.Graphics;
using Engine.Interface;
using Engine.Loop;
using Engine.Services;
using Microsoft.Xna.Framework;
using Microsoft.Xna.Framework.Graphics;
using Microsoft.Xna.Framework.Input;

namespace Engine.Desktop;

/// <summary>The window in which a host is played: turns its time, shows its pictures and gives it mouse and keys.</summary>
public sealed class GameWindow : Game
{
    // After a long pause the world goes on from where it was instead of racing through what was missed.
    private const double MaxFrameTime = 0.25;

    private readonly EngineHost _host;
    private readonly GraphicsDeviceManager _graphics;
    private readonly DrawList _list = new();
    private readonly Textures _textures = new();
    private readonly HashSet<Keys> _held = [];
    private readonly FrameLimiter _limiter = new();
    private Painter _painter = null!;
    private AudioOutput? _audio;
    private WindowPlace? _place;
    private long _drawn = Stopwatch.GetTimestamp();
    private Point _frame;
    private Point? _maximisedSize;
    private bool _playing;
    private bool _shown;

    public GameWindow(EngineHost host, string title)
    {
        if (Sdl.VideoDriver is null or "offscreen" or "dummy")
            throw new MissingDisplayException("Taloran needs a display and found none: no X11 or Wayland session could be reached. Start it from a desktop session, or set DISPLAY.");
        NativeHeap.ReturnLargeBlocks();
        _host = host;
        _place = WindowPlace.Read(host.Preferences, Sdl.GetScreens());
        var height = GraphicsAdapter.DefaultAdapter.CurrentDisplayMode.Height * 85 / 100;
        _graphics = new GraphicsDeviceManager(this)
        {
            GraphicsProfile = GraphicsProfile.HiDef,
            PreferredBackBufferHeight = _place?.Bounds.Height ?? height,
            PreferredBackBufferWidth = _place?.Bounds.Width ?? (int)(height * Display.Design.X / Display.Design.Y),
        };
        // Pages that are drawn while the game runs must not cost what the window shows already.
        _graphics.PreparingDeviceSettings += static (_, settings) =>
            settings.GraphicsDeviceInformation.PresentationParameters.RenderTargetUsage = RenderTargetUsage.PreserveContents;
        Window.Title = title;
        Window.AllowUserResizing = true;
        IsMouseVisible = true;
        IsFixedTimeStep = false;
        InactiveSleepTime = TimeSpan.Zero;
    }

    private WindowPlace CurrentPlace => new(new(Window.Position - _frame, Window.ClientBounds.Size), false);

    // SDL forgets that a window is maximised while it is minimised; its size tells.
    private bool IsMaximised => Sdl.IsMaximised(Window.Handle) || Window.ClientBounds.Size == _maximisedSize;

    /// <summary>Raised once, with the time since the program began.</summary>
    public event Action<TimeSpan>? FirstPictureShown;

    /// <summary>
    /// Gets all ready that the window needs, while others may still load what it will show; fails with <see cref="MissingDisplayException"/>
    /// where nothing can be drawn.
    /// </summary>
    public void Prepare()
    {
        try
        {
            RunOneFrame();
        }
        catch (NoSuitableGraphicsDeviceException error)
        {
            throw new MissingDisplayException("Taloran draws with OpenGL and this machine has none. Install the driver of your graphics card; on Debian and Ubuntu the packages libgl1 and libgl1-mesa-dri will do.", error);
        }
    }

    /// <summary>Shows a single picture, while others still load what comes after it.</summary>
    public void ShowOnce(Template template)
    {
        var picture = _host.Instantiate(template);
        // Not as the first frame of the game loop: the system has not told yet where it has put the window.
        _host.Advance(0);
        // A window that shall fill its screen gets its size only in the loop, too.
        if (_place is not { Maximised: true })
        {
            Sdl.Show(Window.Handle);
            GraphicsDevice.Present();
            TellOfPicture();
        }
        picture.Destroy();
    }

    /// <summary>Shows the window until the player closes it.</summary>
    public void Play()
    {
        _playing = true;
        try
        {
            using var signals = new StopSignals(() => _host.Post(_host.Application.Quit));
            _host.Application.Quitting += Exit;
            Run();
            _host.Drawing -= Show;
            // Gone at once, whatever is still to be told to other machines.
            Sdl.Hide(Window.Handle);
            AudioOutput.Silence(true);
            _host.Application.Finish();
            _host.Preferences.Save();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A full disk costs the place of the window, not a good end.
            _host.Report(error, this);
        }
    }

    protected override void Initialize()
    {
        base.Initialize();
        if (_place is { } place)
        {
            Window.Position = place.Bounds.Location;
            if (place.Maximised)
                Sdl.Maximise(Window.Handle);
        }
        _painter = new Painter(GraphicsDevice, _textures);
        _host.Display.GraphicsCard = GraphicsDevice.Adapter.Description ?? "";
        _host.Display.Graphics = new(() => GraphicsProbe.Read(GraphicsDevice));
        FollowSize();
        Window.ClientSizeChanged += (_, _) =>
        {
            FollowSize();
            FollowPlace().Detach();
        };
        Window.TextInput += (_, typed) => Type(typed.Character);
        Window.KeyDown += (_, pressed) => Press(pressed.Key);
        Window.KeyUp += (_, released) => _held.Remove(released.Key);
        SystemEvents.Pointed += Follow;
        SystemEvents.FocusChanged += _host.Application.SetFocused;
        SystemEvents.MinimisedChanged += _host.Application.SetPaused;
        SystemEvents.MinimisedChanged += AudioOutput.Silence;
        SystemEvents.Watch();
        GraphicsDevice.DeviceReset += (_, _) => _limiter.Reset();
        _host.Drawing += Show;
        _host.Stage.Expected += _textures.Expect;
        _audio = AudioOutput.Open();
        _host.Sounds.Output = _audio;
        if (_audio == null)
            _host.Log.Tell("There is no sound device; the game plays on in silence.");
    }

    protected override void Draw(GameTime time)
    {
        if (!_playing)
            return;
        SystemEvents.FollowLostButton(Window.Position);
        // Measured here, as what the game loop tells is cut off, too.
        var real = Stopwatch.GetElapsedTime(_drawn).TotalSeconds;
        _drawn = Stopwatch.GetTimestamp();
        _host.Advance(Math.Min(time.ElapsedGameTime.TotalSeconds, MaxFrameTime), skipped: Math.Max(0, real - MaxFrameTime));
    }

    protected override void EndDraw()
    {
        base.EndDraw();
        if (!_playing)
            return;
        _limiter.Wait(_host.Application.FrameRate, Sdl.ReadRefreshRate(Window.Handle), _host.Application.IsPaused);
        if (_shown)
            return;
        _shown = true;
        // Some systems put the frame where the picture was asked for; without this the window would wander at each start.
        if (_place is { Maximised: false } place)
            _frame = Window.Position - place.Bounds.Location;
        _place ??= CurrentPlace;
        TellOfPicture();
    }

    protected override void OnExiting(object sender, ExitingEventArgs args)
    {
        base.OnExiting(sender, args);
        var place = IsMaximised && _place is { } former ? former with { Maximised = true } : CurrentPlace;
        place.Write(_host.Preferences);
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing)
        {
            SystemEvents.Pointed -= Follow;
            SystemEvents.FocusChanged -= _host.Application.SetFocused;
            SystemEvents.MinimisedChanged -= _host.Application.SetPaused;
            SystemEvents.MinimisedChanged -= AudioOutput.Silence;
            _host.Drawing -= Show;
            _host.Stage.Expected -= _textures.Expect;
            _host.Sounds.Output = null;
            _audio?.Dispose();
            _painter?.Dispose();
        }
        base.Dispose(disposing);
    }

    private void TellOfPicture()
    {
        FirstPictureShown?.Invoke(DateTime.Now - Process.GetCurrentProcess().StartTime);
        FirstPictureShown = null;
    }

    private void Show()
    {
        if (_host.Application.IsPaused)
            return;
        GraphicsDevice.Clear(Microsoft.Xna.Framework.Color.Black);
        _host.Draw(_list);
        _painter.Draw(_list);
    }

    private void FollowSize()
    {
        var size = GraphicsDevice.PresentationParameters;
        _host.Display.Resize(new System.Numerics.Vector2(size.BackBufferWidth, size.BackBufferHeight));
        _list.Glyphs.Clear();
    }

    private async Task FollowPlace()
    {
        // Systems tell the size of a maximised window first, and only then that it is maximised.
        await _host.Delay(500);
        if (IsMaximised)
            _maximisedSize = Window.ClientBounds.Size;
        else
            (_place, _maximisedSize) = (CurrentPlace, null);
    }

    private void Follow(PointerInput input)
    {
        // The window may count in other units than pixels, and from the top.
        var window = Window.ClientBounds;
        var position = input.Position * _host.Display.Size / new System.Numerics.Vector2(window.Width, window.Height);
        _host.Interface.Pointer.Send(input with { Position = position with { Y = _host.Display.Size.Y - position.Y } });
    }

    private void Type(char character)
    {
        if (!char.IsControl(character))
            _host.Interface.Type(character.ToString());
    }

    private void Press(Keys key)
    {
        // The system repeats what is held down.
        if (_held.Add(key))
            _host.Interface.PressKey(key.ToString());
        if (FindEdit(key, _held) is { } edit)
            _host.Interface.Press(edit);
    }

    /// <summary>What a key does to a text while others are held, or null.</summary>
    internal static EditKey? FindEdit(Keys key, HashSet<Keys> held) => key switch
    {
        Keys.Left => EditKey.Left,
        Keys.Right => EditKey.Right,
        Keys.Home => EditKey.Home,
        Keys.End => EditKey.End,
        Keys.Back => EditKey.Backspace,
        Keys.Delete => EditKey.Delete,
        Keys.Enter => EditKey.Enter,
        Keys.Escape => EditKey.Escape,
        // Windows takes AltGr, with which one types letters such as "ą", for Control and Alt.
        Keys.A when (held.Contains(Keys.LeftControl) || held.Contains(Keys.RightControl)) && !held.Contains(Keys.RightAlt) => EditKey.SelectAll,
        _ => null,
    };
}

/// <summary>Says what a machine lacks to show a window.</summary>
public sealed class MissingDisplayException(string message, Exception? cause = null) : Exception(message, cause);
