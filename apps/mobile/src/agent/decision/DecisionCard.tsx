import type { AiCardAction, DecisionOption } from '@corvane/shared/ai'
import type { ReadPackDisplayContext } from '@corvane/shared/catalog'
import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useReadPackDisplayMap } from '../../documents/data/products/useReadPackDisplayMap'
import { useSessionShop } from '../../documents/data/useSessionShop'
import { usePermissionCheck } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { CloseButton } from '../../ui/containers/CloseButton'
import { PlatformPressable } from '../../ui/containers/PlatformPressable'
import { heading } from '../../ui/heading'
import { AppIcon } from '../../ui/icons/AppIcon'
import { ProductThumbnail } from '../../ui/ProductThumbnail'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import { STOCK_PROPOSAL_CARD_ID } from '../run/messages'
import { buildOptionMetaLines, type MetaVisibility } from './optionMeta'
import {
  buildSelectReply,
  collectProductBusinessIdsFromCard,
  type DecisionReply,
  getOptionDisplay,
  isNewProductOption,
  presentSelectOption,
  readDecision,
  resolveOptionProductBusinessId,
} from './replies'

export interface DecisionCardProps {
  readonly card: AiCardAction
  readonly onReply: (reply: DecisionReply) => void
  readonly onDismiss: () => void
}

/** Asks which product, customer or colour was meant. */
export function DecisionCard({ card, onReply, onDismiss }: DecisionCardProps) {
  const { tenantId } = useSessionShop()
  const { checkPermission } = usePermissionCheck()
  const packs = useReadPackDisplayMap(collectProductBusinessIdsFromCard(card), tenantId)
  const decision = readDecision(card)
  const visibility = {
    canViewPurchasePrice: checkPermission('sensitive.price.purchase'),
    canViewInventory: checkPermission(SENSITIVE_INVENTORY_VIEW_PERMISSION),
  }
  // The right may go while the figures are on the screen.
  const isLocked = card.cardId === STOCK_PROPOSAL_CARD_ID && !visibility.canViewInventory
  return (
    <View style={styles.card}>
      <View style={styles.header}>
        <AppText role="title" {...heading(2)} style={styles.title}>
          {card.title}
        </AppText>
        <CloseButton onPress={onDismiss} testID="decision-card-close" />
      </View>
      {decision?.mode === 'select' && (
        <ScrollView
          style={styles.list}
          contentContainerStyle={styles.options}
          keyboardShouldPersistTaps="handled"
          testID="decision-card-options"
        >
          {decision.items.map((option) => (
            <Option
              key={option.id}
              option={
                isLocked
                  ? { ...option, subtitle: '库存查看权限已撤销，请取消并重试' }
                  : presentSelectOption(option)
              }
              disabled={isLocked}
              visibility={visibility}
              readPack={packs.get(resolveOptionProductBusinessId(option) ?? '')}
              onPress={() => onReply(buildSelectReply(card.cardId, option))}
            />
          ))}
        </ScrollView>
      )}
    </View>
  )
}

function Option({
  option,
  visibility,
  readPack,
  disabled,
  onPress,
}: {
  readonly option: DecisionOption
  readonly visibility: MetaVisibility
  readonly readPack: ReadPackDisplayContext | undefined
  readonly disabled: boolean
  readonly onPress: () => void
}) {
  const { subtitle, displayMeta, entityType, imageUrl, imageMediaRef } = option
  const isNew = isNewProductOption(option)
  const { productCode, categoryLabel } = getOptionDisplay(option)
  const { priceLine, inventoryLine } = buildOptionMetaLines(displayMeta, visibility, readPack)
  const details = [categoryLabel, subtitle, priceLine, inventoryLine].filter(Boolean).join(' · ')
  return (
    <PlatformPressable
      accessibilityRole="button"
      disabled={disabled}
      onPress={onPress}
      style={[styles.option, isNew && styles.newProduct]}
    >
      {isNew && <AppIcon name="Add" size={20} color={Colors.primary.main} />}
      {entityType === 'product' && (
        <ProductThumbnail imageUrl={imageUrl} imageMediaRef={imageMediaRef} size={48} disabled />
      )}
      <View style={styles.text}>
        <AppText role="body" style={styles.name}>
          {productCode || '未匹配款号'}
        </AppText>
        {details !== '' && (
          <AppText role="meta" style={styles.details}>
            {details}
          </AppText>
        )}
      </View>
    </PlatformPressable>
  )
}

const styles = StyleSheet.create({
  card: {
    maxHeight: '100%',
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.background.primary,
  },
  header: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  title: { flex: 1, fontWeight: '600' },
  list: { flexGrow: 0, maxHeight: 600 },
  options: { gap: Spacing.sm, paddingTop: Spacing.sm },
  option: {
    minHeight: 52,
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    padding: Spacing.md,
    borderWidth: 1,
    borderColor: Colors.border.light,
    borderRadius: Radius.input,
  },
  newProduct: { borderColor: Colors.primary.main, backgroundColor: Colors.primary.light },
  text: { flex: 1 },
  name: { fontWeight: '600' },
  details: { color: Colors.text.secondary },
})
