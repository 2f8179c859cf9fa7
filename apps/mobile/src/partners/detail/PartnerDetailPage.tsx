/*
 * Chooses what a partner's detail screen shows: the page itself, a loading state or a not-found
 * message. The header title is set in each of these cases.
 */
import type { ReactElement } from 'react'
import type { Observed } from '../../queries/useObservable'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { usePartnerDetailHeaderTitle } from './PartnerDetailHeaderTitle'
import { PartnerDetailLoadingState, PartnerDetailNotFoundState } from './partnerDetailStates'

interface PartnerDetailPageProps<Partner> {
  readonly subject: '客户' | '供应商'
  readonly record: Observed<Partner | undefined>
  readonly children: (partner: Partner) => ReactElement
}

/** Headed with the partner's name as soon as there is one. */
export function PartnerDetailPage<Partner extends { readonly name: string }>({
  subject,
  record: { value: partner, loading },
  children,
}: PartnerDetailPageProps<Partner>) {
  const navigation = useMainNavigation()
  usePartnerDetailHeaderTitle({
    navigation,
    partnerName: partner?.name,
    fallbackTitle: `${subject}详情`,
  })
  // A partner at hand wins over the loading flag, so a page already shown is not replaced by the
  // loading state during another read.
  if (partner) return children(partner)
  return loading ? (
    <PartnerDetailLoadingState />
  ) : (
    <PartnerDetailNotFoundState message={`找不到该${subject}，可能已被删除`} />
  )
}
