/** "T1003170": a size that was spoken onto the item number hides the product. It is taken off, and looked for again. */

import type { SalesResolveLine } from '@corvane/shared/ai'
import {
  listClothingSizeDetachCandidates,
  type SalesProductMatch,
} from '@corvane/shared/recognition'
import type { FastifyBaseLogger } from 'fastify'

export type SaleLog = Pick<FastifyBaseLogger, 'debug' | 'info'>

type Find = (keyword: string) => Promise<readonly SalesProductMatch[]>

export interface FoundLine {
  readonly line: SalesResolveLine
  readonly matches: readonly SalesProductMatch[]
}

/**
 * Searches for the number as it stands first, so a code that really ends like a size is left
 * whole. Only when that finds nothing are other readings tried in turn. The returned line tells
 * the caller which keyword the matches belong to.
 */
export async function findLine(
  line: SalesResolveLine,
  find: Find,
  log: SaleLog,
): Promise<FoundLine> {
  const { itemId, keyword: originalKeyword, size } = line
  // Adds the fields that the stages share, so each call names only what is new at that stage.
  const tell = (event: Omit<SizeDetachEvent, 'itemId' | 'originalKeyword' | 'llmSize'>) =>
    logSalesResolveSizeDetach(log, {
      itemId,
      originalKeyword,
      llmSize: size ?? undefined,
      ...event,
    })
  const matches = await find(originalKeyword)
  const firstMatchCount = matches.length
  if (firstMatchCount > 0) {
    tell({ stage: 'first-search-hit', firstMatchCount })
    return { line, matches }
  }
  tell({ stage: 'first-search-miss', firstMatchCount })
  // Who named a size beside the number did not speak one onto it.
  const readings = size ? [] : listClothingSizeDetachCandidates(originalKeyword)
  // Also reached when a size was given; the loop below then has nothing to run over, and the line
  // goes back unchanged with no matches.
  if (readings.length === 0) tell({ stage: 'detach-not-applicable' })
  // The first reading that finds products wins, and later ones are not searched: T1003170 becomes
  // T1003 with size 170 as soon as T1003 has a match. The order of the candidates therefore
  // decides between two that would both hit.
  for (const { keyword, size: detachedSize } of readings) {
    const detached = { detachedKeyword: keyword, detachedSize }
    tell({ stage: 'detach-applied', ...detached })
    const found = await find(keyword)
    const retryMatchCount = found.length
    if (retryMatchCount === 0) {
      tell({ stage: 'retry-search-miss', ...detached, retryMatchCount })
      continue
    }
    const resolved = { resolvedKeyword: keyword, resolvedSize: detachedSize }
    tell({ stage: 'retry-search-hit', ...detached, ...resolved, retryMatchCount })
    // The itemId stays as it was, so results can still be filed under the line they came from.
    return { line: { ...line, keyword, size: detachedSize }, matches: found }
  }
  return { line, matches }
}

/** In the order in which one item number passes them. */
const SIZE_DETACH_STAGES = {
  'first-search-hit': { level: 'debug', message: '首搜命中：不剥离尺码' },
  'first-search-miss': { level: 'info', message: '首搜未命中：准备尝试剥离' },
  'detach-not-applicable': { level: 'info', message: '无法剥离尺码后缀' },
  'detach-applied': { level: 'info', message: '已剥离尺码后缀' },
  'retry-search-hit': { level: 'info', message: '剥离后再搜命中' },
  'retry-search-miss': { level: 'info', message: '剥离后再搜仍未命中' },
} as const

interface SizeDetachEvent {
  readonly stage: keyof typeof SIZE_DETACH_STAGES
  readonly itemId: string
  readonly originalKeyword: string
  readonly llmSize?: string | undefined
  readonly detachedKeyword?: string | undefined
  readonly detachedSize?: string | undefined
  readonly resolvedKeyword?: string | undefined
  readonly resolvedSize?: string | undefined
  readonly firstMatchCount?: number | undefined
  readonly retryMatchCount?: number | undefined
}

function logSalesResolveSizeDetach(log: SaleLog, event: SizeDetachEvent): void {
  const { level, message } = SIZE_DETACH_STAGES[event.stage]
  // Fields that a stage does not set are written as null, so the entries share the same keys. A
  // count of 0 stays 0, which tells a search without result from one that this entry does not
  // report.
  const context = {
    name: 'SalesResolveSizeDetach',
    步骤: event.stage,
    行ID: event.itemId,
    LLM款号: event.originalKeyword,
    LLM尺码: event.llmSize ?? null,
    剥离后款号: event.detachedKeyword ?? null,
    剥离后尺码: event.detachedSize ?? null,
    最终款号: event.resolvedKeyword ?? null,
    最终尺码: event.resolvedSize ?? null,
    首搜命中数: event.firstMatchCount ?? null,
    再搜命中数: event.retryMatchCount ?? null,
    可剥离范围: '155-185 身高码 + S/M/L/XL/2XL-6XL + 叉码/拉丁X（短→长逐次重搜）',
  }
  log[level](context, message)
}
