#pragma once

/// Keeps the tournament's standings and the player's alliance fresh, for as long as a window shows them.
class CitadelRatingUpdateHelper
{
public:
    CitadelRatingUpdateHelper() = default;
    ~CitadelRatingUpdateHelper() { Stop(); }
    CitadelRatingUpdateHelper(const CitadelRatingUpdateHelper&) = delete;
    CitadelRatingUpdateHelper& operator=(const CitadelRatingUpdateHelper&) = delete;

    /// Asks at once, and again every so many seconds.
    void Start(float interval);
    void Stop();
    static void Refresh();
};
