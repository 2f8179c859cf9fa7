/** What the agent may do on a screen with lists of goods: the same as the user's hands, on the same carts. */

import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { ListScreenPorts } from '../../../agent/snapshot/lists'
import { spokenProductsOf } from '../../../agent/tools/productSearch'

/** Where the agent works, and what the user may do there now. */
export interface ListAgentScreen
  extends Pick<ListScreenPorts, 'canEdit' | 'scrollToNewItem' | 'onOpenSelection'> {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly checkPermission: (key: string) => boolean
}

interface RemarkForm {
  readonly read: () => { readonly remark: string }
  readonly change: (patch: { readonly remark: string }) => void
}

export function listPortsOf(screen: ListAgentScreen, form: RemarkForm): ListScreenPorts {
  const { database, checkPermission } = screen
  return {
    ...screen,
    ...spokenProductsOf(database, screen),
    canViewPrice: checkPermission('sensitive.price.purchase'),
    canViewInventory: checkPermission(SENSITIVE_INVENTORY_VIEW_PERMISSION),
    remark: form.read().remark,
    setRemark: (remark) => form.change({ remark }),
  }
}
