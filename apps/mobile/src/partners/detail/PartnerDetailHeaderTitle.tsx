/*
 * Puts the partner's name into the navigation header, on up to two lines that may shrink to three
 * quarters of their size. A name that is missing or blank gives way to the fallback title.
 */
import { useLayoutEffect } from 'react'
import { AppText } from '../../ui/AppText'
import { heading } from '../../ui/heading'
import type { MainNavigation } from '../../ui/navigation/useMainNavigation'

export interface PartnerDetailHeaderTitleProps {
  readonly name: string | null | undefined
  readonly fallback: string
}

/** A name may be long; what tells two partners apart may stand at its end. */
export function PartnerDetailHeaderTitle({ name, fallback }: PartnerDetailHeaderTitleProps) {
  return (
    <AppText
      role="title"
      {...heading(1)}
      numberOfLines={2}
      adjustsFontSizeToFit
      minimumFontScale={0.75}
      style={{ fontWeight: '600' }}
    >
      {name?.trim() || fallback}
    </AppText>
  )
}

/** Heads the screen with the partner's name. */
export function usePartnerDetailHeaderTitle({
  navigation,
  partnerName,
  fallbackTitle,
}: {
  readonly navigation: Pick<MainNavigation, 'setOptions'>
  readonly partnerName: string | null | undefined
  readonly fallbackTitle: string
}): void {
  // A layout effect runs before the screen is painted, so the title does not visibly change after
  // the first frame. It runs again when the name arrives or changes.
  useLayoutEffect(() => {
    navigation.setOptions({
      title: fallbackTitle,
      headerTitle: () => <PartnerDetailHeaderTitle name={partnerName} fallback={fallbackTitle} />,
      headerTitleAlign: 'left',
    })
  }, [navigation, partnerName, fallbackTitle])
}
