/** Decides about documents and money: a unit is stored whole or not at all. */

import {
  isDeleteInducedZeroingShape,
  isDocumentEventSourcedHeaderTable,
  SYNC_ERROR_CODES,
} from '@corvane/shared/sync'
import type { PushRights, RowFault } from '../faults'
import type { PushedRow } from '../rows/pushedRows'
import { type HeldThings, NOTHING_NEW, rejectRow, type Verdict } from '../verdicts'
import { type ChainVerdict, type DocumentChain, judgeChain } from './documentChain'
import type { History } from './history'
import { anchorOf } from './replayKeys'
import { findReplay } from './replays'
import { findStandingOriginal } from './secondReopenings'
import { findChains, findUnitFault, isUnchanged } from './unitFaults'
import { numbersOf, type Unit } from './units'
import { findWrongMoney } from './wrongMoney'

export function judgeUnit(
  unit: Unit,
  history: History,
  rights: PushRights,
  heldThings: HeldThings,
): Verdict {
  const rows = unit.filter((row) => !isUnchanged(row))
  if (rows.length === 0) return NOTHING_NEW
  const chains = findChains(rows)
  const fault =
    findMissingGround(rows, heldThings) ??
    findUnitFault(rows, chains, { history, rights }) ??
    findStandingOriginal(rows, history)
  if (fault === 'waits') return { held: rows }
  if (fault) return refuse(rows, chains, fault)

  const verdicts = chains.map((chain) =>
    judgeChain(chain, history.versionsOf(chain.table, chain.billNo), rights.caller.permissions),
  )
  const broken = verdicts.filter(({ kind }) => kind !== 'continued')
  const [first] = broken
  if (first?.kind === 'cancelledTwice' && chains.length === 1) return skipSecondCancel(rows, first)
  if (first) {
    const conflicts = broken.flatMap((verdict) => ('conflict' in verdict ? verdict.conflict : []))
    return { held: rows, conflicts }
  }
  // Money goes by the number of its document, and two documents that got the same one are told apart by now.
  const wrong = findWrongMoney(rows, history)
  if (wrong === 'waits') return { held: rows }
  return wrong ? refuse(rows, chains, wrong) : storeUnit(rows, chains, verdicts, history)
}

/** The rows stand on something that this push didn't bring in. */
function findMissingGround(rows: Unit, heldThings: HeldThings): RowFault | 'waits' | undefined {
  if (!rows.some(heldThings.isNamedBy)) return undefined
  const isZeroing = rows.every(({ table, next }) => isDeleteInducedZeroingShape(table, next))
  const [row] = rows
  // A new product that waits is removed all the same, once it is there.
  if (!row || !isZeroing || !rows.some(heldThings.isKept)) return 'waits'
  // Sent again by itself, it would take the stock of a product that is still there.
  const message = 'The products of this stocktake were not deleted'
  return { row, fault: { code: SYNC_ERROR_CODES.PERMISSION_DENIED, message } }
}

/**
 * A document gets one conflict, on the first version that is refused: the device withdraws it with all that belongs
 * to it. Rows without a document are withdrawn one by one.
 */
function refuse(
  rows: Unit,
  chains: readonly DocumentChain[],
  { row, fault, context = { table: row.table, recordId: row.id } }: RowFault,
): Verdict {
  const numbers = numbersOf(row)
  const chain = chains.find(({ billNo }) => numbers.includes(billNo)) ?? chains[0]
  const refused = chain ? [chain.versions[0]] : rows
  return { held: rows, conflicts: refused.map((each) => rejectRow(each, fault, context)) }
}

/** The document is cancelled already, and its goods and money have gone back once. */
function skipSecondCancel(
  rows: Unit,
  { version, head }: Extract<ChainVerdict, { kind: 'cancelledTwice' }>,
): Verdict {
  return {
    held: rows,
    replays: [
      {
        reason: 'duplicate_terminal_cancel',
        table: version.table,
        canonicalRecordId: head.id,
        skippedRecordId: version.id,
        entityKey: { field: 'bill_no', value: String(head.billNo) },
      },
    ],
  }
}

function storeUnit(
  rows: Unit,
  chains: readonly DocumentChain[],
  verdicts: readonly ChainVerdict[],
  history: History,
): Verdict {
  const versions = verdicts.flatMap((verdict) =>
    verdict.kind === 'continued' ? verdict.writes : [],
  )
  const others = rows.filter(({ table }) => !isDocumentEventSourcedHeaderTable(table))
  const anchors = new Set(versions.map(({ table, row }) => anchorOf(table, row)))
  const found = others.map((row) => ({ row, replay: findReplay(row, history, anchors) }))
  const repeated = found.find(({ replay }) => replay?.reason === 'duplicate_financial_reverse')
  if (repeated && chains.length > 0) return refuse(rows, chains, reversedTwice(repeated.row))
  return {
    writes: [
      ...versions,
      ...found.flatMap(({ row, replay }) => (replay ? [] : { table: row.table, row: row.next })),
    ],
    held: found.flatMap(({ row, replay }) => (replay ? row : [])),
    replays: found.flatMap(({ replay }) => replay ?? []),
  }
}

/** An order's paid amount would be reduced once more for money that was given back already. */
function reversedTwice(row: PushedRow): RowFault {
  const message = `${String(row.next.billNo ?? row.next.referenceNo)} was reversed already`
  return { row, fault: { code: SYNC_ERROR_CODES.CAUSALITY_CONFLICT, message } }
}
