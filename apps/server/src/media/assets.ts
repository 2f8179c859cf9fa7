/** The pictures of a business: what is known of them, and the files that hold them. */

import { mkdir, rename, rm, writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { generateId } from '@corvane/shared/catalog'
import type { MediaAsset } from '@corvane/shared/records'
import type { Sql } from '../database/database'
import { readPicture } from './readPicture'

export interface Asset {
  readonly id: string
  readonly tenantId: string
  readonly scope: MediaAsset['scope']
  readonly mimeType: string
  readonly sizeBytes: number
  readonly width: number | null
  readonly height: number | null
  /** Its files are there. */
  readonly isReady: boolean
}

export type NewAsset = Pick<Asset, 'tenantId' | 'scope' | 'mimeType' | 'sizeBytes'>
export type Variant = 'original' | 'thumbnail'

const COLUMNS = `id, tenant_id as "tenantId", scope, mime_type as "mimeType",
  size_bytes as "sizeBytes", width, height, is_ready as "isReady"`

/** Makes room for a picture that is still to come. */
export async function createAsset(
  sql: Sql,
  { tenantId, scope, mimeType, sizeBytes }: NewAsset,
): Promise<Asset> {
  await sql.execute(
    "delete from media_asset where not is_ready and created_at < now() - interval '1 day'",
  )
  const [asset] = await sql.query<Asset>(
    `insert into media_asset (id, tenant_id, scope, mime_type, size_bytes)
     values ($1, $2, $3, $4, $5) returning ${COLUMNS}`,
    [generateId(), tenantId, scope, mimeType, sizeBytes],
  )
  if (!asset) throw new Error('An insert gives its row back')
  return asset
}

/** For callers who have proved their right to the picture. */
export async function findAsset(sql: Sql, id: string): Promise<Asset | undefined> {
  const [asset] = await sql.query<Asset>(`select ${COLUMNS} from media_asset where id = $1`, [id])
  return asset
}

/** In the order asked for; what isn't there, or is another business's, is left out. */
export async function findAssets(
  sql: Sql,
  tenantId: string,
  ids: readonly string[],
): Promise<readonly Asset[]> {
  const assets = await sql.query<Asset>(
    `select ${COLUMNS} from media_asset where tenant_id = $1 and is_ready
       and id in (select jsonb_array_elements_text($2::jsonb))`,
    [tenantId, JSON.stringify(ids)],
  )
  return ids.flatMap((id) => assets.find((asset) => asset.id === id) ?? [])
}

/** False when the bytes aren't the announced picture. */
export async function storePicture(
  sql: Sql,
  folder: string,
  asset: Asset,
  bytes: Buffer,
): Promise<boolean> {
  const picture =
    bytes.length === asset.sizeBytes ? await readPicture(bytes, asset.mimeType) : undefined
  if (!picture) return false
  await mkdir(dirname(fileOf(folder, asset, 'original')), { recursive: true })
  await storeFile(fileOf(folder, asset, 'original'), bytes)
  await storeFile(fileOf(folder, asset, 'thumbnail'), picture.thumbnail)
  await sql.query('update media_asset set is_ready = true, width = $1, height = $2 where id = $3', [
    picture.width,
    picture.height,
    asset.id,
  ])
  return true
}

/**
 * Whole or not at all: a device that missed the answer sends the picture again while others already look at it. And
 * flushed, as devices drop their copy once the picture is ready.
 */
async function storeFile(path: string, bytes: Buffer): Promise<void> {
  const draft = `${path}.${generateId()}`
  try {
    await writeFile(draft, bytes, { flush: true })
    await rename(draft, path)
  } catch (error) {
    await rm(draft, { force: true })
    throw error
  }
}

export function keyOf({ tenantId, id }: Asset, variant: Variant): string {
  return `${tenantId}/${id}/${variant}`
}

export function fileOf(folder: string, asset: Asset, variant: Variant): string {
  return join(folder, keyOf(asset, variant))
}
