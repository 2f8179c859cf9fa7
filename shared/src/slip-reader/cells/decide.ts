/** The one place that decides of a text whether it is known, has to be compared with the paper, or is asked for. */

import { isOfNumbers } from '../../recognition/slips/slipFields'
import { UNREAD } from '../ink/ink'
import type { SlipCell } from '../table/slipGrid'

/** Right texts are read with more, and wrong ones with less. */
const SURE = 0.97

export function isSure(cell: SlipCell | undefined): boolean {
  return cell !== undefined && cell.confidence >= SURE
}

/** A wrong number costs money, and so none is shown that may be another. */
export function decide(cell: SlipCell | undefined, name: string): SlipCell | undefined {
  if (!cell || isSure(cell)) return cell
  return isOfNumbers(name) ? { ...cell, text: UNREAD } : { ...cell, isDoubtful: true }
}
