import { codeLabel } from '../../../cart/line'
import type { CartScene } from '../../../cart/scenes'
import { showAlert } from '../../../platform/alert'
import type { ZeroQuantityIssue } from './cartChecks'

/** An exchange has two lists, each with a first row. */
const PANES: Partial<Record<CartScene, string>> = {
  salesExchangeReturn: '退回 ',
  salesExchangeOut: '换出 ',
}

/** Whether there was something to tell. */
export function alertZeroQuantityCartIssues(issues: readonly ZeroQuantityIssue[]): boolean {
  if (issues.length === 0) return false
  const rows = issues.map(
    ({ scene, rowNumber, productCode }) =>
      `• ${PANES[scene] ?? ''}第 ${rowNumber} 行 ${codeLabel(productCode)}`,
  )
  void showAlert({
    title: '以下商品还没填写数量',
    message: `${rows.join('\n')}\n\n请填写数量，或移除本次不需要的商品`,
    buttons: [{ text: '返回修改' }],
  })
  return true
}
