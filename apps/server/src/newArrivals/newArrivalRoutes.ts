/** Businesses show each other their latest styles. */

import {
  ENDPOINTS,
  holdsEveryPermission,
  isPlainRecord,
  NEW_ARRIVALS_VISIBLE_TO_PEERS_SETTINGS_KEY,
  newArrivalsCreatePostSchema,
  newArrivalsFeedQuerySchema,
  newArrivalsMineQuerySchema,
  parseStoredJson,
  updateNewArrivalsTenantSettingsSchema,
} from '@corvane/shared/records'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { z } from 'zod'
import type { Caller } from '../accounts/caller'
import { idSchema, Refusal, readInput } from '../accounts/refusal'
import { readTenantSettings } from '../accounts/tenantSettings'
import { withPermission } from '../accounts/withCaller'
import type { Database } from '../database/database'
import { type AddressSigner, openAddressSigner } from '../http/signedAddresses'
import { findAssets } from '../media/assets'
import { addressesFor, describeAsset } from '../media/describeAsset'
import { changeSettings } from '../system/settingRoutes'
import { describeFeed, describePost, readCity } from './describePosts'
import {
  countView,
  type PostFilter,
  type PostInput,
  type PostPlace,
  readPost,
  readPosts,
  readShopAddress,
  removePost,
  replacePost,
  type StoredPost,
  storePost,
} from './posts'

const { root: ROOT, feed, tenantSettings } = ENDPOINTS.newArrivals
const VIEW = 'new_arrivals.view'
const CREATE = 'new_arrivals.create'

/** Set by hand in the database, for a business that abuses its posts. */
const MAY_PUBLISH_KEY = 'newArrivalsCanPublish'

const pictureSchema = idSchema.extend({ assetId: z.guid() })
/** PostgreSQL knows no year 0. */
const cursorSchema = z.tuple([z.iso.datetime().regex(/^[1-9]/), z.guid()])

export function addNewArrivalRoutes(
  http: FastifyInstance,
  database: Database,
  mediaFolder: string,
): void {
  // Opening the signer is asynchronous, so the routes are added inside a plugin, which Fastify
  // waits for before it is ready. Reading and writing share the one signer.
  http.register(async (routes) => {
    const signer = await openAddressSigner(mediaFolder)
    addReading(routes, database, signer)
    addWriting(routes, database, signer)
    addTenantSettings(routes, database)
  })
}

