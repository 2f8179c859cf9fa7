import type { DecisionDisplayMeta, DecisionOption } from '@corvane/shared/ai'
import type { ReadPackDisplayContext } from '@corvane/shared/catalog'
import { isProductShopActivityHint } from '@corvane/shared/recognition'
import type { ReactNode } from 'react'
import { ScrollView, StyleSheet, View } from 'react-native'
import type { ReadPackDisplayMap } from '../../screenData/products/useReadPackDisplayMap'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { useChromeSize } from '../../ui/density/useDensityTokens'
import { AppIcon } from '../../ui/icons/AppIcon'
import { ProductThumbnail } from '../../ui/ProductThumbnail'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { buildOptionMetaLines, type MetaVisibility } from './optionMeta'
import {
  getOptionDisplay,
  isNewProductOption,
  isNoMatchOption,
  NEW_PRODUCT_OPTION_LABEL,
  presentSelectOption,
  resolveOptionProductBusinessId,
} from './replies'

/** What the lists of all decision cards share. */
export interface OptionListProps {
  readonly disabled: boolean
  readonly showNoMatchOption: boolean
  readonly metaVisibility: MetaVisibility
  readonly readPackByProductId: ReadPackDisplayMap
}

interface OptionRowProps extends Pick<OptionListProps, 'metaVisibility' | 'readPackByProductId'> {
  readonly option: DecisionOption
  /** Candidates for a spoken line are products, also when nothing says so. */
  readonly isCandidate?: boolean | undefined
  readonly disabled: boolean
  readonly isChosen?: boolean | undefined
  readonly onPress: () => void
}

/** One choice, drawn as what it is: a product, a new one, "none of these", or simply its name. */
export function OptionRow({ option, disabled, isChosen, onPress, ...shown }: OptionRowProps) {
  const isNoMatch = isNoMatchOption(option)
  return (
    <PlatformPressable
      accessibilityRole="button"
      accessibilityState={{ selected: isChosen, disabled }}
      disabled={disabled}
      onPress={onPress}
      style={[
        styles.item,
        { minHeight: useChromeSize(52) },
        isNoMatch && styles.noMatchItem,
        isChosen && styles.chosenItem,
      ]}
    >
      <OptionContent option={option} {...shown} />
    </PlatformPressable>
  )
}

function OptionContent({
  option,
  isCandidate = false,
  metaVisibility,
  readPackByProductId,
}: Omit<OptionRowProps, 'onPress' | 'disabled'>) {
  if (isNewProductOption(option)) {
    return <NewProductOptionContent subtitle={presentSelectOption(option).subtitle} />
  }
  if (isNoMatchOption(option)) {
    return (
      <AppText role="body" style={styles.noMatchItemLabel}>
        {option.label}
      </AppText>
    )
  }
  const { entityType, resolvedKey } = option
  const isLine = resolvedKey === 'lineRef'
  if (isCandidate || isLine || entityType === 'product' || resolvedKey === 'productBusinessId') {
    return (
      <OptionBodyWithThumbnail
        option={option}
        visibility={metaVisibility}
        readPackByProductId={readPackByProductId}
        thumbTestID={`decision-option-picture-${option.id}`}
      />
    )
  }
  return (
    <View style={styles.summary}>
      <AppText role="body" style={styles.optionTitle}>
        {option.label}
      </AppText>
      {option.subtitle && <MetaLine>{option.subtitle}</MetaLine>}
    </View>
  )
}

function OptionBodyWithThumbnail({
  option,
  visibility,
  readPackByProductId,
  thumbTestID,
}: {
  readonly option: DecisionOption
  readonly visibility: MetaVisibility
  readonly readPackByProductId: ReadPackDisplayMap
  readonly thumbTestID: string
}) {
  const { imageUrl, imageMediaRef, displayMeta, label, subtitle, resolvedKey } = option
  return (
    <>
      <ProductThumbnail
        imageUrl={imageUrl}
        imageMediaRef={imageMediaRef}
        size={useChromeSize(48)}
        testID={thumbTestID}
      />
      <OptionSummaryBlock
        display={getOptionDisplay(option)}
        displayMeta={displayMeta}
        visibility={visibility}
        fallbackTitle={label}
        // Of a line it tells which one; of a product it may only repeat the item number.
        rowSubtitle={
          resolvedKey === 'lineRef' || isProductShopActivityHint(subtitle) ? subtitle : undefined
        }
        readPack={readPackByProductId.get(resolveOptionProductBusinessId(option) ?? '')}
      />
    </>
  )
}

