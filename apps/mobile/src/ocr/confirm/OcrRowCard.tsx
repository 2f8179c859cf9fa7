/*
 * Shows a slip row as a card with a head that is always visible and a body that opens beneath it.
 * The category from the session sets the badge and, together with doubts about the figures,
 * whether the card starts open. As soon as the user toggles the card, that choice replaces the
 * computed one. The head sums up code, bound product, quantity, price and amount, and leaves out
 * some warnings while the body is there to show them.
 */
import { formatPackUnitSuffix } from '@corvane/shared/catalog'
import { formatCurrencyCompact } from '@corvane/shared/money'
import {
  formatIdentifierCodeForDisplay,
  formatOcrMultiSkuUnitPriceSummary,
  isMixedPriceOcrRow,
  isOcrAmountMismatch,
  resolveOcrRowDisplayAmount,
} from '@corvane/shared/recognition'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { DetailCard } from '../../ui/detail/DetailCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { readSlipPackRatio } from './matching'
import { OcrRowBody, type OcrRowBodyProps } from './OcrRowBody'
import {
  bindPreviewProduct,
  formatOcrPrice,
  getCollapsedOcrLeftStyleLabel,
  hasPriceDiff,
  needsPostCartSkuAllocation,
  resolveOcrReferenceScreenPrice,
} from './rowTexts'
import {
  getDoubtsMessage,
  getUnreadQuantityMessage,
  type OcrConfirmRow,
  type OcrRowCategory,
  resolveOcrRowCategory,
} from './session'

/**
 * A full Record over the categories, so a category added to the session doesn't compile until it
 * has a badge.
 */
const BADGES: Readonly<Record<OcrRowCategory, { readonly label: string; readonly color: string }>> =
  {
    attention: { label: '待确认', color: Colors.warning.main },
    skipped: { label: '跳过', color: Colors.text.tertiary },
    new_product: { label: '新品', color: Colors.success.main },
    matched: { label: '补单', color: Colors.primary.main },
    loading: { label: '识别中', color: Colors.text.tertiary },
  }

/** One product of the slip: in a line when it is clear, with all its fields when it isn't. */
export function OcrRowCard(card: Omit<OcrRowBodyProps, 'onCollapse'>) {
  const { row } = card
  const category = resolveOcrRowCategory(row)
  // Undefined means that the user hasn't toggled this card yet; true and false are both the user's
  // own choice.
  const [isOpen, setOpen] = useState<boolean>()
  // A skipped row is never doubtful here, because its figures don't need the user's attention any
  // more. For the others one of the three signs is enough: amounts that disagree, an unread
  // quantity, or a doubt message.
  const isDoubtful =
    category !== 'skipped' &&
    (isOcrAmountMismatch(row) ||
      getUnreadQuantityMessage(row) !== undefined ||
      getDoubtsMessage(row) !== undefined)
  // The user is at work in a card whose goods are looked up once more.
  const isEdited = category === 'loading' && row.suggestion !== undefined
  // The fallback must be ?? and not ||, since false is a valid choice. A card in attention opens
  // by itself; one tap stores false, and it stays closed although the category is unchanged. An
  // untouched card follows the row instead and closes once nothing calls for it to be open.
  const isExpanded =
    isOpen ??
    (category === 'attention' || isEdited || isDoubtful || row.codeConflictHint !== undefined)
  // The toggle negates isExpanded and not isOpen. On a card that opened by itself isOpen is still
  // undefined, so negating it would give true and the first tap would seem to do nothing.
  return (
    <DetailCard>
      <RowHead
        row={row}
        category={category}
        isExpanded={isExpanded}
        onPress={() => setOpen(!isExpanded)}
      />
      {isExpanded && <OcrRowBody {...card} onCollapse={() => setOpen(false)} />}
    </DetailCard>
  )
}

interface RowHeadProps {
  readonly row: OcrConfirmRow
  readonly category: OcrRowCategory
  readonly isExpanded: boolean
  readonly onPress: () => void
}

