package com.zandorav.qzk.battle;

import com.zandorav.qzk.battle.Config.Offer;
import java.util.List;

/** What the attacker has at hand, and what he has used of it. Of the two armies only the chosen one fights. */
public final class Reserves {
    private static final int PREMIUM = 0;

    public static final class Stock {
        public final Offer offer;
        public int used;
        int bought;

        Stock(Offer offer) {
            this.offer = offer;
        }

        int left() {
            return offer.count() + bought - used;
        }
    }

    public final List<Stock> stocks;
    private final Outcome outcome;
    private final Event.Sink events;
    private final boolean spellsCount;
    private int army;

    Reserves(Config config, Outcome outcome, Event.Sink events) {
        stocks = config.offers.stream().map(Stock::new).toList();
        this.outcome = outcome;
        this.events = events;
        spellsCount = config.rules >= 4;
        army = hasArmy(1) || !hasArmy(2) ? 1 : 2;
    }

    void announce() {
        for (Stock stock : stocks) {
            Offer offer = stock.offer;
            if (offer.price() > 0) // before the spell, or it can't be bought
                events.emit(Event.SpellPrice, offer.type(), offer.price());
            if (offer.kind() == Offer.Kind.spell)
                events.emit(Event.SpellTypeAdded, offer.type(), offer.count(), 0, offer.army());
            else if (offer.kind() != Offer.Kind.clan)
                events.emit(Event.UnitTypeAdded, offer.type(), offer.level(), offer.count(), offer.army());
        }
        if (!allies().isEmpty())
            events.emit(Event.ClanUnitsAdded);
        events.emit(Event.ArmySelected, army);
    }

    /** Not once something of the other one was used. */
    boolean select(int chosen) {
        if (chosen != 1 && chosen != 2 || stocks.stream().anyMatch(s -> s.offer.army() > 0 && s.used + s.bought > 0))
            return false;
        army = chosen;
        events.emit(Event.ArmySelected, army);
        return true;
    }

    /** One unit, hero or spell; null when there is none left. */
    Offer take(boolean spell, int type, int from) {
        for (Stock stock : stocks) {
            Offer offer = stock.offer;
            if (offer.type() == type && offer.army() == Math.max(from, 0) && offer.kind() != Offer.Kind.clan
                && spell == (offer.kind() == Offer.Kind.spell) && isAtHand(stock)) {
                use(stock, 1);
                return offer;
            }
        }
        return null;
    }

    /** The alliance's units, unless they have come already. */
    List<Stock> allies() {
        return stocks.stream().filter(stock -> stock.offer.kind() == Offer.Kind.clan && isAtHand(stock)).toList();
    }

    void use(Stock stock, int count) {
        if (stock.used == 0)
            for (Config.Amount cost : stock.offer.cost())
                outcome.spent.merge(cost.id(), cost.amount(), Math::addExact);
        stock.used += count;
        if (stock.used > stock.offer.count()) // a bought spell costs nothing until his own are gone
            outcome.spent.merge(PREMIUM, stock.offer.price(), Math::addExact);
    }

    boolean buySpell(int type) {
        for (Stock stock : stocks) {
            if (stock.offer.type() == type && stock.offer.price() > 0 && fights(stock.offer)) {
                ++stock.bought;
                events.emit(Event.SpellBought, type);
                return true;
            }
        }
        return false;
    }

    /** Units are left, or spells that hurt. */
    boolean canStrike() {
        return stocks.stream().anyMatch(stock -> isAtHand(stock) && hurts(stock.offer));
    }

    private boolean hurts(Offer offer) {
        return offer.kind() != Offer.Kind.spell || spellsCount && offer.spell().damage() > 0;
    }

    private boolean isAtHand(Stock stock) {
        return stock.left() > 0 && fights(stock.offer);
    }

    private boolean fights(Offer offer) {
        return offer.army() == 0 || offer.army() == army;
    }

    private boolean hasArmy(int number) {
        return stocks.stream().anyMatch(stock -> stock.offer.army() == number && stock.offer.count() > 0);
    }
}
