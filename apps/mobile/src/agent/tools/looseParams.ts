/** Reads what a model has loosely written down, and asks where a name or a line could be several. */

import { isMatrixSkuState, specAxisAddSizePickColorTitle } from '@corvane/shared/catalog'
import type { CartItem } from '../../cart/line'
import { readCurrentSpecAxisLabels } from '../../services/settings/specAxisLabels'
import { nameLine } from '../snapshot/lineFields'
import type { ToolInvocation } from './outcomes'
import type {
  LocalDecision,
  LocalDecisionOption,
  ScreenAgentToolResult,
  ToolParams,
} from './results'

export interface NamedAttribute {
  readonly id: string
  readonly name: string
}

/**
 * Either an error or a question for the user; callers tell them apart by the key that is present.
 */
type Failure = Exclude<ScreenAgentToolResult, { readonly ok: true }>
type Question = Pick<LocalDecision, 'title' | 'options'>

export type LineResolution =
  | { readonly ok: true; readonly lineRef: string; readonly item: CartItem }
  | { readonly ok: false; readonly error: string }
  /** For the tool that wanted the line. */
  | { readonly ok: false; readonly question: Question }

export type AddSizeContext =
  { readonly ok: true; readonly color: NamedAttribute; readonly sizeName: string } | Failure

export function readStringParam(params: ToolParams | undefined, key: string): string | undefined {
  const value = params?.[key]
  return typeof value === 'string' && value.trim() ? value.trim() : undefined
}

export function readFiniteNumber(value: unknown): number | undefined {
  // Number turns blank text into 0 and true into 1, so blanks and other types are ruled out before
  // it is called.
  const isWritten = typeof value === 'string' && value.trim() !== ''
  const number = isWritten || typeof value === 'number' ? Number(value) : Number.NaN
  return Number.isFinite(number) ? number : undefined
}

/** As it was written, for a field that holds text. */
export function normalizeMoneyInputValue(value: unknown): string | null {
  if (typeof value !== 'string' && typeof value !== 'number') return null
  const text = String(value).trim()
  // The number is only a test. The trimmed text is returned, so 12.50 doesn't become 12.5.
  return readFiniteNumber(text) === undefined ? null : text
}

export function normalizeSizeToken(text: string): string {
  const size = text.trim()
  // Sizes with digits or other characters keep their spelling; only the spaces around them go.
  return /^[a-z]+$/i.test(size) ? size.toUpperCase() : size
}

/** Unchanged: a line is known by its reference to the last character. */
export function readLineRef(params: ToolParams | undefined): string | undefined {
  const lineRef = params?.lineRef
  return typeof lineRef === 'string' && lineRef.trim() ? lineRef : undefined
}

function findByName<Named extends NamedAttribute>(
  attributes: readonly Named[],
  name: string,
): readonly Named[] {
  return attributes.filter((attribute) => keyOf(attribute.name) === keyOf(name))
}

/**
 * No match gives the caller's notFound error, one match is taken, and several become a question.
 * Each option carries the parameters that paramsOf makes for it, so that the choice settles the
 * matter.
 */
export function resolveUniqueNamedMatch<Named extends NamedAttribute>(
  matches: readonly Named[],
  {
    spokenName,
    notFound,
    invocation,
    paramsOf,
  }: {
    readonly spokenName: string
    readonly notFound: string
    readonly invocation: ToolInvocation
    /** Those that settle the choice. */
    readonly paramsOf: (match: Named) => ToolParams
  },
): { readonly ok: true; readonly match: Named } | Failure {
  const [match, another] = matches
  if (!match) return { ok: false, error: notFound }
  if (!another) return { ok: true, match }
  const options = matches.map((each) => optionOf(each, paramsOf(each)))
  return ask(invocation, { title: `找到多个「${spokenName}」，请选择`, options })
}

