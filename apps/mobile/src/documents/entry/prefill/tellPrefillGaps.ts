import { showAlert } from '../../../platform/alert'
import { describePrefillGaps, type FilledScenes, PREFILL_GAPS_TITLE } from './fillScenes'

/** Says nothing when all goods have come along. */
export function tellPrefillGaps(result: FilledScenes): void {
  const gaps = describePrefillGaps(result)
  if (gaps.length > 0) void showAlert({ title: PREFILL_GAPS_TITLE, message: gaps.join('\n\n') })
}
