const { request } = require('node:http')

const SERVER_PATH = /^\/(api\/|health$|runtime-config\.json$)/

/** While developing, Metro serves the page; what that asks of its server goes on to the one beside Metro. */
module.exports = function withServer(metro) {
  return (incoming, outgoing, next) =>
    SERVER_PATH.test(incoming.url) ? forward(incoming, outgoing) : metro(incoming, outgoing, next)
}

function forward(incoming, outgoing) {
  const { method, url: path, headers } = incoming
  const port = process.env.CORVANE_PORT || 4300
  const asked = request({ host: '127.0.0.1', port, method, path, headers }, (answer) => {
    outgoing.writeHead(answer.statusCode, answer.headers)
    answer.pipe(outgoing)
  })
  asked.on('error', () => {
    if (!outgoing.headersSent) outgoing.writeHead(502)
    outgoing.end()
  })
  incoming.pipe(asked)
}
