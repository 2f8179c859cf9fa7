/** The rows of a photographed slip: what they really are, how many, and at what price. */

import { countGoods } from '../cells'
import type { Page } from '../page'
import type { GoodsPart } from '../parts/parts'
import { type Answer, ask, given, invoke } from './answer'
import { findLineControl, nameOf, type ProductLine } from './lines'

/** "第一行是2001", "T88单价六十" */
export function changeRow(
  part: GoodsPart,
  { lineRef }: ProductLine,
  page: Page,
): readonly Answer[] {
  // A text from countGoods is a question and goes straight back. Colors and sizes are turned away
  // next, before any price is looked at.
  const goods = countGoods(part)
  if (typeof goods === 'string') return [ask(goods)]
  if (goods.cells.length > 0) return [ask('颜色尺码请在这一行里改')]
  const { cost, price } = goods.prices
  // The cost goes first where both were said. Only a plain 'set' gives a unit price; any other
  // kind of change is asked about rather than worked out.
  const change = cost ?? price
  const unitPrice = change?.kind === 'set' ? change.value : undefined
  if (change && unitPrice === undefined) return [ask('请直接说单价是多少')]
  const { quantity } = goods
  // With a product named, one call carries the row, the new code and the figures. This returns
  // before the question about an unclear figure, which is only put when no product was named.
  if (part.match) {
    const productCode = nameOf(part.match)
    const figures = { ...given('quantity', quantity), ...given('unitPrice', unitPrice) }
    return [invoke('rematchOcrProduct', { lineRef, productCode, ...figures })]
  }
  const figure = part.groups.find((group) => group.figure !== undefined)?.figure
  if (figure !== undefined) return [ask(`${figure}件，还是${figure}元？`)]
  // Quantity and price are separate fields here, so this gives two steps, one or none.
  return [
    ...setControl(lineRef, '/qty', quantity, page),
    ...setControl(lineRef, '/price', unitPrice, page),
  ]
}

function setControl(
  lineRef: string,
  name: string,
  value: number | undefined,
  page: Page,
): readonly Answer[] {
  // An undefined value leaves the field alone, and so does a missing control. Zero is still
  // written, as the test is against undefined.
  const control = value === undefined ? undefined : findLineControl(lineRef, name, page)
  return control && value !== undefined
    ? [{ step: { op: 'setValue', targetRef: control.targetRef, value } }]
    : []
}
