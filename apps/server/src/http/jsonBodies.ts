import type { FastifyInstance } from 'fastify'

/** Devices name JSON as the type of every request, also of those that carry nothing. */
export function acceptJsonBodies(http: FastifyInstance): void {
  const parseJson = http.getDefaultJsonParser('error', 'error')
  http.removeContentTypeParser('application/json')
  http.addContentTypeParser<string>(
    'application/json',
    { parseAs: 'string' },
    (request, body, done) => {
      if (body === '') return done(null, undefined)
      parseJson(request, withoutBrokenCharacters(body), (error, value) =>
        done(error ?? (isDeeperThan(MOST_LEVELS, value) ? TOO_DEEP : null), value),
      )
    },
  )
}

/** Devices nest a handful. Whatever reads or writes a value level by level fails at thousands. */
const MOST_LEVELS = 32
const TOO_DEEP = Object.assign(new Error('The body is nested too deeply'), { statusCode: 400 })

function isDeeperThan(levels: number, value: unknown): boolean {
  if (typeof value !== 'object' || value === null) return false
  return levels === 0 || Object.values(value).some((part) => isDeeperThan(levels - 1, part))
}

/** What JSON escapes with a backslash; whole emojis and all that isn't broken come as 12 or 2 characters. */
const ESCAPED = /\\u(?:d[89ab][\da-f]{2}\\ud[c-f][\da-f]{2}|0000|d[89a-f][\da-f]{2})|\\./gi

/** The database refuses half an emoji, which a field's greatest length cuts off, and the character 0. */
function withoutBrokenCharacters(json: string): string {
  if (!/\\u(?:0000|d[89a-f])/i.test(json)) return json
  return json.replace(ESCAPED, (escaped) => (escaped.length === 6 ? '' : escaped))
}
