/*
 * Makes the two handlers that lead from a partner's goods to the related documents: all of them,
 * or those of one product. Both pass on the partner and the period shown, so the opened page is
 * about the same time as the figure that was pressed.
 */
import { useMemo } from 'react'
import type { DateRange } from '../../ui/calendar/datePresets'
import type { RouteParams } from '../../ui/navigation/routes'
import type { MainNavigation } from '../../ui/navigation/useMainNavigation'
import { navigateToPartnerRelatedDocs } from './openDocument'

type RelatedDocs = RouteParams['PartnerRelatedDocs']

export function usePartnerRelatedDocsNavigation(
  navigation: Pick<MainNavigation, 'navigate'>,
  {
    partnerId,
    partnerType,
    partnerName,
    startDate,
    endDate,
  }: Pick<RelatedDocs, 'partnerId' | 'partnerType' | 'partnerName'> & DateRange,
) {
  // Strings compare by value. Two `Date` objects for the same moment would differ as dependencies
  // and renew the handlers for nothing.
  const [from, to] = [startDate.toISOString(), endDate.toISOString()]
  return useMemo(() => {
    const all = { partnerId, partnerType, partnerName, startDate: from, endDate: to }
    return {
      onViewAllDocs: () => navigateToPartnerRelatedDocs(navigation, all),
      onProductPress: ({
        productBusinessId,
        productCode,
      }: {
        readonly productBusinessId: string
        /**
         * May be empty; the opened page then gets '-' in its place.
         */
        readonly productCode: string
      }) =>
        navigateToPartnerRelatedDocs(navigation, {
          ...all,
          productBusinessId,
          productCode: productCode || '-',
        }),
    }
  }, [navigation, partnerId, partnerType, partnerName, from, to])
}
