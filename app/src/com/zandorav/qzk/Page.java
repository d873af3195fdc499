package com.zandorav.qzk;

import java.awt.GraphicsEnvironment;
import java.awt.event.WindowAdapter;
import java.awt.event.WindowEvent;
import java.io.IOException;
import java.io.InputStream;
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
import javax.swing.JEditorPane;
import javax.swing.JFrame;
import javax.swing.JScrollPane;
import javax.swing.SwingUtilities;

/** Pages of the game's own server: policy, help and the like. As no browser trusts it, a plain window shows them. */
final class Page {
    /** Stands for the game's server in settings and design data, which don't know its port. */
    static final String HOST = "https://support.localhost/";

    private static final int PATIENCE = 10_000; // milliseconds

    private static int openCount; // those that are still being read too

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
            } catch (IOException | GeneralSecurityException | Error failed) { // an error when no window can be had
                Logger.logNative(Logger.WARNING, "Page", "Can't open a page: " + failed.getMessage());
                count(-1);
            }
        }, "page");
        reader.setDaemon(true);
        reader.start();
    }

    /** Pages stay when the game has ended, until the player closes them. */
    static synchronized void awaitClosed() throws InterruptedException {
        while (openCount > 0)
            Page.class.wait();
    }

    private static synchronized void count(int change) {
        openCount += change;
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

    private static void show(String page) {
        String title = page.replaceAll("(?s).*<title>(.*?)</title>.*", "$1");
        Outside.show("page", title);
        if (GraphicsEnvironment.isHeadless()) {
            count(-1);
            return;
        }
        SwingUtilities.invokeLater(() -> {
            JEditorPane text = new JEditorPane("text/html", page);
            text.setEditable(false);
            text.setCaretPosition(0);
            JFrame window = new JFrame(title);
            window.setDefaultCloseOperation(JFrame.DISPOSE_ON_CLOSE);
            window.addWindowListener(new WindowAdapter() {
                @Override
                public void windowClosed(WindowEvent event) {
                    count(-1);
                }
            });
            window.add(new JScrollPane(text));
            window.setSize(560, 520);
            window.setLocationRelativeTo(null);
            window.setAlwaysOnTop(true); // a click on the game mustn't hide it
            window.setVisible(true);
        });
    }
}