function addReading(http: FastifyInstance, database: Database, signer: AddressSigner): void {
  // Serves both the public feed and a person's own posts. The cursor is split off from the filter
  // because readPosts wants it decoded, as the place after which to go on.
  const answerPage = async (
    caller: Caller,
    request: FastifyRequest,
    { cursor, ...filter }: Omit<PostFilter, 'after'> & { readonly cursor?: string | undefined },
  ) => {
    const after = cursor === undefined ? undefined : readCursor(cursor)
    if (after instanceof Refusal) return after
    // The extra row never reaches the client: describeFeed gets the original limit, cuts the row
    // off and sets a next cursor only if it was there.
    const posts = await readPosts(database, caller, { ...filter, after, limit: filter.limit + 1 })
    const addressOf = addressesFor(request, signer)
    // The city belongs to the shop the caller works in, so colleagues in different shops of one
    // business can see different posts marked.
    const viewer = { viewerCity: readCity(await readShopAddress(database, caller)), addressOf }
    return describeFeed(database, posts, filter.limit, viewer)
  }
  http.get(
    feed,
    withPermission(database, VIEW, (caller, request) => {
      const query = readInput(newArrivalsFeedQuerySchema, request.query)
      return query instanceof Refusal ? query : answerPage(caller, request, query)
    }),
  )
  http.get(
    `${ROOT}/mine`,
    withPermission(database, VIEW, (caller, request) => {
      const query = readInput(newArrivalsMineQuerySchema, request.query)
      if (query instanceof Refusal) return query
      // createdBy comes after the spread, so nothing in the query can replace it with somebody
      // else.
      return answerPage(caller, request, { ...query, createdBy: caller.userId })
    }),
  )
  http.get(
    `${ROOT}/:id`,
    withPermission(database, VIEW, async (caller, request) => {
      const post = await findPost(database, caller, request)
      if (post instanceof Refusal) return post
      return describePost(database, post, addressesFor(request, signer))
    }),
  )
  http.post(
    `${ROOT}/:id/views`,
    withPermission(database, VIEW, async (caller, request) => {
      // Goes through the same visibility rule as reading, so a post that is hidden from the caller
      // can't be counted either.
      const post = await findPost(database, caller, request)
      if (post instanceof Refusal) return post
      // A business that looks at its own post is no audience.
      const isOwn = post.tenantId === caller.tenantId
      // Colleagues of the author get the stored count back unchanged; for others the count after
      // the increment is returned.
      return { viewCount: isOwn ? post.viewCount : await countView(database, post.id) }
    }),
  )
  http.get(
    `${ROOT}/:id/media/:assetId/access-url`,
    withPermission(database, VIEW, async (caller, request) => {
      const picture = readInput(pictureSchema, request.params)
      const post = await findPost(database, caller, request)
      // A malformed id ends in the same 404 as a post that is gone or hidden; the refusals of the
      // two reads are not passed on.
      if (picture instanceof Refusal || post instanceof Refusal) return notFound()
      // Being allowed to see the post opens only the pictures listed in it. Without this check,
      // any picture id of that business would be answered through any of its visible posts.
      const isShown = post.mediaAssetIds.includes(picture.assetId)
      // Searched under the post's business, since the viewer often belongs to another, where the
      // picture would not be found.
      const [asset] = isShown ? await findAssets(database, post.tenantId, [picture.assetId]) : []
      if (!asset) return notFound()
      return { asset: describeAsset(asset, addressesFor(request, signer)) }
    }),
  )
}

function addWriting(http: FastifyInstance, database: Database, signer: AddressSigner): void {
  // Reads the post again after a write, because the answer also needs what the joins supply: shop
  // name, phones and the address that stands in for an empty one. If the post was deleted in
  // between, the answer is 404.
  const describe = async (caller: Caller, request: FastifyRequest, id: string) => {
    const post = await readPost(database, caller, id)
    return post ? describePost(database, post, addressesFor(request, signer)) : notFound()
  }
  http.post(
    ROOT,
    withPermission(database, CREATE, async (caller, request) => {
      const post = await readPostInput(database, caller, request)
      if (post instanceof Refusal) return post
      return describe(caller, request, await storePost(database, caller, post))
    }),
  )
  http.put(
    `${ROOT}/:id`,
    withPermission(database, CREATE, async (caller, request) => {
      // Ownership is settled before the body is looked at, so somebody who may not change the post
      // gets 403 even when the body is faulty too.
      const stored = await findOwnPost(database, caller, request)
      if (stored instanceof Refusal) return stored
      // The same checks as for a new post: a business that is barred from publishing can't edit
      // its old posts either, though it can still delete them.
      const post = await readPostInput(database, caller, request)
      if (post instanceof Refusal) return post
      await replacePost(database, stored.id, post)
      return describe(caller, request, stored.id)
    }),
  )
  http.delete(
    `${ROOT}/:id`,
    withPermission(database, CREATE, async (caller, request) => {
      // The check must come before the removal, since removePost deletes by id alone and doesn't
      // ask whose post it is.
      const stored = await findOwnPost(database, caller, request)
      if (stored instanceof Refusal) return stored
      await removePost(database, stored.id)
      return {}
    }),
  )
}

