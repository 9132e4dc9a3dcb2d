"""Runs a CUPS server with the paused printer "hall" in the given folder, and prints its address once it listens."""
import os
import pathlib
import socket
import sys
import time

folder = pathlib.Path(sys.argv[1])
with socket.create_server(("127.0.0.1", 0)) as probe:
    port = probe.getsockname()[1]

for name in ("RequestRoot", "TempDir"):
    (folder / name).mkdir()
(folder / "cupsd.conf").write_text(f"""Listen 127.0.0.1:{port}
Browsing No
<Policy default>
JobPrivateValues none
<Limit All>
Order deny,allow
</Limit>
</Policy>
""")
(folder / "cups-files.conf").write_text(
    "".join(f"{key} {folder}\n" for key in ("ServerRoot", "CacheDir", "StateDir"))
    + "".join(f"{key} {folder}/{key}\n" for key in ("RequestRoot", "TempDir", "AccessLog", "ErrorLog", "PageLog", "Printcap")))
(folder / "printers.conf").write_text("""<DefaultPrinter hall>
Info Hall printer
DeviceURI file:///dev/null
State Stopped
Accepting Yes
</DefaultPrinter>
""")

# The server keeps this process's identity, so that whoever ends the one ends the other.
if os.fork() == 0:
    for _ in range(200):
        try:
            socket.create_connection(("127.0.0.1", port)).close()
            print(f"127.0.0.1:{port}", flush=True)
            break
        except OSError:
            time.sleep(0.05)
    os._exit(0)
os.execv("/usr/sbin/cupsd", ["cupsd", "-f", "-c", folder / "cupsd.conf", "-s", folder / "cups-files.conf"])
