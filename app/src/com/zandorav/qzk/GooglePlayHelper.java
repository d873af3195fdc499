package com.zandorav.qzk;

import java.text.NumberFormat;
import java.util.Currency;
import java.util.HashMap;
import java.util.LinkedHashMap;
import java.util.List;
import java.util.Map;
import java.util.UUID;
import java.util.stream.Collectors;

/**
 * The stand-in for the platform's store. Every purchase gets exactly one answer, on a later turn. A paid one is on
 * disk before the game hears of it, and stays there until the game has finalized it.
 */
public final class GooglePlayHelper {
    private static final String CATALOGUE_FILE = "config/store.txt";
    private static final String HELD_FILE = "store.purchases";

    private record Product(String id, long micros, String currency, String title) {
        String price() {
            return FormatPrice(micros / 1e6f, currency);
        }

        String details() {
            return "{\"title\":" + quoted(title) + ",\"price\":" + quoted(price()) + ",\"price_currency_code\":"
                + quoted(currency) + ",\"price_amount_micros\":" + micros + "}";
        }
    }

    private final Map<String, Product> catalogue = readCatalogue();

    public native void j2nSafeOnCreate();

    native void j2nSafeAddPurchase(String productId, String detailsJson);

    native void j2nSafeGotProducts();

    native void j2nSafeOnProductPurchased(String receipt, String transactionId, String productId, String unused);

    native void j2nSafeOnProductPurchaseFailed(String transactionId, String productId);

    native void j2nSafeOnProductPurchaseCancelled(String transactionId, String productId);

    void n2jRequestProducts(String[] productIds) {
        App.later(0, () -> {
            for (String id : productIds) {
                if (catalogue.containsKey(id))
                    j2nSafeAddPurchase(id, catalogue.get(id).details());
            }
            j2nSafeGotProducts();
        });
    }

    void n2jPurchaseProduct(String productId) {
        Product product = catalogue.get(productId);
        if (product == null) {
            App.later(0, () -> j2nSafeOnProductPurchaseFailed("", productId));
            return;
        }
        List<Ask.Choice> choices = List.of(
            new Ask.Choice("buy", "Buy"), new Ask.Choice("fail", "Payment fails"), new Ask.Choice("cancel", "Cancel"));
        Ask.player("purchase", "Store", product.title() + " for " + product.price() + "?", choices, answer -> {
            switch (answer) {
                case "buy" -> pay(productId);
                case "cancel" -> j2nSafeOnProductPurchaseCancelled("", productId);
                default -> j2nSafeOnProductPurchaseFailed("", productId);
            }
        });
    }

    void n2jFireAllPurchases() {
        App.later(0, () -> readHeld().forEach(this::reportPaid));
    }

    void n2jFinalizeTransaction(String transactionId) {
        Map<String, String> held = readHeld();
        if (held.remove(transactionId) != null)
            writeHeld(held);
    }

    /** With the currency's own decimals, and with blanks that the game's fonts have. */
    static String FormatPrice(float price, String currencyCode) {
        NumberFormat format = NumberFormat.getCurrencyInstance();
        try {
            Currency currency = Currency.getInstance(currencyCode);
            format.setCurrency(currency);
            format.setMaximumFractionDigits(currency.getDefaultFractionDigits());
            format.setMinimumFractionDigits(currency.getDefaultFractionDigits());
        } catch (IllegalArgumentException unknown) {
            return String.format("%.2f %s", price, currencyCode).strip();
        }
        return format.format(price).replaceAll("[\u00a0\u202f]", " ");
    }

    /** A payment that can't be written down has not happened. */
    private void pay(String productId) {
        String transactionId = UUID.randomUUID().toString();
        Map<String, String> held = readHeld();
        held.put(transactionId, productId);
        writeHeld(held);
        if (readHeld().containsKey(transactionId))
            reportPaid(transactionId, productId);
        else
            j2nSafeOnProductPurchaseFailed(transactionId, productId);
    }

    /** The development server checks the signature instead of believing the receipt. */
    private void reportPaid(String transactionId, String productId) {
        String signature = SignInHelper.proof("purchase " + transactionId + " " + productId);
        String receipt = "{\"orderId\":" + quoted(transactionId) + ",\"productId\":" + quoted(productId)
            + ",\"signature\":" + quoted(signature) + "}";
        j2nSafeOnProductPurchased(receipt, transactionId, productId, "");
    }

    /** Product ids by transaction id. */
    private static Map<String, String> readHeld() {
        Map<String, String> held = new LinkedHashMap<>();
        Settings.read(HELD_FILE).lines().map(line -> line.split(" ")).filter(words -> words.length == 2)
            .forEach(words -> held.put(words[0], words[1]));
        return held;
    }

    private static void writeHeld(Map<String, String> held) {
        Settings.write(HELD_FILE, held.entrySet().stream()
            .map(purchase -> purchase.getKey() + " " + purchase.getValue() + "\n").collect(Collectors.joining()));
    }

    private static Map<String, Product> readCatalogue() {
        Map<String, Product> products = new HashMap<>();
        for (String line : Settings.readAsset(CATALOGUE_FILE).lines().toList()) {
            String[] words = line.strip().split("\\s+", 4);
            if (words.length == 4 && words[1].matches("\\d{1,15}") && !line.startsWith("//"))
                products.put(words[0], new Product(words[0], Long.parseLong(words[1]), words[2], words[3]));
        }
        return products;
    }

    private static String quoted(String text) {
        return "\"" + text.replace("\\", "\\\\").replace("\"", "\\\"") + "\"";
    }
}
