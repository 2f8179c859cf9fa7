const { request } = require('node:http')
const { connect } = require('node:net')

const SERVER_PATH = /^\/(api\/|health$|runtime-config\.json$)/
const { CORVANE_HOST, CORVANE_PORT } = process.env
const SERVER = { host: CORVANE_HOST || '127.0.0.1', port: CORVANE_PORT || 4300 }

/** While developing, Metro serves the page; what that asks of its server goes on to the one beside Metro. */
module.exports = function withServer(metro) {
  return (incoming, outgoing, next) => {
    takeSockets(incoming.socket.server)
    return SERVER_PATH.test(incoming.url)
      ? forward(incoming, outgoing)
      : metro(incoming, outgoing, next)
  }
}

function forward(incoming, outgoing) {
  const { method, url: path, headers } = incoming
  const asked = request({ ...SERVER, method, path, headers }, (answer) => {
    outgoing.writeHead(answer.statusCode, answer.headers)
    answer.pipe(outgoing)
  })
  asked.on('error', () => {
    if (!outgoing.headersSent) outgoing.writeHead(502)
    outgoing.end()
  })
  incoming.pipe(asked)
}

const taken = new WeakSet()

/** Metro hangs up on every WebSocket that isn't its own, so it must not see those of the server. */
function takeSockets(metroServer) {
  if (taken.has(metroServer)) return
  taken.add(metroServer)
  const listeners = metroServer.listeners('upgrade')
  metroServer.removeAllListeners('upgrade')
  metroServer.on('upgrade', (incoming, socket, head) => {
    if (SERVER_PATH.test(incoming.url)) return forwardSocket(incoming, socket, head)
    for (const listener of listeners) listener.call(metroServer, incoming, socket, head)
  })
}

function forwardSocket({ url, rawHeaders }, socket, head) {
  const server = connect(SERVER)
  const headers = rawHeaders.map((text, index) => text + (index % 2 === 0 ? ': ' : '\r\n'))
  server.write(`GET ${url} HTTP/1.1\r\n${headers.join('')}\r\n`)
  server.write(head)
  server.pipe(socket).pipe(server)
  server.on('error', () => socket.destroy())
  socket.on('error', () => server.destroy())
}
