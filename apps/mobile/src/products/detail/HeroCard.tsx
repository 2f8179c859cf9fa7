/*
 * Draws the head of the product details: picture, code, barcode, category and sale status. It
 * holds no product data of its own, as the snapshot and the permission-dependent handler come from
 * the parent. A chosen status goes up through onStatusChange and is shown only once the product
 * itself comes back changed. Uploading a missing picture is the one thing it handles through a
 * hook of its own.
 */
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import type { ReactNode } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { parseFirstImageFields } from '../../queries/products/images'
import type { ProductSnapshot } from '../../screenData/products/productSnapshot'
import { AppText } from '../../ui/AppText'
import { SegmentedTabBar } from '../../ui/choices/SegmentedTabBar'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { ProductThumbnail } from '../../ui/ProductThumbnail'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import type { ProductStatusChoice } from '../list/filters'
import { useMissingPictures } from '../useMissingPictures'

export interface HeroCardProps {
  readonly product: ProductSnapshot
  readonly code: string
  readonly category: string | undefined
  /**
   * Lays a spinner over the status tabs, and so shows only where the tabs do.
   */
  readonly isBusy: boolean
  /** Missing for those who may not put products on sale. */
  readonly onStatusChange: ((status: ProductStatusChoice) => void) | undefined
  /**
   * Built by the parent, which also decides whether it is there at all.
   */
  readonly removeButton: ReactNode
}

/** Which product it is, and whether it is on sale. */
export function HeroCard({
  product,
  code,
  category,
  isBusy,
  onStatusChange,
  removeButton,
}: HeroCardProps) {
  // The picture is offered for picking only where there is no imageMediaRef and the hook supplies
  // a pick function, so an existing picture isn't replaced from here.
  const picture = parseFirstImageFields(product.images)
  const { pick, uploadingId } = useMissingPictures()
  // Missing or empty parts are dropped before joining, so no stray dot is left. A barcode without
  // a category stands alone, and with neither the text is '' and its row is left out.
  const facts = [product.barcode, category].filter(Boolean).join(' · ')
  // Whatever isn't 'inactive' counts as on sale, so one of the two tabs is always marked. Choosing
  // the marked tab again calls nothing.
  const status = product.status === 'inactive' ? 'inactive' : 'active'
  return (
    <View style={styles.card}>
      <ProductThumbnail
        {...picture}
        size={useChromeSize(80)}
        onPick={pick && !picture.imageMediaRef ? () => pick(product.businessId) : undefined}
        isUploading={uploadingId !== undefined}
      />
      <View style={styles.facts}>
        <View style={styles.titleRow}>
          <AppText role="title" selectable style={styles.code}>
            {formatIdentifierCodeForDisplay(code)}
          </AppText>
          {removeButton}
        </View>
        {facts !== '' && (
          <AppText role="label" selectable style={styles.meta}>
            {facts}
          </AppText>
        )}
        {onStatusChange ? (
          <View style={styles.status}>
            <SegmentedTabBar
              items={STATUSES}
              activeKey={status}
              onChange={(next) => next !== status && onStatusChange(next)}
            />
            {isBusy && (
              <View style={styles.busy}>
                <ActivityIndicator size="small" color={Colors.primary.main} />
              </View>
            )}
          </View>
        ) : (
          <AppText role="label" style={styles.meta}>
            {STATUSES.find(({ key }) => key === status)?.label}
          </AppText>
        )}
      </View>
    </View>
  )
}

/**
 * Serves both the tabs and the plain label that stands in for them when the status can't be
 * changed. Each key must be a ProductStatusChoice, which the compiler checks.
 */
const STATUSES = [
  { key: 'active', label: '上架中' },
  { key: 'inactive', label: '已下架' },
] as const satisfies readonly { readonly key: ProductStatusChoice; readonly label: string }[]

/**
 * The busy layer fills the status box, so it covers the tabs without moving them.
 */
const styles = StyleSheet.create({
  card: {
    flexDirection: 'row',
    gap: Spacing.md,
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.md,
    padding: Spacing.lg,
    borderRadius: Radius.large,
    backgroundColor: Colors.background.primary,
    ...Shadows.subtle,
  },
  facts: { flex: 1, gap: Spacing.xs, minWidth: 0 },
  titleRow: { flexDirection: 'row', alignItems: 'flex-start', gap: Spacing.sm },
  code: { flex: 1, fontWeight: '700' },
  meta: { color: Colors.text.secondary },
  status: { alignSelf: 'flex-start', minWidth: 180, marginTop: Spacing.xs },
  busy: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.item,
    backgroundColor: Colors.overlay.panelLight,
  },
})
