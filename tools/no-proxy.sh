# To be sourced before the game or its tests run: their server is on this machine, where no proxy leads.
unset http_proxy HTTP_PROXY
export no_proxy=localhost,127.0.0.1 NO_PROXY=localhost,127.0.0.1
