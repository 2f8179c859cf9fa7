/*
 * Checks how the text of environment variables becomes settings: what counts as unset, what is
 * refused and in which words, and when the port is fixed. Each test hands readSettings a plain
 * object, so nothing has to be set in process.env. Two tests watch that addresses with a password
 * or a key don't get into the messages.
 */
import { expect, it } from 'vitest'
import { readSettings } from './settings'

const NAMES = [
  'CORVANE_HOST',
  'CORVANE_PORT',
  'CORVANE_DATA',
  'DATABASE_URL',
  'CORVANE_PUBLIC_URL',
  'CORVANE_ENV',
  'CORVANE_MINI_PROGRAM_URL',
  'CORVANE_CUSTOMER_SERVICE_URL',
  'CORVANE_ANDROID_MIN_VERSION',
  'CORVANE_FORCE_UPDATE_MESSAGE',
  'CORVANE_ASSISTANT_MODEL',
  'CORVANE_ASSISTANT_KEY',
  'CORVANE_SLIP_READER',
  'CORVANE_SPEECH_URL',
]

it('takes an empty setting for one that is not there', () => {
  const empty = Object.fromEntries(NAMES.map((name) => [name, '']))
  expect(readSettings(empty)).toEqual(readSettings({}))
})

it.each([
  [{ CORVANE_HOST: 'http://0.0.0.0' }, 'not the name or the address of a machine.'],
  [{ CORVANE_PORT: '65536' }, 'not a port from 0 to 65535.'],
  [{ CORVANE_PUBLIC_URL: 'shop.example' }, 'not an address such as https://shop.example.'],
  [{ CORVANE_PUBLIC_URL: 'https://a.example/b' }, 'not an address such as https://shop.example.'],
  [{ CORVANE_ENV: 'prod' }, 'not development or production.'],
  [{ CORVANE_IOS_MIN_VERSION: 'v2' }, 'not a version such as 1.4.2.'],
  [{ CORVANE_MINI_PROGRAM_URL: 'shop' }, 'not an address.'],
  [{ CORVANE_ASSISTANT_MODEL: 'foo' }, 'not rules or http.'],
  [{ CORVANE_SLIP_READER: 'foo' }, 'not own, http or off.'],
])('refuses %o', (environment, expected) => {
  const [[name, text] = []] = Object.entries(environment)
  expect(() => readSettings(environment)).toThrow(`${name} is "${text}", ${expected}`)
})

// 4300 is also the default. Naming it still counts as a choice and fixes the port.
it.each([
  [{}, false],
  [{ CORVANE_PORT: '4300' }, true],
  [{ CORVANE_ENV: 'production' }, true],
])('with %o, the server keeps to its port: %s', (environment, isKept) => {
  expect(readSettings(environment).isPortFixed).toBe(isKept)
})

it('refuses a database without a protocol, and keeps its password to itself', () => {
  const read = () => readSettings({ DATABASE_URL: 'shop:secret@localhost/shop' })
  // The lookahead is tried before each character after "must be", so the pattern fails wherever
  // "secret" begins in the message.
  expect(read).toThrow(/^DATABASE_URL must be ((?!secret).)+$/)
})

// Speech has no choice to make: its address alone switches it on. The other two read an address
// only after http is chosen.
it.each([
  ['CORVANE_ASSISTANT', { CORVANE_ASSISTANT_MODEL: 'http' }, 'assistantModel'],
  ['CORVANE_SLIP_READER', { CORVANE_SLIP_READER: 'http' }, 'slipReader'],
  ['CORVANE_SPEECH', {}, 'speechModel'],
] as const)('%s needs the address and the name of a model', (prefix, choice, setting) => {
  const read = (url: string, name: string) =>
    readSettings({ ...choice, [`${prefix}_URL`]: url, [`${prefix}_NAME`]: name })[setting]
  // This parses as a URL whose protocol is localhost:, so it is refused for not being http. A
  // message without a question mark can't contain the query with the key.
  expect(() => read('localhost:80/?key=secret', 'eye')).toThrow(
    new RegExp(`^${prefix}_URL must be [^?]+$`),
  )
  expect(() => read('https://models.test/', '')).toThrow(`${prefix}_NAME must be`)
  expect(read('https://models.test/', 'eye')).toEqual({
    url: 'https://models.test/',
    model: 'eye',
    key: '',
  })
})
