import { showAlert } from '../../../platform/alert'
import { describePrefillGaps, PREFILL_GAPS_TITLE } from './fillScenes'
import type { PrefillResult } from './load'

/** Says nothing when all goods have come along. */
export function tellPrefillGaps(result: PrefillResult): void {
  const gaps = describePrefillGaps(result)
  if (gaps.length > 0) void showAlert({ title: PREFILL_GAPS_TITLE, message: gaps.join('\n\n') })
}
