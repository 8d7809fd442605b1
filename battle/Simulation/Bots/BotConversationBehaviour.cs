using Engine.Content;
using Engine.Scenes;
using Taloran.Shared.Game.Core;
using Taloran.Shared.Game.Entities;
using Taloran.Shared.Game.Entities.Interfaces;
using Taloran.Shared.Game.Model;
using Taloran.Shared.Game.Util;
using Taloran.Shared.Util;

namespace Taloran.Shared.Game.Simulation.Bots;

/// <summary>Makes a bot send messages during the battle, as a human opponent would.</summary>
public sealed class BotConversationBehaviour : BotBehaviour
{
    private const float AboutToFall = 0.3f;
    private const int GreetingTime = 3;
    private const int FinalMinute = 60;
    private const int FinalCountdown = 11;

    [Authored]
    private CommunicationTrigger[] _triggers = [];

    private readonly Dictionary<CommunicationTriggerType, int> _activationCounter = [];
    private PlayerEntity? _enemy;
    private RefereeEntity? _referee;
    private CastleEntity? _playerCastle;
    private CastleEntity? _enemyCastle;
    private ScheduledMessage? _scheduledMessage;
    private bool _greeted;

    /// <summary>An event that can make the bot send a message. In these names, "Player" means the bot.</summary>
    public enum CommunicationTriggerType
    {
        Start,
        EnemySentHello,
        EnemySentGoodLuck,
        EnemySentWellPlayed,
        EnemyUpgradedTier,
        EnemyDestroyedCollector,
        PlayerUpgradedTier,
        PlayerDestroyedCollector,
        CastleAboutToBeDestroyed,
        FinalMinute,
        FinalCountdown,
    }

    protected override float DecisionInterval => 0.5f;

    private PlayerEntity? Enemy => _enemy.Exists() ? _enemy : _enemy = State.FindPlayer(EnemyTeam);

    private RefereeEntity? Referee => _referee.Exists() ? _referee : _referee = State.FindReferee();

    private CastleEntity? PlayerCastle => _playerCastle.Exists() ? _playerCastle : _playerCastle = State.FindCastle(PlayerTeam);

    private CastleEntity? EnemyCastle => _enemyCastle.Exists() ? _enemyCastle : _enemyCastle = State.FindCastle(EnemyTeam);

    protected override void OnStarted()
    {
        Player.OnTierUpgrade.Action += PlayerUpgradedTier;
        if (Enemy is { } enemy)
        {
            enemy.OnSendMessage.Action += EnemySentMessage;
            enemy.OnTierUpgrade.Action += EnemyUpgradedTier;
        }
        State.OnRemovedEntity += DestroyedEntity;
    }

    protected override void MakeDecision()
    {
        CheckTriggers();
        SendScheduledMessage(DecisionInterval);
    }

    private void CheckTriggers()
    {
        if (Referee is { } referee)
        {
            if (referee.Time == GreetingTime)
                ActivateTrigger(CommunicationTriggerType.Start);
            if (referee.RemainingTime == FinalMinute)
                ActivateTrigger(CommunicationTriggerType.FinalMinute);
            if (referee.RemainingTime == FinalCountdown)
                ActivateTrigger(CommunicationTriggerType.FinalCountdown);
        }
        if (EnemyCastle?.HealthRatio() < AboutToFall)
            ActivateTrigger(CommunicationTriggerType.CastleAboutToBeDestroyed);
        if (PlayerCastle?.HealthRatio() < AboutToFall)
            ActivateTrigger(CommunicationTriggerType.CastleAboutToBeDestroyed);
    }

    private void PlayerUpgradedTier() => ActivateTrigger(CommunicationTriggerType.PlayerUpgradedTier);

    private void EnemyUpgradedTier() => ActivateTrigger(CommunicationTriggerType.EnemyUpgradedTier);

    private void EnemySentMessage(IngameMessage message)
    {
        switch (message)
        {
            case IngameMessage.Hello:
                ActivateTrigger(CommunicationTriggerType.EnemySentHello);
                break;
            case IngameMessage.GoodLuck:
                ActivateTrigger(CommunicationTriggerType.EnemySentGoodLuck);
                break;
            case IngameMessage.WellPlayed:
                ActivateTrigger(CommunicationTriggerType.EnemySentWellPlayed);
                break;
        }
    }

    private void DestroyedEntity(IEntity entity)
    {
        if (entity is CollectorEntity collector)
        {
            ActivateTrigger(collector.Team == PlayerTeam
                ? CommunicationTriggerType.EnemyDestroyedCollector
                : CommunicationTriggerType.PlayerDestroyedCollector);
        }
    }

    private void ActivateTrigger(CommunicationTriggerType type)
    {
        if (Find(type) is not { } trigger)
            return;
        var count = _activationCounter.GetValueOrDefault(type);
        if (count >= trigger.Limit || !FlipCoin(trigger.Chance))
            return;
        // If another message is already waiting, this one is dropped and does not count towards the limit.
        if (ScheduleMessage(trigger.Messages.RandomElement(), trigger.Delay.RandomUniform()))
            _activationCounter[type] = count + 1;
    }

    private CommunicationTrigger? Find(CommunicationTriggerType type)
    {
        // A loop instead of a lambda, which would allocate a closure on each call.
        foreach (var trigger in _triggers)
        {
            if (trigger.Type == type)
                return trigger;
        }
        return null;
    }

    private bool ScheduleMessage(IngameMessage message, int delay)
    {
        if (_scheduledMessage != null)
            return false;
        _scheduledMessage = new ScheduledMessage(delay, message);
        return true;
    }

    private void SendScheduledMessage(float step)
    {
        if (_scheduledMessage is not { } scheduled)
            return;
        _scheduledMessage = scheduled = scheduled with { RemainingTime = scheduled.RemainingTime - step };
        if (scheduled.RemainingTime > 0)
            return;
        // Never greets twice: a bot that has already said hello wishes good luck instead.
        var message = scheduled.Message == IngameMessage.Hello && _greeted ? IngameMessage.GoodLuck : scheduled.Message;
        _greeted |= message == IngameMessage.Hello;
        TrySendMessage(message);
        _scheduledMessage = null;
    }

    /// <summary>The possible messages for a type of event, with their delay in seconds, their probability and how often they may be sent.</summary>
    public sealed class CommunicationTrigger
    {
        [Authored]
        public CommunicationTriggerType Type { get; init; }

        [Authored]
        public UniformRange Delay { get; init; } = new();

        [Authored, AuthoredRange(0, 1)]
        public float Chance { get; init; }

        [Authored(Optional = true)]
        public int Limit { get; init; } = 1;

        [Authored, AuthoredCount(1)]
        public IngameMessage[] Messages { get; init; } = [];
    }

    private readonly record struct ScheduledMessage(float RemainingTime, IngameMessage Message);
}
