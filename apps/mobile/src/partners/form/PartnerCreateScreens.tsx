/** The screens in which customers and suppliers are entered and changed. */

import type { PartnerType } from '@corvane/shared/ledger'
import {
  activePartnerQuery,
  PARTNER_LINKS,
  PARTNER_ROLE_NAMES,
} from '../../bookkeeping/partnerGuards'
import { useDatabase } from '../../database/DatabaseProvider'
import type { Customer, Supplier } from '../../database/models'
import { useReactiveQuery } from '../../screenData/useReactiveQuery'
import { useAppSession } from '../../services/session/useAppSession'
import { EmptyState } from '../../ui/business/EmptyState'
import { LoadingView } from '../../ui/LoadingView'
import type { PlainRouteName } from '../../ui/navigation/routes'
import { useMainNavigation, useRouteParams } from '../../ui/navigation/useMainNavigation'
import { completeCustomerSelection, completeSupplierSelection } from '../pickers/handBack'
import type { WrittenPartner } from '../services/partnerWrites'
import { buildPartnerInitialValues, type PartnerStart } from './formState'
import { PartnerForm } from './PartnerForm'

export function CustomerCreateScreen() {
  const navigation = useMainNavigation()
  // Opened without parameters the screen gets an empty start, so there is no id and the form is
  // for a new customer.
  const start = useRouteParams('CustomerCreate') ?? {}
  return (
    <PartnerFormPage
      partnerType="customer"
      partnerId={start.customerId}
      start={start}
      handBack={(returnTo, customer) => completeCustomerSelection(navigation, returnTo, customer)}
      open={({ id }) => navigation.replace('CustomerDetail', { customerId: id })}
    />
  )
}

/**
 * Differs from the customer screen in its route names and in the hand-back, which passes on just
 * the id and name of the supplier.
 */
export function SupplierCreateScreen() {
  const navigation = useMainNavigation()
  const start = useRouteParams('SupplierCreate') ?? {}
  return (
    <PartnerFormPage
      partnerType="supplier"
      partnerId={start.supplierId}
      start={start}
      handBack={(returnTo, { id, name }) =>
        completeSupplierSelection(navigation, returnTo, { id, name })
      }
      open={({ id }) => navigation.replace('SupplierDetail', { supplierId: id })}
    />
  )
}

interface PartnerFormPageProps {
  readonly partnerType: PartnerType
  readonly partnerId: string | undefined
  /**
   * Both are needed to hand the partner back: a returnTo without selectOnCreate has no effect, nor
   * has selectOnCreate without a returnTo.
   */
  readonly start: PartnerStart & {
    readonly selectOnCreate?: boolean
    readonly returnTo?: PlainRouteName
  }
  /**
   * Gives the partner to the screen that asked for one; open instead shows the partner's own page,
   * replacing the form in the navigation stack.
   */
  readonly handBack: (returnTo: PlainRouteName, partner: WrittenPartner) => void
  readonly open: (partner: WrittenPartner) => void
}

/**
 * Waits for the stored partner before it mounts PartnerForm. The form takes its initial values
 * once, at its first render, so values that arrived later would not get into the fields.
 */
function PartnerFormPage({ partnerType, partnerId, start, handBack, open }: PartnerFormPageProps) {
  const navigation = useMainNavigation()
  const stored = useStoredPartner(partnerType, partnerId)
  if (stored === 'loading') return <LoadingView />
  if (stored === 'gone') {
    return <EmptyState icon="Profile" title={`${PARTNER_ROLE_NAMES[partnerType]}已删除或不存在`} />
  }
  const { selectOnCreate = false, returnTo } = start
  // Set only when another screen is waiting for a choice; it decides the hand-back as well as the
  // wording of the button for a partner that exists already.
  const opener = selectOnCreate ? returnTo : undefined
  // Both endings go through here. With an opener the partner is handed back; otherwise a save goes
  // back one screen, and choosing the existing partner opens its page.
  const leave = (partner: WrittenPartner, otherwise: () => void) =>
    opener ? handBack(opener, partner) : otherwise()
  return (
    <PartnerForm
      partnerType={partnerType}
      existing={stored}
      initialValues={buildPartnerInitialValues({ partnerType, existing: stored, start })}
      existingChoice={opener ? '使用已有的' : '查看已有的'}
      onSaved={(partner) => leave(partner, navigation.goBack)}
      onExistingChosen={(partner) => leave(partner, () => open(partner))}
    />
  )
}

/**
 * Tells four cases apart: undefined for a new partner, 'loading' before the first result, 'gone'
 * when the query finds nobody, or else the record. Without an id no query is built, so a new
 * partner does not pass through 'loading'.
 */
function useStoredPartner(partnerType: PartnerType, partnerId: string | undefined) {
  const database = useDatabase()
  const { tenantId } = useAppSession()
  return useReactiveQuery(
    () =>
      partnerId === undefined
        ? undefined
        : activePartnerQuery(database, tenantId, PARTNER_LINKS[partnerType], partnerId),
    ([partner]): StoredPartner => partner ?? 'gone',
    partnerId === undefined ? undefined : 'loading',
    [database, tenantId, partnerType, partnerId],
  )
}

type StoredPartner = Customer | Supplier | 'gone' | 'loading' | undefined
