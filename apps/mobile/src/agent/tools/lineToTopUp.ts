/*
 * Decides whether goods that were named belong on a line already in the cart. A line chosen by the
 * user comes first, then a spoken reference, then the product code or else the name. A reference
 * that finds nothing is refused as stale, an unknown name gives undefined, and several matches go
 * back as candidates to choose from.
 */
import type { AddProductParams } from '@corvane/shared/ai'
import type { CartItem } from '../../cart/line'
import type { CartScene } from '../../cart/scenes'
import { resolveCartLineByRef, resolveCartLinesByIdentity } from './cartLines'
import type { ToolCommandOutcome } from './outcomes'
import type { ProductSelection } from './results'

type NamedGoods = Pick<AddProductParams, 'productCode' | 'productName' | 'attach' | 'lineRef'>

/** "Two more of the first": nothing when no line is meant, or none that could be found by what was said. */
export function findLineToTopUp(
  lines: readonly CartItem[],
  scene: CartScene,
  { productCode, productName, attach, lineRef: spokenRef }: NamedGoods,
  selection: ProductSelection | undefined,
): { readonly line: CartItem } | ToolCommandOutcome | undefined {
  const chosen = selection?.line
  // Without a chosen line the words must ask for one, and an existing product picked earlier rules
  // that out.
  if (!chosen && (attach !== 'line' || selection?.product?.kind === 'existing')) return undefined
  const lineRef = chosen?.id ?? spokenRef
  if (lineRef !== undefined) {
    const line = resolveCartLineByRef(lines, lineRef)
    return line ? { line } : { ok: false, error: 'stale_lineRef' }
  }
  const identity = productCode ?? productName ?? ''
  const resolution = resolveCartLinesByIdentity(lines, identity, scene, 'add')
  if (resolution.kind === 'one') return { line: resolution.line }
  if (resolution.kind === 'none') return undefined
  return { ok: false, decision: { kind: 'line', candidates: resolution.candidates } }
}
