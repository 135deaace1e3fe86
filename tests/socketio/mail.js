// A mail server that requires TLS: node mail.js <port> <key and certificate> <file for received mail>
// Port 0 takes any free port. The server prints its port as soon as it is listening.
import { readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:net";
import { TLSSocket } from "node:tls";

const [port, pem, file] = process.argv.slice(2);
const tls = { isServer: true, key: readFileSync(pem), cert: readFileSync(pem) };

function talk(socket, isSecret) {
    let text = "", mail = null, envelope = "";
    const hear = (chunk) => {
        text += chunk;
        for (let end; (end = text.indexOf("\r\n")) >= 0; ) {
            const line = text.slice(0, end);
            text = text.slice(end + 2);
            if (mail !== null && line !== ".") mail += line + "\n";
            else if (mail !== null) {
                writeFileSync(file, envelope + mail);
                mail = null;
                socket.write("250 thank you\r\n");
            } else if (line.startsWith("EHLO")) socket.write(isSecret ? "250 test\r\n" : "250-test\r\n250 STARTTLS\r\n");
            else if (line === "STARTTLS") {
                socket.removeListener("data", hear);
                socket.write("220 go on\r\n");
                return talk(new TLSSocket(socket, tls), true);
            } else if (!isSecret) socket.write("530 only in secret\r\n");
            else if (line === "DATA") {
                mail = "";
                socket.write("354 go on\r\n");
            } else if (line === "QUIT") socket.end("221 bye\r\n");
            else {
                envelope += line + "\n";
                socket.write("250 ok\r\n");
            }
        }
    };
    socket.on("data", hear).on("error", () => {});
}

const server = createServer((socket) => {
    socket.write("220 test\r\n");
    talk(socket, false);
});
server.listen(Number(port), "127.0.0.1", () => console.log(server.address().port));
