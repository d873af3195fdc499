package com.zandorav.qzk.battle;

import java.util.List;

/** A line of a configuration or log, read from left to right. What doesn't fit throws IllegalArgumentException. */
final class Line {
    private final String[] words;
    private int next;

    private Line(String text) {
        words = text.strip().split(" +");
    }

    /** Without the empty ones. */
    static List<Line> split(String text) {
        return text.lines().filter(line -> !line.isBlank()).map(Line::new).toList();
    }

    boolean hasMore() {
        return next < words.length;
    }

    boolean beginsWith(String word) {
        return words[0].equals(word);
    }

    String word() {
        return require(hasMore() ? words[next++] : null);
    }

    int number(int min, int max) {
        try {
            int number = Integer.parseInt(word());
            return require(number >= min && number <= max ? number : null);
        } catch (NumberFormatException notANumber) {
            throw error();
        }
    }

    /** A number that isn't negative. */
    int count() {
        return number(0, Integer.MAX_VALUE);
    }

    int[] numbers(int count) {
        int[] numbers = new int[count];
        for (int i = 0; i < count; ++i)
            numbers[i] = number(Integer.MIN_VALUE, Integer.MAX_VALUE);
        return numbers;
    }

    boolean flag() {
        return number(0, 1) == 1;
    }

    /** One of these, by its number. */
    <T> T choice(T[] choices) {
        return choices[number(0, choices.length - 1)];
    }

    /** One of these, by its name. */
    <T extends Enum<T>> T name(T[] choices) {
        String word = word();
        for (T choice : choices)
            if (choice.name().equals(word))
                return choice;
        throw error();
    }

    void end() {
        if (hasMore())
            throw error();
    }

    /** Something without which the line makes no sense. */
    <T> T require(T something) {
        if (something == null)
            throw error();
        return something;
    }

    IllegalArgumentException error() {
        return new IllegalArgumentException("bad line: " + this);
    }

    @Override
    public String toString() {
        return String.join(" ", words);
    }
}
