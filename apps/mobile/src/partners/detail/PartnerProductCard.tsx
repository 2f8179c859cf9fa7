/*
 * Draws one product of a partner as a card that can be tapped. The card keeps no state: the item,
 * the keyword and the choice to hide the amount come from the caller, and a tap hands the same
 * item back. The product code is formatted for display first and searched for the keyword after
 * that, so the highlight follows the text that the user sees.
 */
import { formatCurrencyCompact } from '@corvane/shared/money'
import { formatIdentifierCodeForDisplay } from '@corvane/shared/recognition'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import { StyleSheet, View } from 'react-native'
import { AppText } from '../../ui/AppText'
import { ListItemCard } from '../../ui/detail/ListItemCard'
import { Colors, Spacing } from '../../ui/tokens'
import type { PartnerProduct } from '../data/goods'

export interface PartnerProductCardProps {
  readonly item: PartnerProduct
  /**
   * The raw text of the search box; it is trimmed before it is compared, so spaces around it do no
   * harm.
   */
  readonly searchKeyword: string
  /** (=3盒+2个) */
  readonly quantityGloss?: string | undefined
  /**
   * Puts HIDDEN_AMOUNT in place of the amount. Left out, the amount is shown.
   */
  readonly hidesAmount?: boolean | undefined
  readonly onPress: (item: PartnerProduct) => void
}

export function PartnerProductCard({
  item,
  searchKeyword,
  quantityGloss,
  hidesAmount = false,
  onPress,
}: PartnerProductCardProps) {
  // A code that formats to an empty string is shown as '-', and the keyword is then looked for in
  // that dash.
  const { productCode, categoryName, quantity, amount, documentCount } = item
  return (
    <ListItemCard contentPaddingVertical={Spacing.md} onPress={() => onPress(item)}>
      <View style={styles.content}>
        <HighlightedProductCode
          text={formatIdentifierCodeForDisplay(productCode) || '-'}
          keyword={searchKeyword}
        />
        {categoryName && (
          <AppText role="label" style={styles.muted}>
            {categoryName}
          </AppText>
        )}
        <View style={styles.row}>
          <View style={styles.quantity}>
            <AppText role="body">{quantity} 件</AppText>
            {quantityGloss && (
              <AppText role="meta" style={styles.muted}>
                {quantityGloss}
              </AppText>
            )}
          </View>
          <AppText role="body" style={styles.amount}>
            {hidesAmount ? HIDDEN_AMOUNT : formatCurrencyCompact(amount)}
          </AppText>
        </View>
        <AppText role="label" style={styles.muted}>
          {documentCount} 笔单据
        </AppText>
      </View>
    </ListItemCard>
  )
}

/** Marks the first place where the keyword stands. */
export function HighlightedProductCode({
  text,
  keyword,
}: {
  readonly text: string
  readonly keyword: string
}) {
  const wanted = keyword.trim()
  // An empty keyword is kept away from indexOf, which would find it at 0 and count as a match.
  // Case is ignored: for "AB-120" and " b-1 " the start is 1 and the end 4, which gives "A", the
  // marked "B-1" and "20".
  const start = wanted === '' ? -1 : text.toLowerCase().indexOf(wanted.toLowerCase())
  // Means something only when start is 0 or more; without a match the whole text is drawn and this
  // is not read.
  const end = start + wanted.length
  return (
    <AppText role="title" style={styles.code}>
      {start < 0 ? (
        text
      ) : (
        <>
          {text.slice(0, start)}
          <AppText role="title" style={styles.match}>
            {text.slice(start, end)}
          </AppText>
          {text.slice(end)}
        </>
      )}
    </AppText>
  )
}

const styles = StyleSheet.create({
  content: { gap: Spacing.xs },
  row: { flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  quantity: { flex: 1 },
  muted: { color: Colors.text.secondary },
  amount: { fontWeight: '700', fontVariant: ['tabular-nums'] },
  code: { fontWeight: '600' },
  match: {
    color: Colors.primary.main,
    fontWeight: '700',
    backgroundColor: Colors.primary.light,
  },
})
