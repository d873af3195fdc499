package android.app;

/** Stands for a planned notice of the system. */
public final class PendingIntent {}
