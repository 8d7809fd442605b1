using Engine.Content;
using Engine.Interface;
using Taloran.Client.App;
using Taloran.Client.Data;
using Taloran.Shared.Game.Model;

namespace Taloran.Client.Views.Gameplay;

/// <summary>Shows a player's name, flag and score.</summary>
public sealed class PlayerView : Element
{
    [Authored]
    private Text _nameLabel = null!;

    [Authored]
    private Image _flag = null!;

    [Authored]
    private Text _score = null!;

    public Profile Profile
    {
        set
        {
            _nameLabel.Content = value.Name;
            _flag.Sprite = ClientDatasets.Instance.Flags.Find(value.Locale)!.Sprite;
            _score.Content = StringUtils.GetSpacedString(value.Score);
        }
    }
}
