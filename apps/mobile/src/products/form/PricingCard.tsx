import {
  formatCountedTextParts,
  formatFormPriceColumnLabel,
  formatFormQuantityColumnLabel,
  type SpecMode,
} from '@corvane/shared/catalog'
import {
  formatSensitiveInventory,
  SENSITIVE_INVENTORY_VIEW_PERMISSION,
} from '@corvane/shared/records'
import type { Ref } from 'react'
import { StyleSheet, View } from 'react-native'
import type { MatrixHost } from '../../cart/ui/matrix/policy'
import { SkuRefinementPanel } from '../../cart/ui/matrix/SkuRefinementPanel'
import { resolveColumnHeaderBatchFillTipSceneFromFormHost } from '../../cart/ui/matrix/tipScenes'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { ChoiceRow } from '../../ui/choices/ChoiceRow'
import { SegmentedTabBar } from '../../ui/choices/SegmentedTabBar'
import { DetailCard } from '../../ui/detail/DetailCard'
import { FieldNote } from '../../ui/inputs/FieldNote'
import type { SmartVoiceInputHandle } from '../../ui/inputs/SmartVoiceInput'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { FormPriceField, FormQuantityField } from './fields'
import { PackLine } from './PackLine'
import type { ProductForm } from './useProductForm'

export interface PricingCardProps {
  readonly title: string
  readonly form: ProductForm
  readonly host: MatrixHost
  /** A product with colours and sizes can't become one without. */
  readonly isSingleLocked: boolean
  readonly hasOpeningStock: boolean
  readonly ratioRef: Ref<SmartVoiceInputHandle>
}

/** Colours and sizes, what the goods cost and sell for, and how many there are. */
export function PricingCard({
  title,
  form,
  host,
  isSingleLocked,
  hasOpeningStock,
  ratioRef,
}: PricingCardProps) {
  const { values, errors, packForm, isEditing, isRetailSuggested } = form
  const { priceUnit, toDisplayPrice, fromDisplayPrice } = packForm
  const isMulti = values.specMode === 'multi'
  const shown = (price: number | null) => (price === null ? null : toDisplayPrice(price))
  const stored = (price: number | null) => (price === null ? null : fromDisplayPrice(price))
  const specModes = [
    { key: 'single', label: '单规格', disabled: isSingleLocked },
    { key: 'multi', label: '多规格' },
  ] as const
  return (
    <DetailCard title={title}>
      <View style={styles.content}>
        <View>
          <SegmentedTabBar
            items={specModes}
            activeKey={values.specMode}
            onChange={(specMode: SpecMode) => form.change({ specMode })}
          />
          <FieldNote>{isSingleLocked ? '已有多个规格，不能改回单规格' : undefined}</FieldNote>
        </View>
        {form.packUnitEnabled && (
          <PackLine packForm={packForm} error={errors.packRatio} ratioRef={ratioRef} />
        )}
        <View>
          <View style={styles.prices}>
            {form.canSeeCost && (
              <FormPriceField
                label={formatFormPriceColumnLabel('进价', priceUnit)}
                price={shown(values.costPrice)}
                onChangePrice={(cost) => form.setCost(stored(cost))}
                error={errors.costPrice}
              />
            )}
            <FormPriceField
              label={formatFormPriceColumnLabel('售价', priceUnit)}
              price={shown(values.retailPrice)}
              onChangePrice={(retail, text) => form.setRetail(stored(retail), text)}
              error={errors.retailPrice}
              note={form.canSeeCost && isRetailSuggested ? '按进价建议' : undefined}
            />
          </View>
          <FieldNote>{isMulti ? describeOwnPrices(form.ownPrices) : undefined}</FieldNote>
        </View>
        {!isMulti && !isEditing && hasOpeningStock && (
          <FormQuantityField
            label={formatFormQuantityColumnLabel('期初库存', priceUnit)}
            quantity={packForm.toDisplayQty(values.singleQuantity)}
            onChangeQuantity={(quantity) =>
              form.change({ singleQuantity: packForm.fromDisplayQty(quantity) })
            }
          />
        )}
        {isMulti && (
          <SkuRefinementPanel
            source={form.specSource}
            idPrefix="product-form"
            tipScene={resolveColumnHeaderBatchFillTipSceneFromFormHost(host)}
          />
        )}
        <FieldNote isError>{isMulti ? form.specError : undefined}</FieldNote>
        {(isEditing || (isMulti && hasOpeningStock)) && <Total form={form} />}
      </View>
    </DetailCard>
  )
}

const NAMED_OWN_PRICES = 3

/** Always a line: one that came once a price was typed would push the matrix from under the next tap. */
function describeOwnPrices(ownPrices: readonly string[]): string {
  if (ownPrices.length === 0) return '所有规格都按这个价'
  const named = ownPrices.slice(0, NAMED_OWN_PRICES).join('、')
  const more = ownPrices.length > NAMED_OWN_PRICES ? ` 等 ${ownPrices.length} 个` : ''
  return `单独定价的规格不跟着变：${named}${more}`
}

/** What is in stock is counted on a page of its own. */
function Total({ form: { isEditing, totalQuantity, packForm } }: { readonly form: ProductForm }) {
  const navigation = useMainNavigation()
  const maySee = usePermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const mayCount = usePermission('goods.inventory_check.create')
  const pack = { packRatio: packForm.effectiveRatio, packUnitName: packForm.packUnitName }
  const { primary, gloss = '' } = formatCountedTextParts(totalQuantity, pack)
  const figure = `${primary} 件${gloss}`
  if (isEditing && mayCount) {
    return (
      <ChoiceRow
        label="现有库存"
        value={`${formatSensitiveInventory(figure, maySee)} · 盘点`}
        onPress={() => navigation.navigate('InventoryCheckCreate')}
      />
    )
  }
  return (
    <View style={styles.total}>
      <AppText role="body" style={styles.label}>
        {isEditing ? '现有库存' : '期初库存合计'}
      </AppText>
      <AppText role="body">{isEditing ? formatSensitiveInventory(figure, maySee) : figure}</AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  content: { gap: Spacing.lg },
  prices: { flexDirection: 'row', gap: Spacing.md },
  total: { flexDirection: 'row', justifyContent: 'space-between' },
  label: { color: Colors.text.secondary },
})