function RowHead({ row, category, isExpanded, onPress }: RowHeadProps) {
  const { label, color } = BADGES[category]
  const product = bindPreviewProduct(row)
  const code = getCollapsedOcrLeftStyleLabel(row)
  // The slip counts packs only if a product is bound or proposed and a pack ratio can be read for
  // it. Otherwise the quantity is labelled in pieces.
  const countsPacks = product && readSlipPackRatio(row, product) !== undefined
  const unit = countsPacks ? formatPackUnitSuffix(product.readPack.packUnitName) : '件'
  // The number of specs is added only above one: a quantity of 12 pieces over 3 lines ends in "×
  // 12件 · 3规格", over a single line in "× 12件".
  const specs = row.skuBreakdown.length
  // The code conflict and the differing ticket amount appear here only while the card is closed,
  // because the fields in the open body show both. The hint about allocating colours and sizes
  // stays in either state.
  return (
    <PlatformPressable
      accessibilityLabel={`${code}，${label}，${isExpanded ? '收起' : '展开'}`}
      onPress={onPress}
      style={styles.head}
    >
      <View style={[styles.badge, { borderColor: color }]}>
        <AppText role="meta" style={{ color }}>
          {label}
        </AppText>
      </View>
      <View style={styles.codes}>
        <AppText role="body" numberOfLines={1} style={styles.code}>
          {code}
        </AppText>
        {!isExpanded && row.codeConflictHint && (
          <AppText role="meta" style={styles.conflict}>
            {row.codeConflictHint}
          </AppText>
        )}
        {product && (
          <AppText role="meta" numberOfLines={1} style={styles.quiet}>
            {`→ ${formatIdentifierCodeForDisplay(product.productCode)}`}
          </AppText>
        )}
      </View>
      <View style={styles.figures}>
        <AppText role="body">{formatCurrencyCompact(resolveOcrRowDisplayAmount(row))}</AppText>
        <AppText role="meta" style={styles.quiet}>
          <Price row={row} />
          {` × ${row.quantity}${unit}${specs > 1 ? ` · ${specs}规格` : ''}`}
        </AppText>
        {!isExpanded && isOcrAmountMismatch(row) && (
          <AppText role="meta" style={styles.warning}>
            {`票据 ${formatCurrencyCompact(row.ticketAmount)}`}
          </AppText>
        )}
        {needsPostCartSkuAllocation(row) && (
          <AppText role="meta" style={styles.warning}>
            需分配色码
          </AppText>
        )}
      </View>
      <AppIcon name={isExpanded ? 'ChevronUp' : 'ChevronDown'} size={16} />
    </PlatformPressable>
  )
}

/** Beside what the product cost last, where that differs. */
function Price({ row }: { readonly row: OcrConfirmRow }) {
  // Read before the early return below, since hooks must run in the same order on every render,
  // and a row can turn from mixed to single price.
  const maySeePrices = usePermission('sensitive.price.purchase')
  // With several unit prices there is no single one to set against a reference, so the summary
  // stands alone.
  if (isMixedPriceOcrRow(row)) return formatOcrMultiSkuUnitPriceSummary(row)
  const reference = resolveOcrReferenceScreenPrice(row)
  const price = formatOcrPrice(row.unitPrice)
  if (!hasPriceDiff(row, reference)) return price
  // Only the reference is hidden without the permission; the price read from the slip stays
  // visible. With 12 on the slip and 10 as reference, the text is 12, the arrow, then 10 or the
  // hidden mark.
  const known = maySeePrices ? formatOcrPrice(reference) : HIDDEN_AMOUNT
  return (
    <AppText role="meta" style={styles.warning}>
      {`${price}→${known}`}
    </AppText>
  )
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  badge: {
    paddingHorizontal: Spacing.sm,
    paddingVertical: Spacing.xxs,
    borderWidth: 1,
    borderRadius: Radius.round,
  },
  codes: { flex: 1, minWidth: 0 },
  code: { fontWeight: '600' },
  figures: { alignItems: 'flex-end' },
  quiet: { color: Colors.text.secondary },
  warning: { color: Colors.warning.main, fontWeight: '600' },
  conflict: { color: Colors.danger },
})
