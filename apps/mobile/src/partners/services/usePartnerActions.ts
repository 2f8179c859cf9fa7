/*
 * Binds the partner writes to the signed-in user and one partner type, so that a screen passes
 * only ids and fields. Each action runs inside writeReported, under a key such as customer.create.
 * Creating, changing and deleting go on to partnerWrites, while a new opening balance goes to the
 * money flow service from the container.
 */
import type { PartnerType } from '@corvane/shared/ledger'
import { useMemo } from 'react'
import { useDatabase } from '../../database/DatabaseProvider'
import { writeReported } from '../../screenData/actions/writeReported'
import { mobileContainer } from '../../services/container'
import { usePermissionCheck } from '../../services/rights/rights'
import { useAppSession } from '../../services/session/useAppSession'
import {
  createPartner,
  deletePartner,
  type NewPartner,
  type PartnerFields,
  updatePartner,
} from './partnerWrites'

/** All of them need the network: two devices that invent the same customer can't be brought together afterwards. */
export function usePartnerActions(partnerType: PartnerType) {
  const database = useDatabase()
  const { tenantId, shopId, userId } = useAppSession()
  const { permissions } = usePermissionCheck()
  // The actions keep their identity between renders until a dependency changes. Permissions are
  // among these, so a change of rights gives a new author.
  return useMemo(() => {
    const author = { tenantId, shopId, userId, permissions }
    return {
      // The type is spread in last, so the hook's own type holds whatever the fields contain.
      createPartner: (fields: Omit<NewPartner, 'partnerType'>) =>
        writeReported(`${partnerType}.create`, 'Create partner failed', () =>
          createPartner(database, author, { ...fields, partnerType }),
        ),
      updatePartner: (partnerId: string, changes: Partial<PartnerFields>) =>
        writeReported(`${partnerType}.update`, 'Update partner failed', () =>
          updatePartner(database, author, partnerType, partnerId, changes),
        ),
      deletePartner: (partnerId: string) =>
        writeReported(`${partnerType}.delete`, 'Delete partner failed', () =>
          deletePartner(database, author, partnerType, partnerId),
        ),
      // The service is resolved at the call, not while rendering. It gets the same session values
      // as the other actions, with the user as operatedBy.
      adjustOpeningBalance: (partnerId: string, openingBalance: number) =>
        writeReported(`${partnerType}.opening_balance`, 'Adjust opening balance failed', () =>
          mobileContainer.resolve('MONEY_FLOW_SERVICE').adjustOpeningBalance({
            tenantId,
            shopId,
            operatedBy: userId,
            permissions,
            partner: { type: partnerType, id: partnerId },
            openingBalance,
          }),
        ),
    }
  }, [database, partnerType, tenantId, shopId, userId, permissions])
}
