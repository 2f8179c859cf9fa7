/** For tests: a clerk at a device, and what there is to choose from. */

import { generateId } from '@corvane/shared/catalog'
import { matrixOf } from '@corvane/shared/catalog/testMatrix'
import { safeAdd } from '@corvane/shared/money'
import { type Database, type Model, Q } from '@nozbe/watermelondb'
import type { Partner } from '../../../bookkeeping/moneyRows'
import type { DocumentInput } from '../../../bookkeeping/services/writeDocument'
import type { CartItem } from '../../../cart/line'
import type { CartScene } from '../../../cart/scenes'
import { recordsOf } from '../../../database/models'
import { latest } from '../../../database/queries/versionedRows'
import type { RecordOf } from '../../../database/recordClass'
import type { OrderTable } from '../orders/keys'
import type { Chance } from './chance'

export interface Clerk {
  readonly database: Database
  readonly chance: Chance
  /** With the rights that the device knows of. */
  readonly identity: Omit<DocumentInput, 'billNo'>
  /** Of the whole business. */
  readonly shopIds: readonly string[]
}

export type Work = (clerk: Clerk) => Promise<unknown>

/**
 * What the application refuses it says in Chinese, and the clerk does something else. Any other error is a fault, and so
 * is a record that the server wouldn't take for what it holds.
 */
export async function attempt(work: Work, clerk: Clerk): Promise<void> {
  try {
    await work(clerk)
  } catch (error) {
    const message = error instanceof Error ? error.message : ''
    const isRefusal = message.startsWith('数据不符合同步提交要求')
      ? message.includes('Permission denied')
      : /\p{Script=Han}/u.test(message)
    if (!isRefusal) throw error
  }
}

export const IS_LIVE = Q.where('is_deleted', false)

export async function pickPartner(
  { database, chance }: Clerk,
  type: Partner['type'],
): Promise<Partner> {
  const partners = await recordsOf(database, `${type}s`).query(IS_LIVE).fetch()
  const partner = chance.pick(inOrder(partners))
  if (!partner) throw new Error(`没有 ${type}`)
  return { type, id: partner.id, name: partner.name }
}

/** One to three colours or sizes, some in packs of five, and now and then one that is new. */
export async function pickLines(clerk: Clerk, scene: CartScene): Promise<readonly CartItem[]> {
  const { chance } = clerk
  const skus = [await pickSku(clerk), await pickSku(clerk), await pickSku(clerk)]
  const different = [...new Set(skus)].slice(0, 1 + chance.below(3))
  return different.map((sku) => {
    const isPack = chance.below(4) === 0
    const quantity = (1 + chance.below(3)) * (isPack ? 5 : 1)
    const line = { ...lineOf(sku, scene), quantity, unitPrice: 10 + chance.below(50) }
    const isNewColour = chance.below(8) === 0 && /^(sales|purchase)$/.test(scene)
    if (isNewColour) return { ...line, specMode: 'multi', skuState: matrixOf({ '紫/M': quantity }) }
    return isPack ? { ...line, isPackPrice: true, packRatio: 5, packUnitName: '手' } : line
  })
}

export function lineOf(sku: RecordOf<'product_skus'>, scene: CartScene): CartItem {
  const [productCode = ''] = sku.sku.split('__')
  return {
    id: generateId(),
    scene,
    productBusinessId: sku.productBusinessId,
    productCode,
    skuBusinessId: sku.businessId,
    specMode: 'single',
    quantity: 1,
    unitPrice: 20,
  }
}

export function pickPaid({ chance }: Clerk, lines: readonly CartItem[]): number {
  const total = safeAdd(...lines.map(({ quantity, unitPrice }) => quantity * (unitPrice ?? 0)))
  return chance.pick([0, 5, total]) ?? 0
}

export async function pickSku({ database, chance }: Clerk): Promise<RecordOf<'product_skus'>> {
  const sku = chance.pick(inOrder(await latest(database, 'product_skus').fetch()))
  if (!sku) throw new Error('The shop has nothing to sell')
  return sku
}

export async function documentsInForce<Table extends OrderTable>(
  database: Database,
  table: Table,
  ...clauses: readonly Q.Clause[]
): Promise<readonly RecordOf<Table>[]> {
  const inForce = Q.where('status', Q.notEq('cancelled'))
  return inOrder(await latest(database, table, inForce, ...clauses).fetch())
}

/** The same on every run of a seed, whatever the database finds first. */
export function inOrder<Row extends Model>(rows: readonly Row[]): readonly Row[] {
  return [...rows].sort((a, b) => a.id.localeCompare(b.id))
}
