/**
 * The statements of the timeline: documents of all kinds, newest first. Money that was taken or paid with a document
 * is hidden behind that document, as long as the timeline shows it.
 */

import { EMBEDDED_FINANCIAL_SOURCE_RULES } from '@corvane/shared/ledger'
import type { DocumentAnchor } from '../../queries/documents/anchors'
import {
  buildDocumentListSourceSql,
  type DocumentListPageSpec,
  type SqlFragment,
} from '../../queries/documents/listSql'
import { DOCUMENT_TABLES, type DocumentType } from './categories'

export interface TimelineSource {
  readonly documentType: DocumentType
  readonly spec: DocumentListPageSpec
}

type Sources = readonly TimelineSource[]

export function buildDocumentTimelinePageSql(
  sources: Sources,
  { limit, offset }: { readonly limit: number; readonly offset: number },
): SqlFragment {
  if (!Number.isSafeInteger(limit) || !Number.isSafeInteger(offset) || limit < 1 || offset < 0) {
    throw new Error('Invalid timeline page')
  }
  // One row more tells whether others follow.
  const documents = buildNewest(buildKinds(sources), offset + limit + 1)
  return {
    sql: `SELECT * FROM (${documents.sql})
ORDER BY business_date DESC, created_at DESC, document_type COLLATE BINARY ASC,
  bill_no COLLATE BINARY DESC
LIMIT ? OFFSET ?`,
    params: [...documents.params, limit + 1, offset],
  }
}

/** The document that stood at the top of the screen, with its dates of today. */
export function buildDocumentTimelineAnchorLookupSql(
  sources: Sources,
  anchor: Pick<DocumentAnchor, 'documentType' | 'billNo'>,
): SqlFragment {
  const isAnchor = {
    sql: 'document_type = ? AND bill_no = ?',
    params: [typeOf(anchor), anchor.billNo],
  }
  const found = unite(buildKinds(sources).map((kind) => select(kind, isAnchor)))
  return {
    sql: `SELECT *, business_date AS date_ms, created_at AS created_at_ms FROM (${found.sql}) LIMIT 1`,
    params: found.params,
  }
}

/** Counts the documents that the timeline shows before it. */
export function buildDocumentTimelineAnchorPositionSql(
  sources: Sources,
  anchor: DocumentAnchor,
): SqlFragment {
  const { dateMs: date, createdAtMs: created, billNo } = anchor
  const type = typeOf(anchor)
  const isBefore = {
    // The first condition alone is one that an index can follow.
    sql: `business_date >= ? AND (business_date > ? OR created_at > ?
  OR (created_at = ? AND document_type COLLATE BINARY < ?)
  OR (created_at = ? AND document_type = ? AND bill_no COLLATE BINARY > ?))`,
    params: [date, date, created, created, type, created, type, billNo],
  }
  const before = unite(buildKinds(sources).map((kind) => select(kind, isBefore)))
  return { sql: `SELECT COUNT(*) AS anchor_offset FROM (${before.sql})`, params: before.params }
}

/** One kind of documents on the timeline. */
interface Kind {
  readonly isMoney: boolean
  readonly source: SqlFragment
  readonly conditions: readonly SqlFragment[]
}

/**
 * Of each kind as many documents as the page may need, which its index finds at once. Most money of a shop is hidden
 * behind sales: without an end it would be searched back to the first day, half a second in a big shop.
 */
function buildNewest(kinds: readonly Kind[], reach: number): SqlFragment {
  const newest = (kind: Kind, ...conditions: readonly SqlFragment[]) => {
    const { sql, params } = select(kind, ...conditions)
    return {
      sql: `SELECT * FROM (${sql}
ORDER BY business_date DESC, created_at DESC, bill_no COLLATE BINARY DESC LIMIT ?)`,
      params: [...params, reach],
    }
  }
  const money = kinds.filter(({ isMoney }) => isMoney)
  const papers = kinds.filter(({ isMoney }) => !isMoney)
  if (money.length === 0 || papers.length === 0) return unite(kinds.map((kind) => newest(kind)))
  const asNew = {
    sql: `business_date >= (SELECT CASE WHEN COUNT(*) < ? THEN 0 ELSE MIN(business_date) END
  FROM (SELECT business_date FROM papers ORDER BY business_date DESC LIMIT ?))`,
    params: [reach, reach],
  }
  const listed = unite(papers.map((kind) => newest(kind)))
  const received = unite(money.map((kind) => newest(kind, asNew)))
  return {
    sql: `WITH papers AS MATERIALIZED (${listed.sql})
SELECT * FROM papers UNION ALL ${received.sql}`,
    params: [...listed.params, ...received.params],
  }
}

function buildKinds(sources: Sources): readonly Kind[] {
  const [first] = sources
  if (!first) throw new Error('Timeline needs at least one authorized source')
  const types = new Set(sources.map(({ documentType }) => documentType))
  const isSound = sources.every(
    ({ documentType, spec }) =>
      DOCUMENT_TABLES[documentType] === spec.table && spec.tenantId === first.spec.tenantId,
  )
  if (!isSound || types.size < sources.length) throw new Error('Invalid timeline source scope')
  return sources.map((source) => buildKind(source, sources))
}

function buildKind({ documentType, spec }: TimelineSource, sources: Sources): Kind {
  const { sql, params } = buildDocumentListSourceSql(spec)
  const isMoney = spec.table === 'receipts' || spec.table === 'payments'
  const reference = isMoney ? ', h.reference_type AS taken_with, h.reference_no AS parent_no' : ''
  return {
    isMoney,
    source: {
      sql: `SELECT ? AS document_type, h.bill_no AS bill_no, h.id AS record_id,
  h.${spec.dateColumn} AS business_date, h.created_at AS created_at${reference}
${sql}`,
      params: [documentType, ...params],
    },
    conditions: isMoney ? buildStandsAlone(spec, sources) : [],
  }
}

/** That none of the listed documents is the one with which the money was taken or paid. */
function buildStandsAlone({ table }: DocumentListPageSpec, sources: Sources) {
  return EMBEDDED_FINANCIAL_SOURCE_RULES.flatMap(
    ({ financialTable, sourceTable, referenceTypes }) => {
      const parent = sources.find(({ spec }) => spec.table === sourceTable)
      if (financialTable !== table || !parent) return []
      const { sql, params } = buildDocumentListSourceSql(parent.spec)
      return {
        sql: `(taken_with IN (${referenceTypes.map(() => '?').join(', ')}) AND parent_no <> ''
  AND EXISTS (SELECT 1 ${sql} AND h.bill_no = document.parent_no)) IS NOT TRUE`,
        params: [...referenceTypes, ...params],
      }
    },
  )
}

function select({ source, conditions }: Kind, ...others: readonly SqlFragment[]): SqlFragment {
  const all = [...others, ...conditions]
  const where = all.length > 0 ? `WHERE ${all.map(({ sql }) => sql).join(' AND ')}` : ''
  return {
    sql: `SELECT document_type, bill_no, record_id, business_date, created_at
FROM (${source.sql}) AS document ${where}`,
    params: [...source.params, ...all.flatMap(({ params }) => params)],
  }
}

function unite(kinds: readonly SqlFragment[]): SqlFragment {
  return {
    sql: kinds.map(({ sql }) => sql).join('\nUNION ALL\n'),
    params: kinds.flatMap(({ params }) => params),
  }
}

function typeOf({ documentType }: Pick<DocumentAnchor, 'documentType'>): string {
  if (documentType) return documentType
  throw new Error('Timeline anchor needs a document type')
}
