"""An SMTP server on a free loopback port, for the mail tests.

Usage: smtp_server.py FOLDER plain|tls|silent

Prints its port. Each message that it takes is left in FOLDER: the envelope, the raw text, and the body and the
attachments as Python's parser finds them. It knows nobody called "nobody". With "tls" it wants STARTTLS and the login ann/secret. With
"silent" it never answers the farewell.
"""

import asyncio
import email
import logging
import pathlib
import ssl
import subprocess
import sys

from aiosmtpd.smtp import SMTP, AuthResult

folder = pathlib.Path(sys.argv[1])


class Recorder:
    async def handle_DATA(self, server, session, envelope):
        (folder / "envelope").write_text(f"{envelope.mail_from} > {' '.join(envelope.rcpt_tos)}")
        (folder / "raw").write_bytes(envelope.content)
        for part in email.message_from_bytes(envelope.content).walk():
            if not part.is_multipart():
                (folder / part.get_filename("body")).write_bytes(part.get_payload(decode=True))
        return "250 OK"

    async def handle_RCPT(self, server, session, envelope, address, options):
        if address.startswith("nobody"):
            return "550 No such user"
        envelope.rcpt_tos.append(address)
        return "250 OK"

    async def handle_QUIT(self, server, session, envelope):
        if sys.argv[2] == "silent":
            await asyncio.Event().wait()
        return "221 Bye"


def authenticate(server, session, envelope, mechanism, login):
    return AuthResult(success=tuple(login) == (b"ann", b"secret"), handled=False)


def tls_options():
    command = ("openssl req -x509 -newkey ec -pkeyopt ec_paramgen_curve:P-256 -nodes -subj /CN=localhost "
               "-addext subjectAltName=IP:127.0.0.1 -keyout -")
    pem = subprocess.run(command.split(), check=True, capture_output=True).stdout
    (folder / "identity.pem").write_bytes(pem)
    context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    context.load_cert_chain(folder / "identity.pem")
    return dict(tls_context=context, require_starttls=True, authenticator=authenticate, auth_required=True)


async def serve():
    options = tls_options() if sys.argv[2] == "tls" else {}
    server = await asyncio.get_running_loop().create_server(
        lambda: SMTP(Recorder(), hostname="localhost", **options), "127.0.0.1", 0)
    print(server.sockets[0].getsockname()[1], flush=True)
    await server.serve_forever()


logging.disable()
asyncio.run(serve())
