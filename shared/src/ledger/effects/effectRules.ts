/** Which rows a document causes in other tables, and which rows undo them when it is voided. */

import { ownValue } from '../../sync/rows/ownValue'
import type { ReversedFlowVoidedRule } from '../../sync/tables/manifest'
import {
  DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES,
  getReversedFlowVoidedRule,
} from '../../sync/tables/tableSets'
import { CANCELLATION_REFERENCE_SOURCE_MAP, resolveReferenceTypeForAction } from '../referenceTypes'
import {
  FINANCIAL_REVERSE_HEADER_TABLES,
  FINANCIAL_REVERSE_SIDE_EFFECT_REFERENCE_TYPES_BY_TABLE,
} from './financialReverse'

export type VoidedEffectRule =
  | ReversedFlowVoidedRule
  | { readonly kind: 'effectPair'; readonly cancellationReferenceTypes: ReadonlySet<string> }

/** Documents of the table cause effects of these families. */
export interface EffectSource {
  readonly table: string
  readonly families: readonly string[]
}

/** Older rows name two kinds of documents differently. */
export const REFERENCE_FAMILY_ALIASES: Readonly<Record<string, string>> = {
  sale: 'sales',
  purchase_order: 'purchase',
}

/** Effect table → the types of the marker rows that cancel effects in it. */
export const EFFECT_CANCEL_REFERENCE_TYPES_BY_TABLE: Readonly<Record<string, ReadonlySet<string>>> =
  collectMarkerTypes()

const FINANCE_EFFECT_SOURCES: Readonly<Record<string, readonly EffectSource[]>> = {
  partner_ar_flows: [
    { table: 'receipts', families: ['manual_receipt'] },
    { table: 'payments', families: ['manual_payment'] },
  ],
  partner_wallet_flows: [
    { table: 'receipts', families: ['deposit'] },
    { table: 'payments', families: ['deposit'] },
  ],
}

/** An effect and the row that cancels it are of one family. */
export function referenceFamilyOf(referenceType: string | null | undefined): string {
  const type = referenceType ?? ''
  const source =
    ownValue(CANCELLATION_REFERENCE_SOURCE_MAP, type) ?? type.replace(/_cancel(lation)?$/, '')
  return ownValue(REFERENCE_FAMILY_ALIASES, source) ?? source
}

/** The type of the row that takes one of this type back. */
export function reversalOf(referenceType: string | null): string {
  return resolveReferenceTypeForAction(referenceFamilyOf(referenceType), 'cancel')
}

export function getVoidedEffectRule(table: string): VoidedEffectRule | undefined {
  const reversedFlow = getReversedFlowVoidedRule(table)
  if (reversedFlow) return reversedFlow
  const cancellationReferenceTypes = ownValue(EFFECT_CANCEL_REFERENCE_TYPES_BY_TABLE, table)
  return cancellationReferenceTypes && { kind: 'effectPair', cancellationReferenceTypes }
}

export function businessEffectSources(table: string): readonly EffectSource[] {
  const documents = Object.entries(DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES).map(
    ([header, effects]) => ({
      table: header,
      families: [...new Set((ownValue(effects, table) ?? []).map(referenceFamilyOf))],
    }),
  )
  return [
    ...documents.filter(({ families }) => families.length > 0),
    ...(ownValue(FINANCE_EFFECT_SOURCES, table) ?? []),
  ]
}

function collectMarkerTypes(): Readonly<Record<string, ReadonlySet<string>>> {
  const written = [
    ...Object.values(DOCUMENT_CANCEL_SIDE_EFFECT_REFERENCE_TYPES),
    FINANCIAL_REVERSE_SIDE_EFFECT_REFERENCE_TYPES_BY_TABLE,
  ].flatMap((effects) => Object.entries(effects))
  const markers: Record<string, ReadonlySet<string>> = {}
  for (const [table, types] of written) {
    if (FINANCIAL_REVERSE_HEADER_TABLES.has(table)) continue
    markers[table] = new Set([...(markers[table] ?? []), ...types])
  }
  return markers
}
