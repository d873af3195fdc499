package com.zandorav.qzk;

import java.awt.GraphicsEnvironment;
import java.awt.event.KeyEvent;
import java.io.IOException;
import java.io.InputStream;
import java.io.OutputStream;
import java.net.URL;
import java.nio.charset.StandardCharsets;
import java.nio.file.Files;
import java.nio.file.Path;
import java.security.GeneralSecurityException;
import java.security.KeyStore;
import java.security.cert.CertificateFactory;
import javax.net.ssl.HttpsURLConnection;
import javax.net.ssl.SSLContext;
import javax.net.ssl.TrustManagerFactory;
import javax.swing.JComponent;
import javax.swing.JEditorPane;
import javax.swing.JFrame;
import javax.swing.JScrollPane;
import javax.swing.KeyStroke;
import javax.swing.SwingUtilities;

/**
 * Pages of the game's own server: policy, help and the like. As no browser trusts it, a plain window shows them. It has
 * a process of its own: it stays until the player closes it, and a game that has ended is gone.
 */
final class Page {
    /** Stands for the game's server in settings and design data, which don't know its port. */
    static final String HOST = "https://support.localhost/";

    private static final int PATIENCE = 10_000; // milliseconds

    private static int comingCount; // asked for, and not yet in a window

    private Page() {}

    static boolean isOurs(String address) {
        return address.startsWith(HOST) || address.startsWith(server());
    }

    static void open(String address) {
        String path = address.substring(address.startsWith(HOST) ? HOST.length() : server().length());
        count(1);
        Thread reader = new Thread(() -> {
            try {
                show(read(new URL(server() + path)));
            } catch (IOException | GeneralSecurityException failed) {
                Logger.logNative(Logger.WARNING, "Page", "Can't open a page: " + failed.getMessage());
            } finally {
                count(-1);
            }
        }, "page");
        reader.setDaemon(true);
        reader.start();
    }

    /** Until those that the player has asked for are in their windows. */
    static synchronized void awaitShown() throws InterruptedException {
        while (comingCount > 0)
            Page.class.wait();
    }

    private static synchronized void count(int change) {
        comingCount += change;
        Page.class.notifyAll();
    }

    /** Such as "https://localhost:8443/". */
    private static String server() {
        String endpoint = Settings.text("server.endpoint", "https://localhost:8443/api/");
        return endpoint.substring(0, endpoint.indexOf('/', "https://".length()) + 1);
    }

    private static String read(URL address) throws IOException, GeneralSecurityException {
        HttpsURLConnection connection = (HttpsURLConnection) address.openConnection();
        connection.setSSLSocketFactory(trustingTheServer().getSocketFactory());
        connection.setConnectTimeout(PATIENCE);
        connection.setReadTimeout(PATIENCE);
        connection.setRequestProperty("X-Language", Settings.language());
        try (InputStream body = connection.getInputStream()) {
            return new String(body.readAllBytes(), StandardCharsets.UTF_8);
        }
    }

    private static SSLContext trustingTheServer() throws IOException, GeneralSecurityException {
        KeyStore trusted = KeyStore.getInstance(KeyStore.getDefaultType());
        trusted.load(null, null);
        try (InputStream file = Files.newInputStream(Path.of(Settings.text("server.trust", "cacert.pem")))) {
            trusted.setCertificateEntry("server", CertificateFactory.getInstance("X.509").generateCertificate(file));
        }
        TrustManagerFactory judges = TrustManagerFactory.getInstance(TrustManagerFactory.getDefaultAlgorithm());
        judges.init(trusted);
        SSLContext context = SSLContext.getInstance("TLS");
        context.init(null, judges.getTrustManagers(), null);
        return context;
    }

    private static void show(String page) throws IOException {
        Outside.show("page", titleOf(page));
        if (GraphicsEnvironment.isHeadless())
            return;
        String java = System.getProperty("java.home") + "/bin/java";
        String classes = System.getProperty("java.class.path");
        Process window = new ProcessBuilder(java, "-cp", classes, Page.class.getName())
            .redirectOutput(ProcessBuilder.Redirect.DISCARD)
            .redirectError(ProcessBuilder.Redirect.DISCARD)
            .start();
        try (OutputStream input = window.getOutputStream()) {
            input.write(page.getBytes(StandardCharsets.UTF_8));
        }
    }

    /** The window's process: shows the page that it is given as its input. */
    public static void main(String[] args) throws IOException {
        String page = new String(System.in.readAllBytes(), StandardCharsets.UTF_8);
        SwingUtilities.invokeLater(() -> {
            JEditorPane text = new JEditorPane("text/html", page);
            text.setEditable(false);
            text.setCaretPosition(0);
            JFrame window = new JFrame(titleOf(page));
            window.setDefaultCloseOperation(JFrame.DISPOSE_ON_CLOSE);
            // When it is let go: else the game, which gets the focus, would take that for its own back key.
            KeyStroke escape = KeyStroke.getKeyStroke(KeyEvent.VK_ESCAPE, 0, true);
            window.getRootPane().registerKeyboardAction(event -> window.dispose(), escape,
                JComponent.WHEN_IN_FOCUSED_WINDOW);
            window.add(new JScrollPane(text));
            window.setSize(560, 520);
            window.setLocationRelativeTo(null);
            window.setAlwaysOnTop(true); // a click on the game mustn't hide it
            window.setVisible(true);
        });
    }

    private static String titleOf(String page) {
        return page.replaceAll("(?s).*<title>(.*?)</title>.*", "$1");
    }
}
