using Taloran.Shared.Game.Data;

namespace Taloran.Shared.Game.Model;

// Stands in for cards, decks and profiles until they are on main; whoever brings them deletes this file.

public sealed record BarrackCard(BarrackCardData CardData, int Level, TroopAttributes TroopAttributes, BarrackAttributes BarrackAttributes);

public sealed record TowerCard(TowerCardData CardData, int Level, TowerAttributes Attributes);

public sealed record CollectorCard(CollectorCardData CardData, int Level, CollectorAttributes Attributes);

public sealed record CastleCard(CastleCardData CardData, int Level, CastleAttributes Attributes, CastleWallAttributes WallAttributes);

public sealed record Deck(Tier MaxTier);

public sealed record Profile(Deck Deck);
