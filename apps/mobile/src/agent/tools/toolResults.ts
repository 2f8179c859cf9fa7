/** Puts what a command has done into words for the user, and what it has to ask into a choice. */

import type { FoundPartner } from '../../queries/partners/search'
import { describeConfiguredDraft, describeConfiguredLine } from './configuredText'
import type {
  CustomerCandidate,
  ProductCandidate,
  ProductPresentation,
  ToolCommandOutcome,
  ToolDecision,
  ToolEffect,
  ToolInvocation,
} from './outcomes'
import type {
  LocalDecision,
  LocalDecisionOption,
  ProductSelection,
  ScreenAgentToolResult,
} from './results'

/** Commands that add or look for products say how these are spoken of. */
export function commandToToolResult(
  invocation: ToolInvocation,
  outcome: ToolCommandOutcome,
  presentation?: ProductPresentation,
): ScreenAgentToolResult {
  if (outcome.ok) return { ok: true, flashLabel: describe(outcome.effect, presentation) }
  // A refusal is passed on untouched; what remains below is a decision for the user.
  if ('error' in outcome) return outcome
  const question = ask(outcome.decision, presentation)
  // The invocation travels with the question, so the command can be run again once an option is
  // chosen. It is spread last and would win over a field of the same name.
  return { ok: false, needsLocalDecision: { ...question, ...invocation } }
}

/**
 * Only the parts that depend on the decision; the others come from the invocation.
 */
type Question = Pick<LocalDecision, 'title' | 'options' | 'requiresConfirmation'>
type Option = Omit<LocalDecisionOption, 'resolvedParams'>

/**
 * The id is a fixed word, unlike those of found customers, which are the ids of their records.
 * What a choice leads to is told by its continuation.
 */
const CREATE_CUSTOMER: Option = {
  id: '__sales_create_customer__',
  label: '新建客户',
  continuation: { kind: 'customer', selection: { kind: 'new' } },
}

const WALK_IN: Option = {
  id: '__sales_walk_in__',
  label: '继续使用散客',
  continuation: { kind: 'customer', selection: { kind: 'walkIn' } },
}

/**
 * There is no default case: under strict null checks, a new kind of effect without words of its
 * own fails to compile.
 */
function describe(effect: ToolEffect, presentation: ProductPresentation | undefined): string {
  switch (effect.kind) {
    case 'customerSelected':
      return `已选择客户：${effect.customer.name}`
    case 'walkInSelected':
      return '已选择散客'
    case 'customerCreateRequested':
      return '已打开新建客户，请填写并保存'
    case 'supplierSelected':
      return `已选择供应商：${effect.supplier.name}`
    case 'productAdded':
      return wordsOf(presentation).describeAdded(effect)
    case 'lineSpecsConfigured':
      return describeConfiguredLine(effect)
    case 'draftSpecsConfigured':
      return describeConfiguredDraft(effect)
  }
}

/**
 * Suppliers and products ask for confirmation on top of the choice; customers, specs and lines
 * don't.
 */
function ask(decision: ToolDecision, presentation: ProductPresentation | undefined): Question {
  switch (decision.kind) {
    case 'supplier': {
      const options = decision.candidates.map(supplierOption)
      return { ...question('请选择已有供应商', options), requiresConfirmation: true }
    }
    case 'customer': {
      const { candidates, canCreate } = decision
      const title = candidates.length > 1 ? '请选择客户' : '未找到客户'
      // The walk-in customer is offered in any case, so this question has an answer even when
      // nobody was found and none may be created.
      const others = canCreate ? [CREATE_CUSTOMER, WALK_IN] : [WALK_IN]
      return question(title, [...candidates.map(customerOption), ...others])
    }
    case 'product': {
      const { choiceTitle, newOption } = wordsOf(presentation)
      const options = decision.candidates.map(productOption)
      // The wording of the new product comes from the presentation, which gets the spoken
      // identity. The continuation is set after the spread, so it is this one that counts.
      const created: Option = {
        ...newOption(decision.identity),
        continuation: { kind: 'product', selection: { product: { kind: 'new' } } },
      }
      const all = decision.canCreate ? [...options, created] : options
      return { ...question(choiceTitle, all), requiresConfirmation: true }
    }
    case 'spec':
      return question('请选择规格', specOptions(decision.plan, decision.selection))
    case 'line':
      return question('列表中有多个该商品行，请选择', decision.candidates.map(lineOption))
  }
}

/**
 * Gives each option its own empty resolvedParams, which is why the builders below can leave them
 * out.
 */
function question(title: string, options: readonly Option[]): Question {
  return { title, options: options.map((option) => ({ ...option, resolvedParams: {} })) }
}

function customerOption({ id, name, phone }: CustomerCandidate): Option {
  const selection = { kind: 'existing', id } as const
  return { id, label: name, subtitle: phone, continuation: { kind: 'customer', selection } }
}

function supplierOption({ id, name }: FoundPartner): Option {
  return {
    id,
    label: name,
    entityType: 'supplier',
    resolvedKey: 'supplierId',
    continuation: { kind: 'supplier', selection: { id } },
  }
}

function productOption(candidate: ProductCandidate): Option {
  const { productBusinessId: id, productCode, inCart, displayMeta } = candidate
  const { imageUrl, imageMediaRef } = candidate
  return {
    id,
    label: productCode,
    subtitle: inCart ? '已在列表' : undefined,
    entityType: 'product',
    resolvedKey: 'productBusinessId',
    displayMeta,
    imageUrl,
    imageMediaRef,
    continuation: { kind: 'product', selection: { product: { kind: 'existing', id } } },
  }
}

function specOptions(
  { entryIndex, axis, candidates }: Extract<ToolDecision, { kind: 'spec' }>['plan'],
  selection: ProductSelection | undefined,
): readonly Option[] {
  // Earlier answers are kept and the new one is added behind them. If the colour of entry 0 was
  // chosen first and its size is asked now, each option carries both, so the colour needn't be
  // asked again.
  const before = selection?.matrixSelections ?? []
  return candidates.map(({ id, name }) => ({
    id,
    label: name,
    continuation: {
      kind: 'product',
      selection: { ...selection, matrixSelections: [...before, { entryIndex, axis, id }] },
    },
  }))
}

function lineOption({
  lineRef,
  productBusinessId,
  productCode,
  lineIndex,
  imageUrl,
}: Extract<ToolDecision, { kind: 'line' }>['candidates'][number]): Option {
  // Several lines can hold the same product, so the option is identified by its line, and the
  // continuation names both the product and the line.
  const product = { kind: 'existing', id: productBusinessId } as const
  return {
    id: lineRef,
    label: productCode,
    subtitle: `第 ${lineIndex} 行`,
    entityType: 'product',
    resolvedKey: 'lineRef',
    imageUrl,
    continuation: { kind: 'product', selection: { product, line: { id: lineRef } } },
  }
}

/**
 * Only outcomes about adding or choosing products get here. A caller that has such an outcome but
 * gave no presentation has made a programming error, so this throws instead of returning a
 * refusal.
 */
function wordsOf(presentation: ProductPresentation | undefined): ProductPresentation {
  if (!presentation) throw new Error('missing_product_presentation')
  return presentation
}
