import type { FastifyInstance, FastifyRequest } from 'fastify'
import { serveOthers } from '../serveOthers'
import { isOfUsualShape } from './jsonShape'

/** In characters, what takes a moment to read. */
const LARGE = 1_000_000

/** Devices name JSON as the type of every request, also of those that carry nothing. */
export function acceptJsonBodies(http: FastifyInstance): void {
  const parseJson = http.getDefaultJsonParser('error', 'error')
  http.removeContentTypeParser('application/json')
  http.addContentTypeParser<string>(
    'application/json',
    { parseAs: 'string' },
    async (request: FastifyRequest, body: string) => {
      if (body === '') return undefined
      if (!isOfUsualShape(body)) throw UNUSUAL
      const isLarge = body.length > LARGE
      if (isLarge) await serveOthers()
      const value = await new Promise((resolve, reject) => {
        parseJson(request, withoutBrokenCharacters(body), (error, parsed) =>
          error ? reject(error) : resolve(parsed),
        )
      })
      if (isLarge) await serveOthers()
      return value
    },
  )
}

const UNUSUAL = Object.assign(new Error('No device sends such a body'), { statusCode: 400 })

/** What JSON escapes with a backslash: whole emojis and all that isn't broken are caught, to be kept. */
const ESCAPED = /(\\ud[89ab][\da-f]{2}\\ud[c-f][\da-f]{2})|\\u(?:0000|d[89a-f][\da-f]{2})|(\\.)/gi

/** The database refuses half an emoji, which a field's greatest length cuts off, and the character 0. */
function withoutBrokenCharacters(json: string): string {
  return /\\u(?:0000|d[89a-f])/i.test(json) ? json.replace(ESCAPED, '$1$2') : json
}
