using System.Runtime.InteropServices;
using Engine.Desktop;
using Engine.Interface;
using Microsoft.Xna.Framework.Input;

namespace Engine.Tests;

public sealed class InputTests(StudioFixture studio) : IClassFixture<StudioFixture>
{
    [PictureFact]
    public void Mouse_button_is_released_when_another_window_takes_the_focus()
    {
        if (!OperatingSystem.IsLinux())
            return;
        var received = studio.Run(static _ =>
        {
            List<PointerAction> received = [];
            SystemEvents.PointerInputReceived += Listen;
            SystemEvents.Watch();
            Push(type: 0x401, kind: 1);
            SystemEvents.PollLostRelease(default);
            Push(type: 0x200, kind: 13);
            // Reads the real mouse, whose button is not pressed.
            SystemEvents.PollLostRelease(default);
            SystemEvents.PollLostRelease(default);
            SystemEvents.PointerInputReceived -= Listen;
            return received;

            void Listen(PointerInput input) => received.Add(input.Action);
        });

        Assert.Equal([PointerAction.Press, PointerAction.Release], received);
    }

    [Theory]
    [InlineData(EditKey.SelectAll, Keys.LeftControl)]
    [InlineData(null, Keys.LeftControl, Keys.RightAlt)]
    [InlineData(null)]
    public void Ctrl_A_selects_all_text_but_AltGr_A_does_not(EditKey? expected, params Keys[] held) =>
        Assert.Equal(expected, GameWindow.FindEdit(Keys.A, [.. held]));

    /// <summary>Pushes a fake SDL mouse button or window event.</summary>
    private static void Push(uint type, byte kind)
    {
        var data = new byte[56];
        BitConverter.TryWriteBytes(data, type);
        data[type == 0x200 ? 12 : 16] = kind;
        _ = PushEvent(data);
    }

    [DllImport("libSDL2-2.0.so.0", EntryPoint = "SDL_PushEvent")]
    private static extern int PushEvent(byte[] data);
}