function OptionSummaryBlock({
  display: { productCode, categoryLabel },
  displayMeta,
  visibility,
  fallbackTitle,
  rowSubtitle,
  readPack,
}: {
  readonly display: ReturnType<typeof getOptionDisplay>
  readonly displayMeta: DecisionDisplayMeta | undefined
  readonly visibility: MetaVisibility
  readonly fallbackTitle: string
  readonly rowSubtitle: string | undefined
  readonly readPack: ReadPackDisplayContext | undefined
}) {
  const { priceLine, inventoryLine } = buildOptionMetaLines(displayMeta, visibility, readPack)
  return (
    <View style={styles.summary}>
      <View style={styles.titleRow}>
        <AppText role="body" style={styles.optionTitle}>
          {productCode || fallbackTitle || '未匹配款号'}
        </AppText>
        {categoryLabel && (
          <AppText role="meta" style={styles.categoryBadge}>
            {categoryLabel}
          </AppText>
        )}
      </View>
      {rowSubtitle && <MetaLine>{rowSubtitle}</MetaLine>}
      {priceLine && <MetaLine>{priceLine}</MetaLine>}
      {inventoryLine && <MetaLine>{inventoryLine}</MetaLine>}
    </View>
  )
}

function MetaLine({ children }: { readonly children: string }) {
  return (
    <AppText role="label" numberOfLines={1} style={styles.optionMetaLine}>
      {children}
    </AppText>
  )
}

function NewProductOptionContent({ subtitle }: { readonly subtitle: string | undefined }) {
  const size = useChromeSize(36)
  return (
    <>
      <View style={[styles.newProductDisc, { width: size, height: size }]}>
        <AppIcon name="Add" size={useChromeSize(20)} color={Colors.text.onPrimary} />
      </View>
      <View style={styles.summary}>
        <AppText role="body" style={styles.newProductLabel}>
          {NEW_PRODUCT_OPTION_LABEL}
        </AppText>
        {subtitle && <MetaLine>{subtitle}</MetaLine>}
      </View>
      <AppIcon name="ChevronRight" size={useChromeSize(20)} color={Colors.primary.main} />
    </>
  )
}

export function DecisionListScroll({
  testID,
  children,
}: {
  readonly testID: string
  readonly children: ReactNode
}) {
  return (
    <ScrollView
      style={styles.listScroll}
      contentContainerStyle={styles.list}
      keyboardShouldPersistTaps="handled"
      showsVerticalScrollIndicator={false}
      bounces={false}
      overScrollMode="never"
      testID={testID}
    >
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  listScroll: { flexGrow: 0, maxHeight: 600 },
  list: { gap: Spacing.sm, paddingTop: Spacing.sm },
  item: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    padding: Spacing.md,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.input,
    backgroundColor: Colors.background.primary,
  },
  chosenItem: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.light },
  newProductDisc: {
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: Radius.round,
    backgroundColor: Colors.primary.main,
  },
  newProductLabel: { color: Colors.primary.dark, fontWeight: '600' },
  noMatchItem: { borderColor: '#FECACA', backgroundColor: '#FFF7F7' },
  noMatchItemLabel: { color: '#B91C1C' },
  summary: { flex: 1, gap: Spacing.xxs },
  titleRow: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: Spacing.sm },
  optionTitle: { fontWeight: '700' },
  optionMetaLine: { color: '#667085' },
  categoryBadge: {
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xxs,
    borderRadius: Radius.round,
    overflow: 'hidden',
    color: '#4F46E5',
    fontWeight: '700',
    backgroundColor: '#EEF2FF',
  },
})
