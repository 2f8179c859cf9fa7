/** Finds the line of a cart that somebody speaks of. */

import { decideVoiceProductMatch } from '@corvane/shared/recognition'
import type { CartItem } from '../../cart/line'
import type { CartScene } from '../../cart/scenes'
import type { LineCandidate } from './outcomes'

export type LineMatch =
  | { readonly kind: 'none' }
  | { readonly kind: 'one'; readonly line: CartItem }
  | { readonly kind: 'choose'; readonly candidates: readonly LineCandidate[] }

/** Whoever adds must be understood exactly: a line that only resembles what was said takes no goods. */
export type LinePurpose = 'edit' | 'add'

/**
 * Any other scene is matched by the rules for purchases.
 */
const SALES_SCENES: readonly CartScene[] = ['sales', 'salesExchangeReturn', 'salesExchangeOut']

/**
 * For a reference taken from a snapshot: compared exactly, with drafts of new products included.
 */
export function resolveCartLineByRef(
  lines: readonly CartItem[],
  lineRef: string,
): CartItem | undefined {
  return lines.find(({ id }) => id === lineRef)
}

/** New products are never found by name: their codes may still change. */
export function resolveCartLinesByIdentity(
  lines: readonly CartItem[],
  identity: string,
  scene: CartScene,
  purpose: LinePurpose = 'edit',
): LineMatch {
  const stored = lines.filter(({ isNewProductDraft }) => isNewProductDraft !== true)
  const name = identity.trim()
  // Ends before the matching when nothing was said but blanks, or when the cart holds only drafts.
  if (!name || stored.length === 0) return { kind: 'none' }
  const side = SALES_SCENES.includes(scene) ? 'sales' : 'purchase'
  const match = decideVoiceProductMatch(side, name, stored)
  if (match.kind === 'existing') return { kind: 'one', line: match.product }
  if (match.kind !== 'choose') return { kind: 'none' }
  const { candidates, requiresIdentityConfirmation } = match
  // For adding, a mere resemblance counts as no line at all, even where there are several.
  if (requiresIdentityConfirmation && purpose === 'add') return { kind: 'none' }
  const [line, another] = candidates
  // For editing, a single line that resembles what was said is taken without asking; two or more
  // are offered for a choice.
  if (requiresIdentityConfirmation && line && !another) return { kind: 'one', line }
  // Positions are looked up in `lines`, not in `stored`: behind one draft, the first stored line
  // is number 2, as in the cart.
  return {
    kind: 'choose',
    candidates: candidates.map((candidate) => toLineCandidate(candidate, lines.indexOf(candidate))),
  }
}

/**
 * `index` counts from 0, `lineIndex` from 1.
 */
export function toLineCandidate(line: CartItem, index: number): LineCandidate {
  const { id: lineRef, productBusinessId, productCode, imageUrl } = line
  return { lineRef, productBusinessId, productCode, imageUrl, lineIndex: index + 1 }
}
