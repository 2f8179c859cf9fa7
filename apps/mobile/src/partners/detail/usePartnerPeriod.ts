import { useMemo } from 'react'
import { useAppSession } from '../../services/session/useAppSession'
import type { RouteParams } from '../../ui/navigation/routes'

/** Whose account and which time a page behind the partner's figures is about, from what it was opened with. */
export function usePartnerPeriod({
  partnerType,
  partnerId,
  startDate,
  endDate,
}: RouteParams['PartnerProductList']) {
  const { tenantId, shopId } = useAppSession()
  return useMemo(
    () => ({
      tenantId,
      shopId,
      partnerType,
      partnerId,
      range: { startDate: new Date(startDate), endDate: new Date(endDate) },
    }),
    [tenantId, shopId, partnerType, partnerId, startDate, endDate],
  )
}
