/** What the quick sale makes of its answer, and the log of how spoken item numbers were found. */

import type { AiCardAction, AiNavigateAction } from '@corvane/shared/ai'
import { createLogger } from '../../log/logger'

type DecisionCard = AiCardAction & { readonly cardType: 'decision' }
type SalesNavigateAction = AiNavigateAction & { readonly screen: 'Sales' }

export function isQuickSaleDecisionCard(action: unknown): action is DecisionCard {
  return hasFields(action, { kind: 'card', cardType: 'decision' })
}

export function isQuickSaleSalesNavigateAction(action: unknown): action is SalesNavigateAction {
  return hasFields(action, { kind: 'navigate', screen: 'Sales' })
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

export interface SizeDetachEvent {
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

const logger = createLogger('SalesResolveSizeDetach')

export function logSalesResolveSizeDetach(event: SizeDetachEvent): void {
  const { level, message } = SIZE_DETACH_STAGES[event.stage]
  logger[level](message, {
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
  })
}

function hasFields(value: unknown, fields: Readonly<Record<string, string>>): boolean {
  if (typeof value !== 'object' || value === null) return false
  return Object.entries(fields).every(([name, text]) => Reflect.get(value, name) === text)
}
