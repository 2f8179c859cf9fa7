/** Saved work that the server did not take is gone from the device. The user hears of it once. */

import type { Database } from '@nozbe/watermelondb'
import type { ShowAlert } from '../../platform/alertQueue'
import type { DiscardedWork } from '../../services/sync/describeWithdrawal'
import { forgetDiscardedWork, readDiscardedWork } from '../../services/sync/discardedWork'

const SHOWN_AT_ONCE = 8

const TABLE_LABELS: Readonly<Record<string, string>> = {
  sales_orders: '销售单',
  sales_exchanges: '退换货单',
  purchase_orders: '进货单',
  purchase_returns: '采购退货单',
  inventory_checks: '盘点单',
  inventory_transfers: '调拨单',
  receipts: '收款单',
  payments: '付款单',
  expenses: '费用单',
  customers: '客户',
  suppliers: '供应商',
  products: '商品',
}

const tellingAbout = new WeakSet<Database>()

/** To be called after every synchronisation, also one that failed. */
export async function tellOfDiscardedWork(database: Database, showAlert: ShowAlert): Promise<void> {
  // The user may leave the notice open while the next synchronisation ends.
  if (tellingAbout.has(database)) return
  tellingAbout.add(database)
  try {
    const works = await readDiscardedWork(database)
    if (works.length === 0) return
    await showAlert({ title: '部分内容未能同步', message: describeWorks(works) })
    await forgetDiscardedWork(database, works)
  } finally {
    tellingAbout.delete(database)
  }
}

function describeWorks(works: readonly DiscardedWork[]): string {
  const lines = works.slice(0, SHOWN_AT_ONCE).map(describeWork)
  const isLonger = works.length > SHOWN_AT_ONCE
  return [...lines, ...(isLonger ? [`等共 ${works.length} 项`] : [])].join('\n')
}

function describeWork({ what, table, name, newName }: DiscardedWork): string {
  const thing = `${TABLE_LABELS[table] ?? '资料'} ${name}`
  const fates = {
    entry: '未能保存，请重新录入',
    change: '的修改未生效',
    cancellation: '的作废未生效',
    number: `的单号已被占用，改为 ${newName}`,
  }
  return `${thing} ${fates[what]}`
}
