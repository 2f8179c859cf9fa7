import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  parseBatchMediaAccessUrlsResponse,
  parseCompleteMediaUploadResponse,
  parseCreateMediaUploadSessionResponse,
  parseMediaAccessUrlsResponse,
} from '@corvane/shared/records'
import sharp from 'sharp'
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest'
import type { SignedIn } from '../accounts/signIn'
import { startTestServer, type TestServer } from '../accounts/testServer'
import { addMediaRoutes } from './mediaRoutes'

let folder: string
let server: TestServer
let seller: SignedIn
let stranger: SignedIn

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  server = await startTestServer((http, database) => addMediaRoutes(http, database, folder))
  seller = await server.register('13800000001')
  stranger = await server.register('13800000002')
})

afterEach(() => vi.useRealTimers())

afterAll(async () => {
  await server.close()
  await rm(folder, { recursive: true })
})

const ask = (who: SignedIn, method: string, path: string, body?: unknown) =>
  server.ask(method, `/api/media${path}`, { token: who.token, body })

/** A photo of a coat, held upright: its pixels lie on their side. */
function takePhoto(): Promise<Buffer> {
  const coat = { width: 800, height: 600, channels: 3, background: 'navy' } as const
  return sharp({ create: coat }).jpeg().withMetadata({ orientation: 6 }).toBuffer()
}

async function announce({ length }: Buffer, contentType = 'image/jpeg') {
  const picture = { scope: 'product', fileName: '../../外套.jpg', contentType, sizeBytes: length }
  return parseCreateMediaUploadSessionResponse(
    await ask(seller, 'POST', '/upload-sessions', picture),
  )
}

async function send({ upload }: Awaited<ReturnType<typeof announce>>, bytes: Buffer) {
  const { method, url, headers } = upload
  return (await fetch(url, { method, headers, body: new Uint8Array(bytes) })).status
}

const complete = (assetId: string) => ask(seller, 'POST', '/upload-sessions/complete', { assetId })

async function upload(): Promise<string> {
  const photo = await takePhoto()
  const session = await announce(photo)
  await send(session, photo)
  return session.asset.id
}

it('a photo comes back whole and as a thumbnail', async () => {
  const photo = await takePhoto()
  const session = await announce(photo)
  expect(await complete(session.asset.id)).toMatchObject({ status: 409 })
  expect(await send(session, photo)).toBe(200)
  const asset = parseCompleteMediaUploadResponse(await complete(session.asset.id))
  expect(asset).toMatchObject({ status: 'ready', width: 600, height: 800 })

  const original = await fetch(asset.originalUrl)
  expect(original.headers.get('content-type')).toBe('image/jpeg')
  expect(Buffer.from(await original.arrayBuffer())).toEqual(photo)
  const thumbnail = await (await fetch(asset.thumbnailUrl ?? '')).arrayBuffer()
  expect(await sharp(thumbnail).metadata()).toMatchObject({ width: 270, height: 360 })
  // Devices keep pictures by their key, so it never stands for another one.
  expect(await send(session, photo)).toBe(409)
})

it('only a business sees its pictures, and an address is good for minutes', async () => {
  const id = await upload()
  expect(await ask(stranger, 'GET', `/access-urls/${id}`)).toMatchObject({ status: 404 })
  const batch = await ask(stranger, 'POST', '/access-urls/batch', { assetIds: [id] })
  expect(parseBatchMediaAccessUrlsResponse(batch)).toEqual([])
  expect(await ask(stranger, 'POST', '/upload-sessions/complete', { assetId: id })).toMatchObject({
    status: 409,
  })

  const { originalUrl } = parseMediaAccessUrlsResponse(
    await ask(seller, 'GET', `/access-urls/${id}`),
  )
  const other = await upload()
  const status = async (url: string, method = 'GET') => (await fetch(url, { method })).status
  expect(await status(originalUrl)).toBe(200)
  expect(await status(originalUrl.replace(id, other))).toBe(403)
  expect(await status(originalUrl.replace(/until=\d+/, 'until=9999999999999'))).toBe(403)
  expect(await status(originalUrl, 'PUT')).toBe(403)
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
  expect(await status(originalUrl)).toBe(403)
})

it('takes pictures alone, as large as announced', async () => {
  const photo = await takePhoto()
  const page = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>')
  expect(await send(await announce(page), page)).toBe(400)
  expect(await send(await announce(photo, 'image/png'), photo)).toBe(400)
  expect(await send(await announce(photo), photo.subarray(0, -100))).toBe(400)
  const half = photo.subarray(0, photo.length / 2)
  expect(await send(await announce(half), half)).toBe(400)

  const picture = { scope: 'product', fileName: 'a', contentType: 'image/png', sizeBytes: 1 }
  for (const wrong of [{ contentType: 'image/svg+xml' }, { sizeBytes: 11 * 1024 * 1024 }]) {
    const answer = await ask(seller, 'POST', '/upload-sessions', { ...picture, ...wrong })
    expect(answer).toMatchObject({ status: 400, code: 'VALIDATION_ERROR' })
  }
})
