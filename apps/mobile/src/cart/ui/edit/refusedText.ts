import { isScannedCode } from '@corvane/shared/money'
import { showToast } from '../../../services/toastStore'

/** The field shows its old figure again: nobody is to take that for what was typed. */
export function tellRefusedText(text: string): void {
  const typed = text.trim()
  if (isScannedCode(typed)) tellUnreadCode(typed)
  else showToast(`“${typed}”不能填在这里，已恢复原来的数`)
}

/** Of a scanner that typed into the wrong field, or into none. */
export function tellUnreadCode(code: string): void {
  showToast(`条码 ${code} 没有读入，加商品请先点搜索框再扫`)
}
