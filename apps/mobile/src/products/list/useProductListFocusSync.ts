import { useRefreshOnFocus } from '../../ui/services/useRefreshOnFocus'
import {
  applyLeaveIntent,
  consumeProductListLeaveIntent,
  type ProductListRefreshes,
} from './leaveIntent'

/** Reads as much of the list anew as what was done on the screens that it opened asks for. */
export function useProductListFocusSync(refreshes: ProductListRefreshes): void {
  useRefreshOnFocus(() => {
    const intent = consumeProductListLeaveIntent()
    if (intent) applyLeaveIntent(intent, refreshes)
  })
}
