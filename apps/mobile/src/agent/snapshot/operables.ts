/** Puts the buttons and fields of a screen into its snapshot, each with what it does. */

import { parseScreenAgentLineRef, type ScreenAgentOperable } from '@corvane/shared/ai'
import { isValidSpecQuantity } from '@corvane/shared/catalog'
import { isWritableUnitPrice } from '@corvane/shared/money'
import type { ToolExecution } from '../tools/results'
import type { HandlerAnswer, SnapshotBundle, StepValue } from './bundle'

interface OperableOptions {
  /** What the control is called besides. */
  readonly aliases?: readonly string[] | undefined
  /** The line it belongs to, where the target doesn't say so. */
  readonly lineRef?: string | undefined
}

interface ButtonOptions extends OperableOptions {
  readonly enabled?: boolean | undefined
  /** The choice that the button shows. */
  readonly value?: ScreenAgentOperable['value']
}

/**
 * The check runs on the number after parsing. Without it every finite number is taken, negative
 * ones and fractions too, so a field with a narrower range must bring its own.
 */
interface NumberOptions extends OperableOptions {
  readonly accept?: ((value: number) => boolean) | undefined
}

/**
 * A setter decides whether the cell has that input: a value without its setter registers nothing,
 * and a setter without a value gives an input that shows null.
 */
export interface MatrixCellControls {
  readonly quantity?: number | null | undefined
  readonly costPrice?: number | null | undefined
  readonly retailPrice?: number | null | undefined
  readonly onSetQuantity?: SetNumber | undefined
  readonly onSetCostPrice?: SetNumber | undefined
  readonly onSetRetailPrice?: SetNumber | undefined
}

interface MatrixCellOptions {
  readonly lineRef?: string | undefined
  readonly quantityLabel?: string | undefined
  readonly quantityAliases?: readonly string[] | undefined
  readonly costLabel?: string | undefined
  readonly retailLabel?: string | undefined
  readonly retailAliases?: readonly string[] | undefined
}

type SetNumber = (value: number) => HandlerAnswer
type FieldValue = string | number | boolean | null | undefined

/**
 * Handlers answer this instead of calling the setter, so a value that can't be used changes
 * nothing.
 */
const INVALID_VALUE = { ok: false, error: 'invalid_value' } as const

/**
 * Each control has two halves that meet in targetRef: the operable, which describes it, and the
 * handler, which is looked up by the same key. A ref must therefore be unique among the buttons of
 * a bundle, since a second registration would replace the first handler while both operables stay
 * in the list.
 */
export function registerTapButton(
  bundle: SnapshotBundle,
  targetRef: string,
  label: string,
  onTap: (execution?: ToolExecution) => HandlerAnswer,
  { aliases, enabled, value, lineRef }: ButtonOptions = {},
): void {
  // Options left undefined add no key at all, but a null value is kept: a button can thus say that
  // nothing is chosen.
  bundle.operables.push({
    targetRef,
    type: 'button',
    label,
    ...(aliases && { aliases: [...aliases] }),
    ...(enabled !== undefined && { enabled }),
    ...(value !== undefined && { value }),
    ...lineRefField(targetRef, lineRef),
  })
  bundle.handlers.tap[targetRef] = onTap
}

export function registerInputField(
  bundle: SnapshotBundle,
  targetRef: string,
  label: string,
  value: FieldValue,
  onSetValue: (value: StepValue) => HandlerAnswer,
  { aliases, lineRef }: OperableOptions = {},
): void {
  // Unlike a button, an input carries a value every time: undefined becomes null, while 0 and
  // false stay as they are.
  bundle.operables.push({
    targetRef,
    type: 'input',
    label,
    value: value ?? null,
    ...(aliases && { aliases: [...aliases] }),
    ...lineRefField(targetRef, lineRef),
  })
  bundle.handlers.setValue[targetRef] = onSetValue
}

export function registerStringInputField(
  bundle: SnapshotBundle,
  targetRef: string,
  label: string,
  value: FieldValue,
  onSetText: (text: string) => HandlerAnswer,
  options?: OperableOptions,
): void {
  // A number may arrive where text is wanted: 5 reaches the setter as "5".
  const onSetValue = (spoken: StepValue) => onSetText(String(spoken))
  registerInputField(bundle, targetRef, label, value, onSetValue, options)
}

