// A real Socket.IO server for the tests of the client: node server.js <port> [<key and certificate for TLS>]
// Port 0 takes any free port. The server prints its port as soon as it is listening.
import { readFileSync } from "node:fs";
import { createServer } from "node:http";
import { createServer as createSecureServer } from "node:https";
import { gzipSync } from "node:zlib";
import { Server } from "socket.io";

const [port, pem] = process.argv.slice(2);

function answer(request, response) {
    if (request.url === "/moved") return response.writeHead(302, { Location: "/page" }).end();
    response.writeHead(200, { "Content-Encoding": "gzip" }).end(gzipSync("a page"));
}

const tls = pem && { key: readFileSync(pem), cert: readFileSync(pem) };
const http = tls ? createSecureServer(tls, answer) : createServer(answer);
const io = new Server(http, { allowEIO3: true, transports: ["websocket"], pingInterval: 300, pingTimeout: 700 });

io.use((socket, next) => next(socket.handshake.query.jwt === "stranger" ? new Error("who are you?") : undefined));
io.on("connection", (socket) => {
    const { jwt, EIO } = socket.handshake.query;
    socket.emit("welcome", Buffer.from(`${EIO} ${jwt} ${socket.id}`));
    socket.on("request", (bytes) => socket.emit("response", Buffer.from(bytes).reverse()));
    socket.on("leave", () => socket.disconnect());
});

http.listen(Number(port), "127.0.0.1", () => console.log(http.address().port));
