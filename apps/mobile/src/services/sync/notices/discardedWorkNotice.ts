/** Saved work that the server did not take is gone from the device. The user hears of it once. */

import { formatAmountCompact, formatCurrencyCompact } from '@corvane/shared/money'
import type { Database } from '@nozbe/watermelondb'
import { fetchInFieldChunks } from '../../../database/queries/chunks'
import type { ShowAlert } from '../../../platform/alertQueue'
import { forgetDiscardedWork, readDiscardedWork } from '../discardedWork'
import type { DiscardedLine, DiscardedWork } from '../withdrawal'
import { explainReason } from './reasonWords'
import { describeReplaced } from './replacedWords'
import { nameWork } from './workNames'

/** A notice that names more is not read to its end. */
const TOLD_AT_ONCE = 8

const tellingAbout = new WeakSet<Database>()

/** To be called after every synchronisation, also one that failed. */
export async function tellOfDiscardedWork(database: Database, showAlert: ShowAlert): Promise<void> {
  // The user may leave the notice open while the next synchronisation ends.
  if (tellingAbout.has(database)) return
  tellingAbout.add(database)
  try {
    for (;;) {
      const works = (await readDiscardedWork(database)).slice(0, TOLD_AT_ONCE)
      if (works.length === 0) return
      const names = await readNames(database, works)
      const message = works.map((work) => tellFate(work, names)).join('\n')
      await showAlert({ title: '部分内容未能同步', message })
      await forgetDiscardedWork(database, works)
    }
  } finally {
    tellingAbout.delete(database)
  }
}

function tellFate(work: DiscardedWork, names: Names): string {
  const name = nameWork(work)
  if (work.what === 'number') return `${name}已被占用，改为 ${work.newName}`
  if (work.what === 'returned') return `${name} 删除后又有单据用到，已恢复`
  if (work.what === 'merged') {
    const replaced = (work.replaced ?? []).map(describeReplaced)
    return [`${name} 已由其他设备录入，以其为准`, ...replaced].join('\n　')
  }
  const why = work.reason ? `：${explainReason(work.reason)}` : ''
  if (work.what !== 'entry') return `${name}未生效${why}`
  const content = [
    names.get(work.customerId ?? ''),
    ...(work.lines ?? []).map((line) => describeLine(line, names)),
  ]
  return [`${name} 未能保存${why || '，请重新录入'}`, ...content.filter(Boolean)].join('\n　')
}

function describeLine({ skuBusinessId, quantity, unitPrice }: DiscardedLine, names: Names): string {
  const goods = `${names.get(skuBusinessId) ?? '商品'} × ${formatAmountCompact(quantity)}`
  // A stocktake has no prices.
  return unitPrice ? `${goods}，单价 ${formatCurrencyCompact(unitPrice)}` : goods
}

/** What customers and SKUs are called, by their ids. */
type Names = ReadonlyMap<string, string>

async function readNames(database: Database, works: readonly DiscardedWork[]): Promise<Names> {
  const lines = works.flatMap((work) => work.lines ?? [])
  const customerIds = works.map(({ customerId }) => customerId)
  const skuIds = lines.map(({ skuBusinessId }) => skuBusinessId)
  const [customers, skus] = await Promise.all([
    fetchInFieldChunks(database, 'customers', 'id', customerIds),
    fetchInFieldChunks(database, 'product_skus', 'business_id', skuIds),
  ])
  return new Map([
    ...customers.map(({ id, name }) => [id, name] as const),
    ...skus.map(({ businessId, sku }) => [businessId, sku.replaceAll('__', ' ')] as const),
  ])
}
