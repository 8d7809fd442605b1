namespace Taloran.Shared.Game.Data;

// Stands in for the authored cards until they are on main; whoever brings them deletes this file.

public abstract class CardData : EntityData;

public sealed class BarrackCardData : CardData;

public sealed class TowerCardData : CardData;

public sealed class CollectorCardData : CardData;

public sealed class CastleCardData : CardData;