/** The colour that gets a size: the one that is named, else the only one, else the user chooses. */
export function resolveAddSizeColorContext(
  { skuState, specMode }: Pick<CartItem, 'skuState' | 'specMode'>,
  said: { readonly colorText?: string | undefined; readonly sizeText?: string | undefined },
  invocation: ToolInvocation,
): AddSizeContext {
  if (!isMatrixSkuState(skuState)) return { ok: false, error: 'matrix_required' }
  const { colors, sizes } = skuState.catalog
  // A missing colour becomes empty text, which is tested as nothing said below.
  const spoken = said.colorText?.trim() ?? ''
  // Looks among sizes as well as colours: a lone word that names an existing size isn't taken for
  // a new one, and ends in missing_sizeName.
  const isKnown = findByName([...colors, ...sizes], spoken).length > 0
  // "加XL": the only word is the size.
  const isSize = said.sizeText === undefined && spoken !== '' && !isKnown
  const sizeName = normalizeSizeToken(said.sizeText ?? (isSize ? spoken : ''))
  if (!sizeName) return { ok: false, error: 'missing_sizeName' }
  const { baseParams } = invocation

  // A word used up as the size must not be looked for again as a colour.
  const colorText = isSize ? '' : spoken
  const named = findByName(colors, colorText)
  // The size may have been written in both places, as with xl and XL. Such a word is no colour,
  // and reporting it as one not found would be misleading.
  const repeatsSize =
    findByName(sizes, colorText).length > 0 || keyOf(colorText) === keyOf(sizeName)
  // A real colour wins even if its name also repeats a size. A word that is neither is looked up
  // all the same, to get the error that names it.
  if (colorText && (named.length > 0 || !repeatsSize)) {
    const unique = resolveUniqueNamedMatch(named, {
      spokenName: colorText,
      notFound: `color_not_found:${colorText}`,
      invocation,
      paramsOf: ({ name }) => ({ ...baseParams, colorName: name, sizeName }),
    })
    return unique.ok ? { ok: true, color: unique.match, sizeName } : unique
  }
  const [color, another] = colors
  if (!color) return { ok: false, error: 'no_color_on_line' }
  // All colours of such a line share their sizes.
  if (specMode === 'multi' || !another) return { ok: true, color, sizeName }
  // Reached for a line that isn't in multi mode and has several colours. The size goes along in
  // its normalized form, both in the base parameters and in each option.
  return ask(
    { ...invocation, baseParams: { ...baseParams, sizeName } },
    {
      title: specAxisAddSizePickColorTitle(readCurrentSpecAxisLabels()),
      options: colors.map((each) => optionOf(each, { colorName: each.name, sizeName })),
    },
  )
}

export function resolveEligibleLines(
  lines: readonly CartItem[],
  requestedRef?: string,
): LineResolution {
  const [only, another] = lines
  if (!only) return { ok: false, error: 'no_eligible_line' }
  // A given reference is binding: if it matches no line exactly, the answer is an error, even
  // where a single line would have been taken without it.
  if (requestedRef !== undefined) {
    const item = lines.find(({ id }) => id === requestedRef)
    return item
      ? { ok: true, lineRef: item.id, item }
      : { ok: false, error: `invalid_line_ref:${requestedRef}` }
  }
  if (!another) return { ok: true, lineRef: only.id, item: only }
  // Options keep the order of the lines. The label is the code, or the place where there is none,
  // while the choice itself rests on the id, so two lines with the same code stay distinct.
  const options = lines.map(({ id, productCode }, index) => {
    const { code, place } = nameLine(index, productCode)
    return optionOf({ id, name: code || place }, { lineRef: id })
  })
  return { ok: false, question: { title: '请选择要操作的商品行', options } }
}

/**
 * Adds the tool call to an open question, which resolveEligibleLines leaves out because it doesn't
 * know the tool. Successes and errors pass through unchanged.
 */
export function unwrapLineResolution(
  resolution: LineResolution,
  invocation: ToolInvocation,
): Extract<LineResolution, { readonly ok: true }> | Failure {
  return 'question' in resolution ? ask(invocation, resolution.question) : resolution
}

function ask(invocation: ToolInvocation, question: Question): Failure {
  // The invocation travels with the question, so the tool call that raised it can be identified
  // from the answer.
  return { ok: false, needsLocalDecision: { ...question, ...invocation } }
}

function optionOf({ id, name }: NamedAttribute, resolvedParams: ToolParams): LocalDecisionOption {
  return { id, label: name, resolvedParams }
}

/**
 * For comparing only: Red with spaces around it equals red, while labels and results keep the
 * spelling of the catalogue.
 */
function keyOf(name: string): string {
  return name.trim().toLowerCase()
}
