/*
 * Writes through a logger and reads the exported text back, to pin down what the run log keeps, in
 * which order, and what it must leave out. The log is one buffer for the whole module, so it is
 * emptied before each test.
 */
import { beforeEach, expect, it } from 'vitest'
import { LOG_BUFFER_SIZE, LogCollector } from './logCollector'
import { createLogger } from './logger'

const logger = createLogger('Test')

async function exported(): Promise<string> {
  return (await LogCollector.exportAsText()).text
}

beforeEach(() => LogCollector.init())

it('keeps the latest entries in their order', async () => {
  // This writes one entry more than there is room for: the last one takes the place of entry 0,
  // and the export then has to begin at entry 1.
  for (let n = 0; n <= LOG_BUFFER_SIZE; n += 1) logger.info(`entry ${n}.`)
  const { text, entryCount } = await LogCollector.exportAsText()
  expect(entryCount).toBe(LOG_BUFFER_SIZE)
  expect(text).not.toContain('entry 0.')
  // The full stop tells entry 1 from entry 10 or entry 1000.
  expect(text.split('\n').at(0)).toContain('entry 1.')
  expect(text.split('\n').at(-1)).toContain(`entry ${LOG_BUFFER_SIZE}.`)
})

it('never fails, whatever it is given', async () => {
  // JSON.stringify throws on a bigint and on a circle, so both must have become text before it
  // runs.
  const circular: Record<string, unknown> = { size: 5n }
  circular.self = circular
  Object.defineProperty(circular, 'broken', {
    enumerable: true,
    get: () => {
      throw new Error('gone')
    },
  })
  logger.warn('odd', circular)
  logger.warn('also odd', [undefined, null, () => {}, Symbol('x'), Number.NaN])
  const { proxy, revoke } = Proxy.revocable({}, {})
  // A revoked proxy throws at nearly every touch, so here the whole context becomes one unreadable
  // note, not just a field.
  revoke()
  logger.warn('gone', proxy)
  expect(await exported()).toContain('"size":"5n","self":"[circular]","broken":"[unreadable')
})

it('writes what a record held when it was logged', async () => {
  const record = { step: 'before' }
  logger.info('state', record)
  record.step = 'after'
  expect(await exported()).toContain('before')
})

it('says what lay behind a failure', async () => {
  const cause = new Error('disk is full')
  logger.error('start', new Error('The database did not open', { cause }))
  expect(await exported()).toContain('disk is full')
})

it('holds no secret of a failed request', async () => {
  const config = { headers: { Authorization: 'Bearer abc' } }
  // Of an error only a few named fields are copied. The config is not among them, so its headers
  // are never reached, while code and status are.
  const failure = Object.assign(new Error('refused'), { code: 'AUTH_EXPIRED', status: 401, config })
  logger.error('request', failure)
  // Here the key decides, at either depth: password and authToken are hidden, name is not.
  logger.info('login', { user: { name: 'li', password: 'abc' }, authToken: 'abc' })
  const text = await exported()
  expect(text).toContain('AUTH_EXPIRED')
  expect(text).not.toContain('abc')
})

it('holds no picture, but what was said of it', async () => {
  // The picture has 20,000 characters, more than a context may hold. It is cut out before the
  // length is limited, so the words behind it survive.
  const photo = `data:image/jpeg;base64,${'/9j4'.repeat(5000)}`
  logger.error('shrink', { reason: new Error(`Unable to save ${photo}: no room`) })
  const text = await exported()
  expect(text).toContain('Unable to save data:image/jpeg;base64,…: no room')
  expect(text).not.toContain('9j4')
})
