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

/// <summary>The window of a host. Advances the host's time, draws its frames, and passes on mouse and keyboard input.</summary>
public sealed class GameWindow : Game
{
    // The maximum time in seconds by which one frame advances the world. After a longer pause, the world continues from where it was
    // instead of catching up.
    private const double MaxFrameTime = 0.25;

    private readonly EngineHost _host;
    private readonly GraphicsDeviceManager _graphics;
    private readonly DrawList _drawList = new();
    private readonly TextureCache _textures = new();
    private readonly HashSet<Keys> _heldKeys = [];
    private readonly FrameLimiter _limiter = new();
    private Painter _painter = null!;
    private AudioOutput? _audio;
    private WindowPlacement? _placement;
    private long _lastDrawTime = Stopwatch.GetTimestamp();
    private Point _frameOffset;
    private Point? _maximisedSize;
    private bool _playing;
    private bool _hasShownFrame;

    public GameWindow(EngineHost host, string title)
    {
        if (Sdl.VideoDriver is null or "offscreen" or "dummy")
            throw new MissingDisplayException("Taloran needs a display, but can't reach any X11 or Wayland session. Start it from a desktop session, or set DISPLAY.");
        NativeHeap.ReturnLargeBlocks();
        _host = host;
        _placement = WindowPlacement.Read(host.Preferences, Sdl.GetScreens());
        var height = GraphicsAdapter.DefaultAdapter.CurrentDisplayMode.Height * 85 / 100;
        _graphics = new GraphicsDeviceManager(this)
        {
            GraphicsProfile = GraphicsProfile.HiDef,
            PreferredBackBufferHeight = _placement?.Bounds.Height ?? height,
            PreferredBackBufferWidth = _placement?.Bounds.Width ?? (int)(height * Display.DesignSize.X / Display.DesignSize.Y),
        };
        // Drawing on a texture page must not erase what has already been drawn in the window.
        _graphics.PreparingDeviceSettings += static (_, settings) =>
            settings.GraphicsDeviceInformation.PresentationParameters.RenderTargetUsage = RenderTargetUsage.PreserveContents;
        Window.Title = title;
        Window.AllowUserResizing = true;
        IsMouseVisible = true;
        IsFixedTimeStep = false;
        InactiveSleepTime = TimeSpan.Zero;
    }

    private WindowPlacement CurrentPlacement => new(new(Window.Position - _frameOffset, Window.ClientBounds.Size), false);

    // SDL does not report this while the window is minimised, so the size is compared as well.
    private bool IsMaximised => Sdl.IsMaximised(Window.Handle) || Window.ClientBounds.Size == _maximisedSize;

    /// <summary>Raised when the first frame has been shown, with the time since the program was started.</summary>
    public event Action<TimeSpan>? FirstFrameShown;

    /// <summary>
    /// Prepares everything that the window needs, while its content may still be loading. Throws a
    /// <see cref="MissingDisplayException"/> if nothing can be drawn.
    /// </summary>
    public void Prepare()
    {
        try
        {
            RunOneFrame();
        }
        catch (NoSuitableGraphicsDeviceException error)
        {
            throw new MissingDisplayException(
                "Taloran needs OpenGL, which isn't available on this computer. "
                + "Install the driver for your graphics card, or on Debian and Ubuntu the packages libgl1 and libgl1-mesa-dri.",
                error);
        }
    }

    /// <summary>Shows a single frame while other content is still loading.</summary>
    public void ShowStillFrame(Template template)
    {
        var still = _host.Instantiate(template);
        // Advances the host directly because the game loop would store the window's position before the system has reported it.
        _host.Advance(0);
        // A maximised window only gets its size in the game loop, so it is not shown yet.
        if (_placement is not { Maximised: true })
        {
            Sdl.Show(Window.Handle);
            GraphicsDevice.Present();
            ReportFirstFrame();
        }
        still.Destroy();
    }

    /// <summary>Shows the window until the player or the game closes it.</summary>
    public void Play()
    {
        _playing = true;
        try
        {
            using var signals = new StopSignals(() => _host.Post(_host.Application.Quit));
            _host.Application.Quitting += Exit;
            Run();
            _host.Drawing -= DrawFrame;
            // Hides the window immediately, even if the game still has data to send.
            Sdl.Hide(Window.Handle);
            AudioOutput.SetMuted(true);
            _host.Application.QuitAndWait();
            _host.Preferences.Save();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A file error must not prevent the program from exiting normally.
            _host.Report(error, this);
        }
    }

