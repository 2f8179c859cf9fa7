/*
 * Finds the first picture of many products with one query for the products and one lookup for
 * their assets, then hands back a function that answers from memory. Addresses are made only when
 * a product is asked for, through the caller's `addressOf`.
 */
import {
  EMPTY_WECHAT_MINI_PRODUCT_IMAGE_FIELDS,
  parseFirstProductImageRef,
  type WechatMiniProductImageFields,
} from '@corvane/shared/records'
import type { Sql } from '../database/database'
import { findAssets } from '../media/assets'
import type { AddressPicture } from '../media/describeAsset'

/** Pictures of products, by the product's business id; good for some minutes. */
export async function readPictures(
  sql: Sql,
  tenantId: string,
  productIds: readonly string[],
  addressOf: AddressPicture,
): Promise<(productId: string) => WechatMiniProductImageFields> {
  const products = await sql.query<{ readonly id: string; readonly images: string }>(
    `select business_id as id, images from products where tenant_id = $1 and is_latest
       and business_id = any(array(select json_array_elements_text($2::json)))`,
    [tenantId, JSON.stringify(productIds)],
  )
  const assetIds = new Map(
    products.map(({ id, images }) => [id, parseFirstProductImageRef(images)?.assetId ?? '']),
  )
  // Products may share an asset; the set asks for it once.
  const assets = await findAssets(sql, tenantId, [...new Set(assetIds.values())])
  return (productId) => {
    // A product that was not found gives undefined here, which matches no asset, so it gets the
    // empty fields too.
    const asset = assets.find(({ id }) => id === assetIds.get(productId))
    if (!asset) return EMPTY_WECHAT_MINI_PRODUCT_IMAGE_FIELDS
    return {
      imageUrl: addressOf(asset, 'thumbnail'),
      previewImageUrl: addressOf(asset, 'original'),
      imageAssetId: asset.id,
    }
  }
}