export function registerNumericInputField(
  bundle: SnapshotBundle,
  targetRef: string,
  label: string,
  value: FieldValue,
  onSetNumber: SetNumber,
  { accept = () => true, ...options }: NumberOptions = {},
): void {
  const onSetValue = (spoken: StepValue) => {
    // Parsing comes first, so the check sees finite numbers only. With isValidSpecQuantity, " 12 "
    // is checked as 12, while "12件" parses to null and is refused before any check.
    const number = parseNumericInput(spoken)
    return number === null || !accept(number) ? INVALID_VALUE : onSetNumber(number)
  }
  registerInputField(bundle, targetRef, label, value, onSetValue, options)
}

/** A blank text leaves the price as it is, as an empty field does that the user leaves. */
export function registerPriceInputField(
  bundle: SnapshotBundle,
  targetRef: string,
  label: string,
  value: FieldValue,
  onSetPrice: SetNumber,
  options?: OperableOptions,
): void {
  const onSetValue = (spoken: StepValue) => {
    // This has to stand before the parsing, which gives null for blank text too and would turn
    // "leave it" into an invalid value.
    if (typeof spoken === 'string' && spoken.trim() === '') return undefined
    const price = parseNumericInput(spoken)
    // The check also takes the null of a failed parse, and narrows the price to a number for the
    // setter.
    return isWritableUnitPrice(price) ? onSetPrice(price) : INVALID_VALUE
  }
  registerInputField(bundle, targetRef, label, value, onSetValue, options)
}

/**
 * Registers up to three inputs under one base path: "/qty", "/cost" and "/retail". The labels in
 * the options replace the defaults made of cellLabel, so a cell "红 M" without options is called "红
 * M 数量", "红 M 进价" and "红 M 售价".
 */
export function registerMatrixCellInputs(
  bundle: SnapshotBundle,
  baseRef: string,
  cellLabel: string,
  cell: MatrixCellControls,
  options: MatrixCellOptions = {},
): void {
  const { lineRef } = options
  const { onSetQuantity, onSetCostPrice, onSetRetailPrice } = cell
  if (onSetQuantity) {
    const { quantityLabel: label = `${cellLabel} 数量` } = options
    const { quantityAliases: aliases = [`${cellLabel} 件数`] } = options
    registerNumericInputField(bundle, `${baseRef}/qty`, label, cell.quantity, onSetQuantity, {
      aliases,
      lineRef,
      accept: isValidSpecQuantity,
    })
  }
  if (onSetCostPrice) {
    const { costLabel: label = `${cellLabel} 进价` } = options
    const price = cell.costPrice
    registerPriceInputField(bundle, `${baseRef}/cost`, label, price, onSetCostPrice, { lineRef })
  }
  if (onSetRetailPrice) {
    const { retailLabel: label = `${cellLabel} 售价` } = options
    const { retailAliases: aliases = [`${cellLabel} 零售价`] } = options
    const price = cell.retailPrice
    registerPriceInputField(bundle, `${baseRef}/retail`, label, price, onSetRetailPrice, {
      aliases,
      lineRef,
    })
  }
}

/** Null for anything that isn't a number as a whole. */
export function parseNumericInput(value: StepValue): number | null {
  // Number(true) would be 1, and a yes would be written as a quantity or a price.
  if (typeof value === 'boolean') return null
  const text = typeof value === 'string' ? value.trim() : value
  // Number() also reads "0x1F" and "0b1", which nobody types as a price.
  if (typeof text === 'string' && !/^[+-]?(?:\d+\.?\d*|\.\d+)(?:e[+-]?\d+)?$/i.test(text)) {
    return null
  }
  // The pattern lets exponents through: "1e3" gives 1000, but "1e999" overflows to Infinity and
  // ends as null. A NaN that came as a number skips the pattern and is stopped here as well.
  const number = Number(text)
  return Number.isFinite(number) ? number : null
}

/** A part of a target's path, made of a name that users see. */
export function slugifyOperableSegment(text: string): string {
  // Runs of white space become one underscore, so " 深  蓝 " gives "深_蓝". A blank name gives "_",
  // which keeps the part of the path from being empty.
  return text.trim().replace(/\s+/g, '_') || '_'
}

/**
 * The default applies only where the caller gave no lineRef, so a given one wins over what the
 * path says. Where neither names a line, the operable gets no lineRef key.
 */
function lineRefField(
  targetRef: string,
  lineRef = parseScreenAgentLineRef(targetRef),
): Pick<ScreenAgentOperable, 'lineRef'> {
  return lineRef === undefined ? {} : { lineRef }
}
