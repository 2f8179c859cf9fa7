/** What the agent may do on a screen with lists of goods: the same as the user's hands, on the same carts. */

import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import type { Database } from '@nozbe/watermelondb'
import type { ListScreenPorts } from '../../../agent/snapshot/lists'
import { spokenProductsOf } from '../../../agent/tools/productSearch'
import { loadCartLinePartnerQuotes } from '../../data/quotes/lineQuotes'

/** Where the agent works, and what the user may do there now. */
export interface ListAgentScreen
  extends Pick<ListScreenPorts, 'canEdit' | 'scrollToNewItem' | 'onOpenSelection'> {
  readonly database: Database
  readonly tenantId: string
  readonly shopId: string
  readonly checkPermission: (key: string) => boolean
  readonly onCreateAttributes: ListScreenPorts['configureLine']['onCreateAttributes']
}

interface NoteForm {
  readonly read: () => { readonly remark: string; readonly day: number | null }
  readonly change: (patch: { readonly remark?: string; readonly day?: number }) => void
}

export function listPortsOf(
  screen: ListAgentScreen,
  form: NoteForm,
  readPartnerId: () => string | null = () => null,
): ListScreenPorts {
  const { database, tenantId, shopId, checkPermission, onCreateAttributes } = screen
  return {
    ...screen,
    ...spokenProductsOf(database, screen),
    configureLine: {
      onCreateAttributes,
      loadLinePartnerQuotes: (item) =>
        loadCartLinePartnerQuotes({
          tenantId,
          shopId,
          scene: item.scene,
          partnerId: readPartnerId(),
          item,
        }),
    },
    canViewPrice: checkPermission('sensitive.price.purchase'),
    canViewInventory: checkPermission(SENSITIVE_INVENTORY_VIEW_PERMISSION),
    remark: form.read().remark,
    day: form.read().day,
    setRemark: (remark) => form.change({ remark }),
    setDay: (day) => form.change({ day }),
  }
}
