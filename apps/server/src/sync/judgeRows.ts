/** Decides about all rows of a push, in an order in which what others stand on comes first. */

import { isLWWTable } from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import type { PushRights } from './faults'
import type { History } from './history'
import { judgeUnit } from './judgeUnit'
import { judgeMasterTable } from './masterData'
import { findNeededRows } from './neededRows'
import { isCorrection } from './openingBalances'
import { pauseAfterMany } from './pauseAfterMany'
import type { PushedRow } from './pushedRows'
import { isVoid } from './returns'
import { isReopening } from './secondReopenings'
import { groupByTable } from './store'
import { loadValueOwners } from './uniqueValues'
import { groupUnits, type Unit } from './units'
import { createHeldThings, type HeldThings, type Verdict } from './verdicts'

export async function judgeRows(
  sql: Sql,
  rows: readonly PushedRow[],
  history: History,
  rights: PushRights,
): Promise<readonly Verdict[]> {
  await pauseAfterMany(rows)
  const granted = { ...rights, neededRows: findNeededRows(rows, history, rights) }
  const heldThings = createHeldThings()
  const isMasterData = ({ table }: PushedRow) => isLWWTable(table)
  const isPack = ({ table }: PushedRow) => table === 'product_unit_conversions'
  const masterData = rows.filter(isMasterData)
  const documents = rows.filter((row) => !isMasterData(row))
  // Documents stand on partners and products, and pack sizes on products, so these are decided first.
  const inOrder = [...masterData.filter((row) => !isPack(row)), ...masterData.filter(isPack)]
  return [
    ...(await judgeMasterData(sql, inOrder, granted, heldThings)),
    ...judgeDocuments(documents, history, granted, heldThings),
  ]
}

async function judgeMasterData(
  sql: Sql,
  rows: readonly PushedRow[],
  rights: PushRights,
  heldThings: HeldThings,
): Promise<readonly Verdict[]> {
  const verdicts: (readonly Verdict[])[] = []
  for (const [table, tableRows] of groupByTable(rows)) {
    const createOwners = await loadValueOwners(sql, rights.caller.tenantId, table, tableRows)
    const judged = await judgeMasterTable({ rows: tableRows, createOwners, rights, heldThings })
    heldThings.add(judged.flatMap(({ held = [] }) => held))
    verdicts.push(judged)
  }
  return verdicts.flat()
}

function judgeDocuments(
  rows: readonly PushedRow[],
  history: History,
  rights: PushRights,
  heldThings: HeldThings,
): readonly Verdict[] {
  // A correction names the opening flows that were there before it, a sale is voided after its exchanges and before it is
  // written anew, and goods that were kept after all may come back later: some of that perhaps in this push.
  const placeOf = (unit: Unit) => {
    const isLater = (row: PushedRow) =>
      isCorrection(row) || isVoid('sales_orders', row) || isReopening(row)
    if (unit.some(isLater)) return 2
    return unit.some((row) => isVoid('sales_exchanges', row)) ? 0 : 1
  }
  const inOrder = [...groupUnits(rows)].sort((a, b) => placeOf(a) - placeOf(b))
  return inOrder.map((unit) => {
    const verdict = judgeUnit(unit, history, rights, heldThings)
    history.add(verdict.writes ?? [])
    heldThings.add(verdict.held ?? [])
    return verdict
  })
}
