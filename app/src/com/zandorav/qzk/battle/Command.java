package com.zandorav.qzk.battle;

/** What the player does. An army below 1 means: outside the armies. */
public record Command(int type, int typeId, int x, int y, int army) {
    public static final int CAST = 1;
    public static final int BUY_SPELL = 2;
    public static final int DEPLOY = 3;
    public static final int FINISH = 4;
    public static final int CALL_ALLIANCE = 5;
    public static final int SELECT_ARMY = 6;

    @Override
    public String toString() {
        return type + " " + typeId + " " + x + " " + y + " " + army;
    }
}
