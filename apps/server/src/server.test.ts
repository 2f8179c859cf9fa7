/*
 * Starts one real server over a temporary folder with a small web root and asks it over HTTP for
 * pages, assets, API paths and paths that try to climb out. The tests share that server and its
 * folder, which are made before the first test and taken down after the last. Only the test about
 * pictures starts a second server, in a place of its own, and that start has to fail.
 */
import { mkdir, writeFile } from 'node:fs/promises'
import { request } from 'node:http'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { brotliCompressSync } from 'node:zlib'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { makeTemporaryPlace, type TemporaryPlace } from './database/temporaryPlace'
import { type RunningServer, startServer } from './server'
import { readSettings } from './settings'

/**
 * The sixteen digits twice make 32 hexadecimal digits, the form of a name with a content hash.
 * Such a name can be kept for a year, since other content would get another name.
 */
const HASHED = `app-${'0123456789abcdef'.repeat(2)}`
const FOREVER = 'public, max-age=31536000, immutable'

let place: TemporaryPlace
let server: RunningServer

beforeAll(async () => {
  place = await makeTemporaryPlace()
  const webRoot = join(place.dataFolder, 'web')
  await mkdir(join(webRoot, 'assets'), { recursive: true })
  // The secret lies one level above the web root, so the climbing paths have something to find.
  // The plain and the compressed script differ in content, which shows which of the two was sent.
  const files = {
    'secret.txt': 'outside the web root',
    'web/index.html': 'the page',
    'web/metadata.json': '{}',
    [`web/assets/${HASHED}.js`]: 'plain script',
    [`web/assets/${HASHED}.js.br`]: brotliCompressSync('compressed script'),
    [`web/assets/${HASHED}.wasm`]: 'wasm',
  }
  for (const [path, content] of Object.entries(files)) {
    await writeFile(join(place.dataFolder, path), content)
  }
  // The place comes after the settings, so that its folder replaces the one in the home directory.
  // Port 0 takes any free port; only server.url tells which.
  server = await startServer({ ...readSettings({}), ...place, port: 0, webRoot })
})

// The server goes first: until it is closed, its database may have files open in the folder that
// is removed next.
afterAll(async () => {
  await server.close()
  await place.remove()
})

// A path without a file gets the page, so that addresses within the application can be opened
// directly. A missing script gets 404 instead, as a page would be run as code. The last path ends
// in the middle of an escape and can't be decoded. Null stands for a header that is absent.
it.each([
  ['GET', '/', 200, 'text/html; charset=utf-8', 'no-cache'],
  ['GET', '/orders/12?tab=items', 200, 'text/html; charset=utf-8', 'no-cache'],
  ['GET', '/assets', 200, 'text/html; charset=utf-8', 'no-cache'],
  ['GET', '/metadata.json', 200, 'application/json; charset=utf-8', 'no-cache'],
  ['GET', `/assets/${HASHED}.wasm`, 200, 'application/wasm', FOREVER],
  ['GET', '/health', 200, 'application/json; charset=utf-8', 'no-store'],
  ['GET', '/assets/removed.js', 404, 'application/json; charset=utf-8', null],
  ['GET', '/api/unknown', 404, 'application/json; charset=utf-8', null],
  ['POST', '/orders/12', 404, 'application/json; charset=utf-8', null],
  ['GET', '/%E0%A4%A', 400, 'application/json; charset=utf-8', null],
])('%s %s answers %i as %s, kept: %s', async (method, path, status, type, cacheControl) => {
  const answer = await fetch(server.url + path, { method })
  expect(answer.status).toBe(status)
  expect(answer.headers.get('content-type')).toBe(type)
  expect(answer.headers.get('cache-control')).toBe(cacheControl)
  expect(answer.headers.get('cross-origin-opener-policy')).toBe('same-origin')
  expect(answer.headers.get('cross-origin-embedder-policy')).toBe('credentialless')
  expect(answer.headers.get('x-content-type-options')).toBe('nosniff')
  expect(answer.headers.get('content-security-policy')).toContain("default-src 'self'")
  if (status >= 400) expect(await answer.json()).toMatchObject({ success: false })
})

it('a browser that takes compressed files gets them under their own type', async () => {
  const read = async (encoding: string) => {
    const headers = { 'accept-encoding': encoding }
    const answer = await fetch(`${server.url}/assets/${HASHED}.js`, { headers })
    return [await answer.text(), answer.headers.get('content-type')]
  }
  // fetch undoes the compression itself, so the text tells the files apart. The type must be that
  // of the script in both cases, not one for .br.
  const type = 'application/javascript; charset=utf-8'
  expect(await read('gzip, br')).toEqual(['compressed script', type])
  expect(await read('identity')).toEqual(['plain script', type])
})

it.each([
  '/../secret.txt',
  '/%2e%2e/secret.txt',
  '/..%2fsecret.txt',
  '/assets/..%5c..%5c..%5csecret.txt',
  '/assets/../../secret.txt',
  '//../secret.txt',
])('%s does not leave the web root', async (path) => {
  // The status is left open: a refusal and the page are both fine, as long as the content of
  // secret.txt doesn't come.
  expect(await readUnchangedPath(path)).not.toContain('outside')
})

it('does not blame its address when pictures have no place', async () => {
  const other = await makeTemporaryPlace()
  // A file called media stands where the folder of that name has to be, so the start fails before
  // the server listens. The error must arrive with its own code, not as address_unusable.
  await writeFile(join(other.dataFolder, 'media'), 'in the way')
  const starting = startServer({ ...readSettings({}), ...other, port: 0, webRoot: '' })
  await expect(starting).rejects.toMatchObject({ code: 'EEXIST' })
  await other.remove()
})

/** `fetch` would resolve the dots before it asks. */
function readUnchangedPath(path: string): Promise<string> {
  const { hostname, port } = new URL(server.url)
  return new Promise((resolve, reject) => {
    request({ hostname, port, path }, (answer) => resolve(text(answer)))
      .on('error', reject)
      .end()
  })
}
