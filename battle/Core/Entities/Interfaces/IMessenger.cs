using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Model;

namespace Taloran.Shared.Game.Entities.Interfaces;

/// <summary>A team that can send messages to its opponent.</summary>
public interface IMessenger : IHasTeam
{
    ITrigger<IngameMessage> OnSendMessage { get; }
}
