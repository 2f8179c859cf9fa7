/** Decides about all rows of a push, in an order in which what others stand on comes first. */

import { isLWWTable, takeTurns } from '@corvane/shared/sync'
import type { Sql } from '../database/database'
import type { History } from './documents/history'
import { judgeUnit } from './documents/judgeUnit'
import { findNeededRows } from './documents/neededRows'
import { groupUnits } from './documents/units'
import type { PushRights } from './faults'
import { judgeMasterTable } from './masterData'
import { mapInTurns, pauseAfterMany } from './pauseAfterMany'
import type { PushedRow } from './rows/pushedRows'
import { groupByTable } from './rows/store'
import { loadValueOwners } from './rows/uniqueValues'
import { createHeldThings, type HeldThings, type Verdict } from './verdicts'

/**
 * The verdicts come back in the order of judging, not in that of the push: master data table by
 * table with the pack sizes last, then the documents.
 */
export async function judgeRows(
  sql: Sql,
  rows: readonly PushedRow[],
  history: History,
  rights: PushRights,
): Promise<readonly Verdict[]> {
  await pauseAfterMany(rows)
  // Found from the whole push before it is split, and carried along with the rights, so that both
  // halves are judged by the same answer.
  const granted = { ...rights, neededRows: findNeededRows(rows, history, rights) }
  await pauseAfterMany(rows)
  const heldThings = createHeldThings()
  const isMasterData = ({ table }: PushedRow) => isLWWTable(table)
  const isPack = ({ table }: PushedRow) => table === 'product_unit_conversions'
  const masterData = rows.filter(isMasterData)
  const documents = rows.filter((row) => !isMasterData(row))
  // Documents stand on partners and products, and pack sizes on products, so these are decided first.
  const inOrder = [...masterData.filter((row) => !isPack(row)), ...masterData.filter(isPack)]
  // The elements of this array are awaited one after the other, so heldThings knows all that
  // master data holds back before the first document is judged.
  return [
    ...(await judgeMasterData(sql, inOrder, granted, heldThings)),
    ...(await judgeDocuments(documents, history, granted, heldThings)),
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
    // Added after each table and not at the end, so that the next table already meets what this
    // one holds back.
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
): Promise<readonly Verdict[]> {
  // A row that is stored already hands takeTurns no record.
  const inOrder = takeTurns(groupUnits(rows), ({ table, stored, next }) =>
    stored ? undefined : { table, record: next },
  )
  return mapInTurns(inOrder, (unit) => {
    const verdict = judgeUnit(unit, history, rights, heldThings)
    // This has to come before the next unit is judged: a later unit that names a bill written here
    // finds it through versionsOf, as if an earlier push had stored it.
    history.add(verdict.writes ?? [])
    heldThings.add(verdict.held ?? [])
    return verdict
  })
}
