/*
 * Drives the post routes as the people of one test business and as a stranger from another, with
 * pictures that are really uploaded to a temporary folder. All cases share this one server and
 * database and run in order. So each of the first three deletes its posts and the first turns
 * visibility back on; the last counts on finding an otherwise empty feed, and leaves its own posts
 * behind.
 */
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  parseCreateMediaUploadSessionResponse,
  parseCreateNewArrivalResponse,
  parseMediaAccessUrlsResponse,
  parseNewArrivalDetailResponse,
  parseNewArrivalsFeedResponse,
  parseNewArrivalsTenantSettingsResponse,
  parseRecordNewArrivalViewResponse,
  parseUpdateNewArrivalResponse,
} from '@corvane/shared/records'
import sharp from 'sharp'
import { afterAll, beforeAll, expect, it } from 'vitest'
import type { SignedIn } from '../accounts/signIn'
import { addMediaRoutes } from '../media/mediaRoutes'
import { openTestBusiness, type TestBusiness } from '../system/testBusiness'
import { addNewArrivalRoutes } from './newArrivalRoutes'

let folder: string
let shop: TestBusiness

beforeAll(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  shop = await openTestBusiness((http, database) => {
    // Both sets of routes get the same folder, so that the picture addresses handed out with posts
    // are answered by the media routes.
    addMediaRoutes(http, database, folder)
    addNewArrivalRoutes(http, database, folder)
  })
})

afterAll(async () => {
  // The server goes first, so that nothing still works in the folder while it is removed.
  await shop.server.close()
  await rm(folder, { recursive: true })
})

const ask = (who: SignedIn, method: string, path: string, body?: unknown) =>
  shop.ask(who, method, `/new-arrivals${path}`, body)
const titlesFor = async (who: SignedIn, query = '') =>
  parseNewArrivalsFeedResponse(await ask(who, 'GET', `/feed${query}`)).items.map(
    ({ title }) => title,
  )

async function uploadPicture(who: SignedIn): Promise<string> {
  // A real picture, as its thumbnail is fetched later on.
  const coat = { width: 40, height: 30, channels: 3, background: 'navy' } as const
  const bytes = await sharp({ create: coat }).png().toBuffer()
  const { asset, upload } = parseCreateMediaUploadSessionResponse(
    await shop.ask(who, 'POST', '/media/upload-sessions', {
      scope: 'new-arrival',
      fileName: 'a.png',
      contentType: 'image/png',
      sizeBytes: bytes.length,
    }),
  )
  // What the session returns is passed on as the options of the request; only the body is added.
  await fetch(upload.url, { ...upload, body: new Uint8Array(bytes) })
  return asset.id
}

/**
 * The extra fields come last, so they can also replace the title or the pictures.
 */
async function publish(who: SignedIn, title: string, more: object = {}) {
  const post = { title, mediaAssetIds: [await uploadPicture(who)], ...more }
  return parseCreateNewArrivalResponse(await ask(who, 'POST', '', post))
}

it('a post reaches other businesses with its pictures, as long as its own lets it', async () => {
  const { owner, stranger } = shop
  const address = '浙江省杭州市四季青1号'
  const post = await publish(owner, '秋装外套', { category: '外套', shopAddress: address })
  expect(post).toMatchObject({ shopAddress: address, authorCity: '杭州市', viewCount: 0 })

  const { items } = parseNewArrivalsFeedResponse(await ask(stranger, 'GET', '/feed?category=外套'))
  // Not the same city, because the stranger's shop has neither an address nor a post with one at
  // this point.
  expect(items).toMatchObject([{ id: post.id, title: '秋装外套', isSameCity: false }])
  expect((await fetch(items[0]?.cover?.thumbnailUrl ?? '')).status).toBe(200)
  expect(await titlesFor(stranger, '?category=上衣')).toEqual([])
  const picture = `/${post.id}/media/${post.mediaAssets[0]?.id}/access-url`
  parseMediaAccessUrlsResponse(await ask(stranger, 'GET', picture))
  // A second picture of the same business that stands in no post: seeing the post must not open
  // it.
  const other = await uploadPicture(owner)
  expect(await ask(stranger, 'GET', `/${post.id}/media/${other}/access-url`)).toMatchObject({
    status: 404,
  })

  // The owner's look comes first and must leave the count at 0, so that the stranger's makes it 1
  // and not 2.
  await ask(owner, 'POST', `/${post.id}/views`)
  const seen = await ask(stranger, 'POST', `/${post.id}/views`)
  expect(parseRecordNewArrivalViewResponse(seen)).toEqual({ viewCount: 1 })

  const hidden = await ask(owner, 'PUT', '/tenant-settings', { visibleToPeers: false })
  expect(parseNewArrivalsTenantSettingsResponse(hidden)).toEqual({
    visibleToPeers: false,
    canPublish: true,
  })
  // Hiding works at once and on posts published before, in the list and by id, while the business
  // itself goes on seeing them.
  expect(await titlesFor(stranger)).toEqual([])
  expect(await ask(stranger, 'GET', `/${post.id}`)).toMatchObject({ status: 404 })
  expect(await titlesFor(owner)).toEqual(['秋装外套'])
  // Has to be turned back on: the later cases share this business and expect the stranger to see
  // its posts.
  await ask(owner, 'PUT', '/tenant-settings', { visibleToPeers: true })
  await ask(owner, 'DELETE', `/${post.id}`)
  expect(await titlesFor(stranger)).toEqual([])
})

