import { displayUnitPrice, readPackDisplayRatio } from '@corvane/shared/catalog'
import { formatCurrencyCompact } from '@corvane/shared/money'
import {
  formatIdentifierCodeForDisplay,
  formatOcrMultiSkuUnitPriceSummary,
  getOcrBlockingIssueMessage,
  getPurchaseOcrProposedDisplayCode,
  isMixedPriceOcrRow,
  isOcrAmountMismatch,
  resolveOcrRowDisplayAmount,
} from '@corvane/shared/recognition'
import { type Dispatch, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { DetailCard } from '../../ui/detail/DetailCard'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import type { OcrMatchReason } from './matching'
import { OcrRowFields } from './OcrRowFields'
import {
  getSuspectedReturnMessage,
  type OcrConfirmAction,
  type OcrConfirmRow,
  type OcrRowCategory,
  resolveOcrRowCategory,
} from './session'

export interface OcrRowCardProps {
  readonly row: OcrConfirmRow
  readonly dispatch: Dispatch<OcrConfirmAction>
  readonly onPickProduct: () => void
  readonly onMarkAsNew: () => void
}

const BADGES: Readonly<Record<OcrRowCategory, { readonly label: string; readonly color: string }>> =
  {
    attention: { label: '待确认', color: Colors.warning.main },
    skipped: { label: '不加入', color: Colors.text.tertiary },
    new_product: { label: '新品', color: Colors.success.main },
    matched: { label: '匹配', color: Colors.primary.main },
    loading: { label: '识别中', color: Colors.text.tertiary },
  }

const QUESTIONS: Readonly<Partial<Record<OcrMatchReason, string>>> = {
  hnp_match_not_unique:
    '多条库存商品货号、名称与上次进价均与本单一致，请确认绑定其一；或换绑其它商品。',
  price_diff: '价格不同：本单识别价与库存参考价不一致；确认补单后将按本单单价更新库存进货参考。',
  no_last_purchase_price:
    '价格不同：本单识别价与库存参考价不一致；确认补单后将按本单单价更新库存进货参考。',
  name_diff: '相似商品：若并非同款，请换绑其它商品或标为新品。',
}

/** One product of the slip: in a line when it is clear, with all its fields when it isn't. */
export function OcrRowCard(card: OcrRowCardProps) {
  const { row } = card
  const category = resolveOcrRowCategory(row)
  const [isOpen, setOpen] = useState<boolean>()
  const isExpanded = isOpen ?? category === 'attention'
  return (
    <DetailCard>
      <RowHead
        row={row}
        category={category}
        isExpanded={isExpanded}
        onPress={() => setOpen(!isExpanded)}
      />
      {isExpanded && <RowBody {...card} category={category} />}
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
  const product = productOf(row)
  const maySeePrices = usePermission('sensitive.price.purchase')
  const known = maySeePrices ? product?.comparisonPrice : undefined
  const lastPrice =
    known === undefined || !product
      ? ''
      : ` 上次 ${formatCurrencyCompact(displayUnitPrice(known, readPackDisplayRatio(product.pack)))}`
  const code = formatIdentifierCodeForDisplay(getPurchaseOcrProposedDisplayCode(row)) || '—'
  const unit = product?.pack.isPackPrice ? (product.pack.packUnitName ?? '包') : '件'
  const price = isMixedPriceOcrRow(row)
    ? formatOcrMultiSkuUnitPriceSummary(row)
    : row.unitPrice === undefined
      ? '¥--'
      : formatCurrencyCompact(row.unitPrice)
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
        {product && (
          <AppText role="meta" numberOfLines={1} style={styles.quiet}>
            {`→ ${formatIdentifierCodeForDisplay(product.productCode)}${lastPrice}`}
          </AppText>
        )}
      </View>
      <View style={styles.figures}>
        <AppText role="body">{formatCurrencyCompact(resolveOcrRowDisplayAmount(row))}</AppText>
        <AppText role="meta" style={styles.quiet}>{`${price} × ${row.quantity}${unit}`}</AppText>
      </View>
      <AppIcon name={isExpanded ? 'ChevronUp' : 'ChevronDown'} size={16} />
    </PlatformPressable>
  )
}

function RowBody({
  row,
  dispatch,
  onPickProduct,
  onMarkAsNew,
  category,
}: OcrRowCardProps & { readonly category: OcrRowCategory }) {
  const { id: rowId, suggestion, selection } = row
  const suspectedReturn = getSuspectedReturnMessage(row)
  const suggested = selection.type === 'pending' ? suggestion?.matchedProduct : undefined
  const question = suggested && suggestion?.reason && QUESTIONS[suggestion.reason]
  const needsSharing = productOf(row)?.specMode === 'multi' && row.skuBreakdown.length === 0
  const messages = [
    getOcrBlockingIssueMessage(row),
    suspectedReturn,
    question,
    ...row.issues
      .filter(({ code }) => code === 'SAME_SKU_MIXED_PRICE')
      .map(({ message }) => message),
    isOcrAmountMismatch(row)
      ? `票据金额 ${formatCurrencyCompact(row.ticketAmount)}，与数量×单价不符`
      : undefined,
    needsSharing
      ? '该商品为多规格，识别数量仅供参考，加入后请分配色码数量（入车后为 0）。'
      : undefined,
  ].filter((message) => message !== undefined && message !== '')
  return (
    <View style={styles.body}>
      <OcrRowFields row={row} dispatch={dispatch} />
      {messages.map((message) => (
        <AppText key={message} role="meta" style={styles.warning}>
          {message}
        </AppText>
      ))}
      {suspectedReturn !== undefined && category !== 'skipped' ? (
        <View style={styles.buttons}>
          <RowButton
            label="确认为正常进货"
            onPress={() => dispatch({ type: 'SUSPECTED_RETURN_ACKNOWLEDGED', rowId })}
          />
          <RowButton
            label="标记为退货（跳过）"
            onPress={() => dispatch({ type: 'SKIPPED', rowId })}
          />
        </View>
      ) : (
        <View style={styles.buttons}>
          {suggested && (
            <RowButton
              label="确认补单"
              onPress={() => dispatch({ type: 'MATCH_CONFIRMED', rowId, product: suggested })}
            />
          )}
          <RowButton
            label={selection.type === 'existing' || suggested ? '换一款' : '从库存选同款'}
            onPress={onPickProduct}
          />
          {selection.type !== 'new' && <RowButton label="标为新品" onPress={onMarkAsNew} />}
          <RowButton
            label="删除此条"
            onPress={() => dispatch({ type: 'ROWS_REMOVED', rowIds: [rowId] })}
          />
        </View>
      )}
    </View>
  )
}

function RowButton(button: { readonly label: string; readonly onPress: () => void }) {
  return (
    <ActionButton variant="outline" size="small" onPress={button.onPress}>
      {button.label}
    </ActionButton>
  )
}

/** What the row is bound to, or may be. */
function productOf({ selection, suggestion }: OcrConfirmRow) {
  if (selection.type === 'existing') return selection.selectedProduct
  return selection.type === 'pending' ? suggestion?.matchedProduct : undefined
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
  body: { gap: Spacing.md, marginTop: Spacing.md },
  warning: { color: Colors.warning.main },
  buttons: { flexDirection: 'row', flexWrap: 'wrap', gap: Spacing.sm },
})