    protected override void Initialize()
    {
        base.Initialize();
        if (_placement is { } placement)
        {
            Window.Position = placement.Bounds.Location;
            if (placement.Maximised)
                Sdl.Maximise(Window.Handle);
        }
        _painter = new Painter(GraphicsDevice, _textures);
        _host.Display.GraphicsCard = GraphicsDevice.Adapter.Description ?? "";
        _host.Display.Graphics = new(() => GraphicsProbe.Read(GraphicsDevice));
        UpdateDisplaySize();
        Window.ClientSizeChanged += (_, _) =>
        {
            UpdateDisplaySize();
            UpdatePlacement().Detach();
        };
        Window.TextInput += (_, typed) => Type(typed.Character);
        Window.KeyDown += (_, pressed) => Press(pressed.Key);
        Window.KeyUp += (_, released) => _heldKeys.Remove(released.Key);
        SystemEvents.PointerInputReceived += SendPointerInput;
        SystemEvents.FocusChanged += _host.Application.SetFocused;
        SystemEvents.MinimisedChanged += _host.Application.SetPaused;
        SystemEvents.MinimisedChanged += AudioOutput.SetMuted;
        SystemEvents.Watch();
        GraphicsDevice.DeviceReset += (_, _) => _limiter.Reset();
        _host.Drawing += DrawFrame;
        _host.Stage.PreloadRequested += _textures.Expect;
        _audio = AudioOutput.Open();
        _host.Sounds.Output = _audio;
        if (_audio == null)
            _host.Log.NotifyPlayer("No sound device found. The game continues without sound.");
    }

    protected override void Draw(GameTime time)
    {
        if (!_playing)
            return;
        SystemEvents.PollLostRelease(Window.Position);
        // Measures the real time because the game loop limits ElapsedGameTime.
        var real = Stopwatch.GetElapsedTime(_lastDrawTime).TotalSeconds;
        _lastDrawTime = Stopwatch.GetTimestamp();
        _host.Advance(Math.Min(time.ElapsedGameTime.TotalSeconds, MaxFrameTime), skipped: Math.Max(0, real - MaxFrameTime));
    }

    protected override void EndDraw()
    {
        base.EndDraw();
        if (!_playing)
            return;
        _limiter.Wait(_host.Application.FrameRate, Sdl.ReadRefreshRate(Window.Handle), _host.Application.IsPaused);
        if (_hasShownFrame)
            return;
        _hasShownFrame = true;
        // Some systems put the window's frame, instead of its content, at the requested position. Without this correction, the window
        // would move a little at each start.
        if (_placement is { Maximised: false } placement)
            _frameOffset = Window.Position - placement.Bounds.Location;
        _placement ??= CurrentPlacement;
        ReportFirstFrame();
    }

    protected override void OnExiting(object sender, ExitingEventArgs args)
    {
        base.OnExiting(sender, args);
        var placement = IsMaximised && _placement is { } former ? former with { Maximised = true } : CurrentPlacement;
        placement.Write(_host.Preferences);
    }

    protected override void Dispose(bool disposing)
    {
        if (disposing)
        {
            SystemEvents.PointerInputReceived -= SendPointerInput;
            SystemEvents.FocusChanged -= _host.Application.SetFocused;
            SystemEvents.MinimisedChanged -= _host.Application.SetPaused;
            SystemEvents.MinimisedChanged -= AudioOutput.SetMuted;
            _host.Drawing -= DrawFrame;
            _host.Stage.PreloadRequested -= _textures.Expect;
            _host.Sounds.Output = null;
            _audio?.Dispose();
            _painter?.Dispose();
        }
        base.Dispose(disposing);
    }

    private void ReportFirstFrame()
    {
        FirstFrameShown?.Invoke(DateTime.Now - Process.GetCurrentProcess().StartTime);
        FirstFrameShown = null;
    }

    private void DrawFrame()
    {
        if (_host.Application.IsPaused)
            return;
        GraphicsDevice.Clear(Microsoft.Xna.Framework.Color.Black);
        _host.Draw(_drawList);
        _painter.Draw(_drawList);
    }

    private void UpdateDisplaySize()
    {
        var size = GraphicsDevice.PresentationParameters;
        _host.Display.Resize(new System.Numerics.Vector2(size.BackBufferWidth, size.BackBufferHeight));
        _drawList.Glyphs.Clear();
    }

    private async Task UpdatePlacement()
    {
        // Waits because systems report the new size of a window before they report that it is maximised.
        await _host.Delay(500);
        if (IsMaximised)
            _maximisedSize = Window.ClientBounds.Size;
        else
            (_placement, _maximisedSize) = (CurrentPlacement, null);
    }

    private void SendPointerInput(PointerInput input)
    {
        // The window may use units other than pixels, and its origin is at the top.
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
        // The system repeats this event while a key is held down. Only editing keys respond to the repeats.
        if (_heldKeys.Add(key))
            _host.Interface.PressKey(key.ToString());
        if (FindEdit(key, _heldKeys) is { } edit)
            _host.Interface.PressEditKey(edit);
    }

    /// <summary>Returns what a key does in a text field while the given keys are held, or null.</summary>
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
        // Windows reports AltGr, which types letters such as "ą", as Control and Alt.
        Keys.A when (held.Contains(Keys.LeftControl) || held.Contains(Keys.RightControl)) && !held.Contains(Keys.RightAlt) => EditKey.SelectAll,
        _ => null,
    };
}

/// <summary>Thrown if the computer lacks something that is needed to show a window.</summary>
public sealed class MissingDisplayException(string message, Exception? cause = null) : Exception(message, cause);