it('a post from the city in which a shop has published itself is marked', async () => {
  const { owner, stranger } = shop
  const post = await publish(owner, '风衣', { shopAddress: '浙江省杭州市四季青1号' })
  const isMarked = async () => {
    const { items } = parseNewArrivalsFeedResponse(await ask(stranger, 'GET', '/feed'))
    return items.find(({ id }) => id === post.id)?.isSameCity
  }
  const own: string[] = []
  // The order matters, since the newest post with an address decides. Shanghai gives no match,
  // then Hangzhou does. The last post has an empty address and is passed over, so Hangzhou still
  // holds.
  for (const [shopAddress, isSameCity] of [
    ['上海市七浦路2号', false],
    ['杭州市环北3号', true],
    ['', true],
  ] as const) {
    own.push((await publish(stranger, '衬衫', { shopAddress })).id)
    expect(await isMarked()).toBe(isSameCity)
  }
  // Deleting them also takes the stranger's city away again, as it came only from these posts.
  for (const id of own) await ask(stranger, 'DELETE', `/${id}`)
  await ask(owner, 'DELETE', `/${post.id}`)
})

it('only its author and the owner change a post, as a whole', async () => {
  const { owner, manager, clerk, stranger } = shop
  const post = await publish(manager, '连衣裙', { description: '新到', category: '连衣裙' })
  const pictures = post.mediaAssets.map(({ id }) => id)
  // Leaves out description and category on purpose: the change replaces the whole post, so both
  // must be gone afterwards.
  const edit = { title: '碎花连衣裙', mediaAssetIds: pictures }
  // The clerk is of the same business but neither author nor owner; the stranger is of another.
  // Both can see the post, hence 403 and not 404.
  for (const who of [clerk, stranger]) {
    expect(await ask(who, 'PUT', `/${post.id}`, edit)).toMatchObject({ status: 403 })
    expect(await ask(who, 'DELETE', `/${post.id}`)).toMatchObject({ status: 403 })
  }
  // The manager may edit the post, so it is the picture of another business alone that brings the
  // 409.
  const foreign = { title: '别人的图', mediaAssetIds: [await uploadPicture(stranger)] }
  expect(await ask(manager, 'PUT', `/${post.id}`, foreign)).toMatchObject({ status: 409 })

  const changed = parseUpdateNewArrivalResponse(await ask(manager, 'PUT', `/${post.id}`, edit))
  expect([changed.title, changed.description, changed.category]).toEqual([
    '碎花连衣裙',
    undefined,
    undefined,
  ])
  // Read again by a colleague, to see that the change was stored and not just echoed.
  const read = parseNewArrivalDetailResponse(await ask(clerk, 'GET', `/${post.id}`))
  expect([read.title, read.mediaAssets.map(({ id }) => id)]).toEqual(['碎花连衣裙', pictures])
  expect(await ask(owner, 'DELETE', `/${post.id}`)).toMatchObject({ status: 200 })
})

it('pages through the feed without a gap, also when somebody publishes meanwhile', async () => {
  const { owner, stranger } = shop
  // Published one after the other, not at once, so that the order of their times is certain.
  for (const title of ['一', '二', '三']) await publish(owner, title)
  const first = parseNewArrivalsFeedResponse(await ask(stranger, 'GET', '/feed?limit=2'))
  expect(first.items.map(({ title }) => title)).toEqual(['三', '二'])
  // The new post lands before the cursor. Pages counted by offset would now skip "四" and "三" and
  // show "二" a second time; a cursor goes on with "一".
  await publish(stranger, '四')
  const next = await ask(stranger, 'GET', `/feed?limit=2&cursor=${first.nextCursor}`)
  expect(parseNewArrivalsFeedResponse(next)).toMatchObject({
    items: [{ title: '一' }],
    nextCursor: null,
  })
  const mine = parseNewArrivalsFeedResponse(await ask(stranger, 'GET', '/mine'))
  expect(mine.items.map(({ title }) => title)).toEqual(['四'])
  // Properly encoded and with a valid id, only the time is none. "abc" fails earlier, as it
  // doesn't decode to JSON.
  const noTime = Buffer.from(JSON.stringify(['1', first.items[0]?.id])).toString('base64url')
  for (const cursor of ['abc', noTime]) {
    expect(await ask(stranger, 'GET', `/feed?cursor=${cursor}`)).toMatchObject({ status: 400 })
  }
})
