using Engine.Interface;
using Engine.Scenes;

namespace Taloran.Client.Views.Core;

/// <summary>Plays the click sound of the button on the same object.</summary>
public sealed class UIButton : Component
{
    public enum ButtonType
    {
        None = -1,
        Normal = 0,
        BackButton = 1,
        Battle = 2,
    }

    public ButtonType Type { get; set; }

    public void PlayClickButtonSound()
    {
        var audio = SceneAudio.Instance;
        switch (Type)
        {
            case ButtonType.Normal:
                audio.PlayButtonClick();
                break;
            case ButtonType.BackButton:
                audio.PlayBackButtonClick();
                break;
            case ButtonType.Battle:
                audio.PlayBattleButtonClick();
                break;
        }
    }

    protected override void OnStarted() => Require<Button>().Clicked += PlayClickButtonSound;
}
