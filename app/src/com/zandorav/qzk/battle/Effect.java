package com.zandorav.qzk.battle;

/** What lies on somebody for a while. The view names its look, 0 none; the percentage is that of a speed. */
record Effect(int view, Kind kind, int percent, int duration) {
    enum Kind { MOVEMENT_SPEED, ATTACK_SPEED, INVISIBILITY, STUN }

    /** Whether one wishes it on one's own side. */
    boolean helps() {
        return kind == Kind.INVISIBILITY || kind != Kind.STUN && percent > 100;
    }
}