function addTenantSettings(http: FastifyInstance, database: Database): void {
  http.get(
    tenantSettings,
    withPermission(database, VIEW, ({ tenantId }) => readPublishing(database, tenantId)),
  )
  http.put(
    tenantSettings,
    withPermission(database, 'settings.merchant.edit', async (caller, { body }) => {
      const edit = readInput(updateNewArrivalsTenantSettingsSchema, body)
      if (edit instanceof Refusal) return edit
      const key = NEW_ARRIVALS_VISIBLE_TO_PEERS_SETTINGS_KEY
      // Only the visibility is handed over. canPublish appears in the answer, but this route takes
      // no value for it.
      await changeSettings(database, caller, () => ({ [key]: edit.visibleToPeers }))
      return readPublishing(database, caller.tenantId)
    }),
  )
}

async function readPublishing(database: Database, tenantId: string) {
  const settings = await readTenantSettings(database, tenantId)
  // Only a stored false switches something off; missing settings, a missing key or any other value
  // mean on. The condition in posts.ts reads the visibility the same way, and the two must stay in
  // step, or the settings page would show something else than the feed does.
  const isOn = (key: string) => !isPlainRecord(settings) || settings[key] !== false
  return {
    visibleToPeers: isOn(NEW_ARRIVALS_VISIBLE_TO_PEERS_SETTINGS_KEY),
    canPublish: isOn(MAY_PUBLISH_KEY),
  }
}

/** Only with pictures of the business's own. */
async function readPostInput(
  database: Database,
  { tenantId }: Caller,
  { body }: FastifyRequest,
): Promise<PostInput | Refusal> {
  const post = readInput(newArrivalsCreatePostSchema, body)
  if (post instanceof Refusal) return post
  // Asked on every write rather than once, so a change made in the database holds from the next
  // request on.
  if (!(await readPublishing(database, tenantId)).canPublish) {
    return new Refusal(403, 'AUTH_UNAUTHORIZED', { message: '您的店铺暂时不能发布新款' })
  }
  // The lookup is limited to the caller's business, so a picture of another one isn't found. Three
  // ids with one foreign give two pictures, and the whole post is refused instead of being stored
  // with a gap.
  const pictures = await findAssets(database, tenantId, post.mediaAssetIds)
  if (pictures.length === post.mediaAssetIds.length) return post
  return new Refusal(409, 'INVALID_STATUS_TRANSITION', { message: '图片尚未上传，请重试' })
}

async function findPost(
  database: Database,
  caller: Caller,
  { params }: FastifyRequest,
): Promise<StoredPost | Refusal> {
  const input = readInput(idSchema, params)
  if (input instanceof Refusal) return input
  // A post that doesn't exist and one that its business hides give the same 404, so the answer
  // doesn't reveal which it was.
  return (await readPost(database, caller, input.id)) ?? notFound()
}

/** The author's, or for the owner anybody's of the business. */
async function findOwnPost(
  database: Database,
  caller: Caller,
  request: FastifyRequest,
): Promise<StoredPost | Refusal> {
  const post = await findPost(database, caller, request)
  if (post instanceof Refusal) return post
  const isAuthor = post.createdBy === caller.userId
  const isOwner = holdsEveryPermission(caller.permissions)
  // The business must match in both cases. Owners of other businesses hold every permission too,
  // and would otherwise be able to change this post. A visible post of another business thus gives
  // 403, a hidden one already gave 404 above.
  if (post.tenantId === caller.tenantId && (isAuthor || isOwner)) return post
  return new Refusal(403, 'AUTH_UNAUTHORIZED', { message: '只能修改自己发布的新款' })
}

function readCursor(text: string): PostPlace | Refusal {
  // Decoding base64url doesn't throw on odd characters, it skips them, so it is the schema below
  // that decides whether the text was a cursor.
  const place = parseStoredJson(Buffer.from(text, 'base64url').toString())
  const cursor = cursorSchema.safeParse(place).data
  // Refused here because the query casts the time to timestamptz: text that is no time would fail
  // in the database instead of giving a 400.
  if (!cursor) return new Refusal(400, 'VALIDATION_ERROR')
  const [publishedAt, id] = cursor
  return { publishedAt, id }
}

function notFound(): Refusal {
  return new Refusal(404, 'NOT_FOUND', { message: '该新款已删除' })
}
