/** Where SMS codes go while there is no provider: a page for whoever develops on this machine. */

import type { FastifyInstance, FastifyRequest } from 'fastify'
import type { SmsProvider } from './smsCodes'

export const SMS_OUTBOX_PATH = '/sms-outbox'

const KEPT = 20
const PROXY_HEADERS = ['forwarded', 'via', 'x-forwarded-for', 'x-forwarded-host', 'x-real-ip']

interface Message {
  readonly phone: string
  readonly code: string
  readonly sentAt: Date
}

/** The codes stay in this process's memory. */
export function addSmsOutbox(http: FastifyInstance): SmsProvider {
  let messages: readonly Message[] = []
  http.get(SMS_OUTBOX_PATH, (request, reply) => {
    if (!isFromThisMachine(request)) return reply.callNotFound()
    return reply
      .header('cache-control', 'no-store')
      .type('text/html; charset=utf-8')
      .send(page(messages))
  })
  return {
    sendCode: async (phone, code) => {
      messages = [{ phone, code, sentAt: new Date() }, ...messages].slice(0, KEPT)
    },
  }
}

/**
 * A proxy or a tunnel on this machine passes strangers on, and a foreign page may point its own name at this address:
 * none of them sees a code.
 */
export function isFromThisMachine({ headers, hostname, port, socket }: FastifyRequest): boolean {
  // A socket that also takes IPv6 puts this before the older addresses.
  const address = socket.localAddress?.replace('::ffff:', '') ?? ''
  return (
    (socket.remoteAddress === socket.localAddress || address.startsWith('127.')) &&
    ['localhost', address, `[${address}]`].includes(hostname) &&
    (port ?? 80) === socket.localPort &&
    // Some proxies add no header, but none passes this one on.
    headers.connection === 'keep-alive' &&
    PROXY_HEADERS.every((name) => headers[name] === undefined)
  )
}

function page(messages: readonly Message[]): string {
  const rows = messages.map(
    ({ phone, code, sentAt }) =>
      `<tr><td>${phone}</td><td><b>${code}</b></td><td>${sentAt.toLocaleTimeString('zh-CN')}</td></tr>`,
  )
  return `<!doctype html>
<html lang="zh-CN">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta http-equiv="refresh" content="3">
<title>短信验证码</title>
<style>body{font:18px system-ui;margin:2em}td{padding:.4em 1.5em .4em 0}</style>
<h1>短信验证码</h1>
<p>${rows.length > 0 ? '最新的在最上面。' : '还没有验证码。'}</p>
<table>${rows.join('')}</table>
</html>`
}
