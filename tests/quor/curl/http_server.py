"""An HTTP server on a free loopback port, which it prints.

Usage: http_server.py plain|tls|http2

With "tls" and "http2", its certificate is self-signed. With "http2" it also says that it prefers that, and cannot speak it.

/redirect/CODE/PATH  redirects to /PATH, or to PATH if that is a whole URL
                        /loop  redirects to itself     /missing  is not found
/count               the number of requests before this one
/keep-alive          whether the client keeps the connection alive
/meet                answers once two requests are waiting
/header/NAME         that header. The server ignores Expect otherwise
/cut                 ends within the headers
/unannounced         echoes as below, without saying how much
/trailed             sends a header after the body
anything else        echoes the method, the header X-Test and the body
"""

import http.server
import itertools
import ssl
import subprocess
import sys
import tempfile
import threading

requests = itertools.count()
meeting = threading.Barrier(2)


def is_kept_alive(client, server):
    """Whether the client's system keeps the connection alive. It shows another timer until all has been received."""
    timer = retransmission = "01"
    while timer == retransmission:
        with open("/proc/net/tcp") as connections:
            ends = f":{client:04X} 0100007F:{server:04X} "
            timer = next(line.split()[5][:2] for line in connections if ends in line)
    return timer == "02"


class Handler(http.server.BaseHTTPRequestHandler):
    protocol_version = "HTTP/1.1"

    def answer(self, status, body=b"", phrase=None, location=None):
        self.send_response(status, phrase)
        if location:
            self.send_header("Location", location)
        if self.path == "/unannounced":
            self.send_header("Connection", "close")
        else:
            self.send_header("Content-Length", str(len(body)))
        self.end_headers()
        if self.command != "HEAD":
            self.wfile.write(body)

    def handle_expect_100(self):
        return True

    def serve(self):
        earlier = next(requests)
        body = self.rfile.read(int(self.headers.get("Content-Length", 0)))
        if self.path.startswith("/redirect/"):
            _, _, status, target = self.path.split("/", 3)
            self.answer(int(status), location=target if "://" in target else "/" + target)
        elif self.path == "/loop":
            self.answer(302, location="/loop")
        elif self.path == "/missing":
            self.answer(404, phrase="Not Here At All")
        elif self.path == "/count":
            self.answer(200, str(earlier).encode())
        elif self.path == "/keep-alive":
            self.answer(200, str(is_kept_alive(self.client_address[1], self.server.server_port)).encode())
        elif self.path == "/meet":
            meeting.wait(60)
            self.answer(200)
        elif self.path.startswith("/header/"):
            self.answer(200, self.headers.get(self.path[8:], "-").encode())
        elif self.path == "/cut":
            self.wfile.write(b"HTTP/1.1 200 OK\r\nServer: x\r\n")
            self.close_connection = True
        elif self.path == "/trailed":
            self.wfile.write(b"HTTP/1.1 200 OK\r\nTransfer-Encoding: chunked\r\n\r\n1\r\nx\r\n0\r\nX-Late: y\r\n\r\n")
        else:
            self.answer(200, f"{self.command} {self.headers.get('X-Test', '-')} ".encode() + body)

    do_GET = do_HEAD = do_POST = do_PUT = do_PATCH = do_DELETE = do_OPTIONS = serve

    def log_message(self, *_):
        pass


server = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Handler)
server.handle_error = lambda *_: None  # A client may go away.
if sys.argv[1] != "plain":
    with tempfile.NamedTemporaryFile() as pem:
        command = ("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=localhost "
                   "-addext subjectAltName=IP:127.0.0.1 -keyout -")
        subprocess.run(command.split(), stdout=pem, stderr=subprocess.DEVNULL, check=True)
        context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        context.load_cert_chain(pem.name)
    if sys.argv[1] == "http2":
        context.set_alpn_protocols(["h2", "http/1.1"])
    server.socket = context.wrap_socket(server.socket, server_side=True)
print(server.server_port, flush=True)
server.serve_forever()
