/** Saved work that the server did not take is gone from the device. The user hears of it once. */

import { CODE_SEPARATOR, DEFAULT_SKU_IDENTIFIERS } from '@corvane/shared/catalog'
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

/** Nothing of it is lost, though the user may have to do something about it. */
const SAVED: ReadonlySet<DiscardedWork['what']> = new Set([
  'number',
  'returned',
  'sold_twice',
  'recount',
])

const tellingAbout = new WeakSet<Database>()

export interface NoticeNeeds {
  /** In which the user works. */
  readonly shopId: string | undefined
  readonly showAlert: ShowAlert
  /** Brings what was counted of a stocktake back to where stocktakes are entered. Answers the SKUs that needn't be counted again. */
  readonly giveBackCounts: (lines: readonly DiscardedLine[]) => Promise<ReadonlySet<string>>
}

/** To be called after every synchronisation, also one that failed. */
export async function tellOfDiscardedWork(
  database: Database,
  { shopId, showAlert, giveBackCounts }: NoticeNeeds,
): Promise<void> {
  // The user may leave the notice open while the next synchronisation ends.
  if (tellingAbout.has(database)) return
  tellingAbout.add(database)
  // Elsewhere the books say something else.
  const isRecountable = (work: DiscardedWork) => isStaleStocktake(work) && work.shopId === shopId
  try {
    const counted = new Set<string>()
    for (;;) {
      const all = await readDiscardedWork(database)
      if (all.length === 0) return
      // All at once: two stocktakes may have counted the same goods.
      const stale = all.filter(isRecountable).flatMap(({ lines = [] }) => lines)
      for (const sku of await giveBackCounts(stale)) counted.add(sku)
      const works = all.slice(0, TOLD_AT_ONCE)
      const names = await readNames(database, works)
      const fates = works.map((work) =>
        tellFate(work, names, isRecountable(work) ? counted : NONE).replaceAll(UNSPLIT, ''),
      )
      // Of goods without colours and sizes, the product and its SKU have the same story.
      const message = [...new Set(fates)].join('\n')
      const isAllSaved = works.every(({ what }) => SAVED.has(what))
      await showAlert({ title: isAllSaved ? '已同步，请核对' : '部分内容未能同步', message })
      await forgetDiscardedWork(database, works)
    }
  } finally {
    tellingAbout.delete(database)
  }
}

function isStaleStocktake({ reason }: DiscardedWork): boolean {
  return reason?.code === 'stock_moved'
}

const NONE: ReadonlySet<string> = new Set()
/** Goods without colours and sizes go by the code of the product alone. */
const UNSPLIT = CODE_SEPARATOR + DEFAULT_SKU_IDENTIFIERS.SKU_SUFFIX

function tellFate(work: DiscardedWork, names: Names, counted: ReadonlySet<string>): string {
  const name = nameWork(work)
  if (work.what === 'number') return `${name}已被占用，改为 ${work.newName}`
  if (work.what === 'sold_twice') return `同一张挂单开了多次：${work.name}，请核对后作废多开的`
  if (work.what === 'returned') return `${name} 删除后又有单据用到，已恢复`
  if (work.what === 'merged') {
    const replaced = (work.replaced ?? []).map(describeReplaced)
    return [`${name} 已由其他设备录入，以其为准`, ...replaced].join('\n　')
  }
  const why = work.reason ? `：${explainReason(work.reason)}` : ''
  if (work.what !== 'entry' && work.what !== 'recount') return `${name}未生效${why}`
  const { lines = [], cash = 0 } = work
  const isCounted = ({ skuBusinessId }: DiscardedLine) => counted.has(skuBusinessId)
  const content = [
    names.get(work.customerId ?? ''),
    cash !== 0 && `${cash > 0 ? '已收' : '已付'} ${formatCurrencyCompact(Math.abs(cash))}`,
    ...lines.filter((line) => !isCounted(line)).map((line) => describeLine(line, names)),
    lines.some(isCounted) && '其余商品点好的数量已放回盘点页面',
  ]
  const fate =
    work.what === 'recount'
      ? `${name} 保存后收到了更早的出入库单据，请重新盘点`
      : `${name} 未能保存${why || '，请重新录入'}`
  return [fate, ...content.filter(Boolean)].join('\n　')
}

const WAYS = { back: '退回 ', out: '换出 ' } as const

function describeLine(line: DiscardedLine, names: Names): string {
  const { skuBusinessId, way, quantity, unitPrice } = line
  const goods = `${way ? WAYS[way] : ''}${names.get(skuBusinessId) ?? '商品'} × ${formatAmountCompact(quantity)}`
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
    ...skus.map(({ businessId, sku }) => [businessId, sku] as const),
  ])
}
