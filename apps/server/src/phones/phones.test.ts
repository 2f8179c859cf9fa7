/*
 * Publishes a small export into a temporary data folder, signs it with a fresh key and asks the
 * phone routes for it as a phone would. The tests cover the signature and hashes of the code,
 * versions for which there is nothing, the warning about crashing code and the package for
 * Android. They share one server and one log.
 */
import { createHash, generateKeyPairSync, verify } from 'node:crypto'
import { mkdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { makeTemporaryPlace, type TemporaryPlace } from '../database/temporaryPlace'
import { createHttp } from '../http/createHttp'
import { signCode } from './newerCode'
import { addPhoneRoutes } from './phoneRoutes'

/**
 * Shared by all tests: the one about crashes expects it to be empty at first, so the requests
 * before it must not log anything.
 */
const log: string[] = []
const http = createHttp({ write: (line) => log.push(line) })
const keys = generateKeyPairSync('rsa', { modulusLength: 2048 })
const server = 'https://shop.example'

let place: TemporaryPlace
let folder: string

beforeAll(async () => {
  place = await makeTemporaryPlace()
  folder = join(place.dataFolder, 'hot-updater/1.4.2')
  // The paths are relative to the folder of the version; the last one climbs two levels, from
  // hot-updater/1.4.2 to the data folder, and ends up in apk.
  const files = {
    'code-1.hbc': 'code',
    picture1: 'picture',
    'metadata.json': JSON.stringify({
      fileMetadata: {
        android: { bundle: 'code-1.hbc', assets: [{ path: 'picture1', ext: 'png' }] },
      },
    }),
    '../../apk/app-prod-release.apk': 'package',
  }
  await mkdir(folder, { recursive: true })
  await mkdir(join(place.dataFolder, 'apk'))
  for (const [path, content] of Object.entries(files)) await writeFile(join(folder, path), content)
  // Needs the files in place, as it reads metadata.json and hashes what that names. It writes
  // android.json beside them, which the route then looks for.
  await signCode({ folder, version: '1.4.2', server, key: keys.privateKey })
  addPhoneRoutes(http, place.dataFolder)
})

afterAll(async () => {
  await http.close()
  await place.remove()
})

const ask = (version: string, crashed = '') =>
  http.inject({
    url: '/hot-updater',
    headers: { 'expo-runtime-version': version, 'expo-recent-failed-update-ids': crashed },
  })

/** What a phone checks before it runs anything. */
function isSigned(description: string, header: unknown): boolean {
  const [, signature = ''] = /^sig="(.+)"$/.exec(String(header)) ?? []
  return verify(
    'sha256',
    Buffer.from(description),
    keys.publicKey,
    Buffer.from(signature, 'base64'),
  )
}

it('a phone gets the code for its version, and can tell when anything of it was changed', async () => {
  const { body, headers } = await ask('1.4.2-android')
  expect(isSigned(body, headers['expo-signature'])).toBe(true)
  // One changed character in the name of the bundle must be enough to break the signature.
  expect(isSigned(body.replace('code-1', 'code-2'), headers['expo-signature'])).toBe(false)
  const { runtimeVersion, launchAsset, assets } = JSON.parse(body)
  expect(runtimeVersion).toBe('1.4.2-android')
  // The signature covers only the description, so each file is checked by the hash that stands in
  // it.
  for (const { url, hash } of [launchAsset, ...assets]) {
    // Without the server's address the rest is a path that the HTTP server here can answer itself.
    const file = await http.inject(url.replace(server, ''))
    expect(createHash('sha256').update(file.rawPayload).digest('base64url')).toBe(hash)
  }
})

// The first has no folder, and the second no ios.json, since the export names only android. The
// third would lead to a file that exists, but findSignedCode accepts nothing before the digits of
// the version.
it.each(['1.5.0-android', '1.4.2-ios', '../hot-updater/1.4.2-android'])(
  'a phone with %s has the newest code',
  async (version) => {
    const { statusCode, headers, body } = await ask(version)
    expect({ statusCode, body }).toEqual({ statusCode: 204, body: '' })
    // Without it, the client takes an empty answer for a fault.
    expect(headers['expo-protocol-version']).toBe('1')
  },
)

it('the log tells once of code that crashes, and not when it is replaced', async () => {
  const { id } = (await ask('1.4.2-android')).json()
  // An id other than that of the published code is one that has been replaced, and leaves no line.
  await ask('1.4.2-android', '"6f1c3e52-9d0b-4c3a-8f57-0b6f5c1d2e90"')
  expect(log).toEqual([])
  // Five letters, so five reports of the same crash, which must leave a single line.
  for (const _ of 'again') {
    await ask('1.4.2-android', `"6f1c3e52-9d0b-4c3a-8f57-0b6f5c1d2e90", "${id}"`)
  }
  expect(log).toEqual([expect.stringContaining('crashes')])
})

it('the package for Android is handed out as one', async () => {
  const { headers, body } = await http.inject('/apk/app-prod-release.apk')
  expect(body).toBe('package')
  expect(headers['content-type']).toBe('application/vnd.android.package-archive')
})
