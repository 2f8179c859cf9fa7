/*
 * Sends requests through `inject`, which needs no open port, to servers from `createHttp` with one
 * small route each. The routes throw or echo what they were given, so the answers show what the
 * shared error handling, body reading and address check do on their own.
 */
import { expect, it } from 'vitest'
import { createHttp } from './createHttp'

it('an unexpected error reaches the log with its cause, and neither log nor answer tells secrets', async () => {
  const lines: string[] = []
  const http = createHttp({ write: (line) => lines.push(line) })
  http.post('/api/sales', () => {
    // Errors from a database can carry the values of their query. Here these sit on the cause, one
    // level below the error that is thrown.
    const cause = Object.assign(new Error('deadlock detected'), { params: ['secret-value'] })
    throw new Error('The sale was not stored', { cause })
  })
  const answer = await http.inject({
    method: 'POST',
    url: '/api/sales?token=secret-query',
    headers: { authorization: 'Bearer secret-token', cookie: 'session=secret-cookie' },
    payload: { phone: 'secret-body' },
  })

  expect(answer.statusCode).toBe(500)
  expect(answer.json()).toEqual({
    success: false,
    code: 'INTERNAL_ERROR',
    message: '服务异常，请稍后重试',
  })
  // With exactly one line, the checks on `lines[0]` cover the whole log.
  expect(lines).toHaveLength(1)
  expect(lines[0]).toContain('/api/sales')
  expect(lines[0]).toContain('The sale was not stored')
  expect(lines[0]).toContain('deadlock detected')
  expect(lines[0]).not.toContain('secret')
})

it('half an emoji, cut off at a field’s greatest length, does not fail a request', async () => {
  const http = createHttp()
  http.post('/name', ({ body }) => JSON.stringify(body))
  const send = async (payload: string) => {
    const headers = { 'content-type': 'application/json' }
    return (await http.inject({ method: 'POST', url: '/name', headers, payload })).json()
  }
  const name = String.raw`\u4e8c\u5e97\ud83d\udc57 \\ud83d \" \ud83d\u0000`
  expect(await send(`{"name":"${name}"}`)).toEqual({ name: '二店👗 \\ud83d " ' })
})

// Each case has a title and a body. Arrays put into a template string are joined by commas, which
// makes the generated fields and items valid JSON.
it.each([
  [
    'fields a hundred thousand levels deep',
    `{"name":${'['.repeat(100_000)}${']'.repeat(100_000)}}`,
  ],
  ['a record of thousands of fields', `{${Array.from({ length: 5_000 }, (_, n) => `"${n}":""`)}}`],
  [
    'records whose fields are ever new',
    `[${Array.from({ length: 5_000 }, (_, n) => `{"same":"","${n}":""}`)}]`,
  ],
  [
    'records whose fields come in ever another order',
    `[${Array.from({ length: 5_000 }, (_, n) => `{"${n % 99}":"","${n % 98}":""}`)}]`,
  ],
  ['a list of very many items', `{"name":["]\\""${',0'.repeat(300_000)}]}`],
])('%s are the sender’s fault', async (_, payload) => {
  const http = createHttp()
  http.post('/name', ({ body }) => JSON.stringify(body))
  const headers = { 'content-type': 'application/json' }
  const answer = await http.inject({ method: 'POST', url: '/name', headers, payload })
  // This code goes with statuses from 400 to 499; a reader that broke down over the body would
  // give `INTERNAL_ERROR` instead.
  expect(answer.json()).toMatchObject({ code: 'INVALID_PARAMETER' })
})

it('an address with the character 0, which the database refuses, is the sender’s fault', async () => {
  const http = createHttp()
  http.get('/name/:name', ({ params }) => params)
  // `%25` is an escaped percent sign, so `%2500` means the harmless text "%00" and passes. The
  // other two hold the character itself, once in the path and once in the query.
  const statuses = ['/name/%E8%8A%B3?of=%2500', '/name/a%00', '/name/a?of=%00'].map(
    async (url) => (await http.inject(url)).statusCode,
  )
  expect(await Promise.all(statuses)).toEqual([200, 400, 400])
})
