import { isScannedCode } from '@corvane/shared/money'
import { handOnStrayCode } from '../../../services/scannerMailbox'
import { showToast } from '../../../services/toastStore'

/** The field shows its old figure again: nobody is to take that for what was typed. */
export function tellRefusedText(text: string): void {
  const typed = text.trim()
  if (isScannedCode(typed)) handOnStrayCode(typed)
  else showToast(`“${typed}”不能填在这里，已恢复原来的数`)
}
