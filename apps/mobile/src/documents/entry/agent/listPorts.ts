/** What the agent may do on a screen with lists of goods: the same as the user's hands, on the same carts. */

import { type Permission, SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import type { ListScreenPorts } from '../../../agent/snapshot/lists'
import { spokenProductsOf } from '../../../agent/tools/productSearch'
import { type AgentShop, configureLinePortsOf } from './agentShop'

/** Where the agent works, and what the user may do there now. */
export interface ListAgentScreen
  extends AgentShop,
    Pick<ListScreenPorts, 'canEdit' | 'onOpenSelection'> {
  readonly checkPermission: (key: Permission) => boolean
}

interface NoteForm {
  readonly read: () => { readonly remark: string; readonly day: number | null }
  readonly change: (patch: { readonly remark?: string; readonly day?: number }) => void
}

export function listPortsOf(
  screen: ListAgentScreen,
  form: NoteForm,
  readPartnerId: () => string | undefined = () => undefined,
): ListScreenPorts {
  const { database, checkPermission } = screen
  return {
    ...screen,
    ...spokenProductsOf(database, screen),
    configureLine: configureLinePortsOf(screen, readPartnerId),
    canViewPrice: checkPermission('sensitive.price.purchase'),
    canViewInventory: checkPermission(SENSITIVE_INVENTORY_VIEW_PERMISSION),
    remark: form.read().remark,
    day: form.read().day,
    setRemark: (remark) => form.change({ remark }),
    setDay: (day) => form.change({ day }),
  }
}
