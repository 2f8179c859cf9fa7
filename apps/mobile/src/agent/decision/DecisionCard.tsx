import type { AiCardAction, DecisionOption } from '@corvane/shared/ai'
import { SENSITIVE_INVENTORY_VIEW_PERMISSION } from '@corvane/shared/records'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useReadPackDisplayMap } from '../../screenData/products/useReadPackDisplayMap'
import { usePermissionCheck } from '../../services/rights/rights'
import { useSessionShop } from '../../services/session/useSessionShop'
import { AppText } from '../../ui/AppText'
import { CloseButton } from '../../ui/containers/CloseButton'
import { heading } from '../../ui/heading'
import { Colors, Radius, Shadows, Spacing } from '../../ui/tokens'
import { DecisionConfirmView } from './DecisionConfirmView'
import { DecisionResolveView } from './DecisionResolveView'
import { DecisionSelectView } from './DecisionSelectView'
import {
  areResolveItemsReady,
  buildConfirmReply,
  buildResolveReply,
  buildSelectReply,
  collectProductBusinessIdsFromCard,
  type DecisionReply,
  type ResolveSelections,
  readDecision,
} from './replies'
import { withdrawStockProposal } from './stockProposal'

export interface DecisionCardProps {
  readonly card: AiCardAction
  readonly onReply: (reply: DecisionReply) => void
  /** Without it the card can't be closed. */
  readonly onDismiss?: (() => void) | undefined
  readonly showNoMatchOption?: boolean | undefined
  readonly disabled?: boolean | undefined
}

/** Asks which product, customer or colour was meant. Each question is a card of its own: give it a key. */
export function DecisionCard({
  card,
  onReply,
  onDismiss,
  showNoMatchOption = true,
  disabled = false,
}: DecisionCardProps) {
  const { tenantId } = useSessionShop()
  const { checkPermission } = usePermissionCheck()
  const readPackByProductId = useReadPackDisplayMap(
    collectProductBusinessIdsFromCard(card),
    tenantId,
  )
  const isDeaf = useDeafStart()
  const [selections, setSelections] = useState<ResolveSelections>({})
  const canViewInventory = checkPermission(SENSITIVE_INVENTORY_VIEW_PERMISSION)
  const canViewPurchasePrice = checkPermission('sensitive.price.purchase')
  const proposal = withdrawStockProposal(card, canViewInventory)
  const decision = readDecision(proposal.card)
  const view = {
    disabled: disabled || isDeaf || proposal.isWithdrawn,
    showNoMatchOption,
    metaVisibility: { canViewPurchasePrice, canViewInventory },
    readPackByProductId,
  }
  const { cardId } = card

  const resolve = (itemIds: readonly string[], option: DecisionOption) => {
    if (decision?.mode !== 'resolve') return
    const chosen = Object.fromEntries(itemIds.map((itemId) => [itemId, option]))
    const next = { ...selections, ...chosen }
    setSelections(next)
    if (areResolveItemsReady(decision.items, next)) {
      onReply(buildResolveReply(cardId, decision.items, next))
    }
  }
  return (
    <View style={styles.container}>
      <View style={styles.header}>
        <AppText role="title" {...heading(2)} numberOfLines={5} style={styles.title}>
          {card.title}
        </AppText>
        {onDismiss && <CloseButton onPress={onDismiss} testID="decision-card-close" />}
      </View>
      {decision?.mode === 'select' && (
        <DecisionSelectView
          {...view}
          items={decision.items}
          handleSelectOption={(option) => onReply(buildSelectReply(cardId, option))}
        />
      )}
      {decision?.mode === 'resolve' && (
        <DecisionResolveView
          {...view}
          items={decision.items}
          selections={selections}
          handleResolveOptions={resolve}
        />
      )}
      {decision?.mode === 'confirm' && (
        <DecisionConfirmView
          payload={decision}
          disabled={view.disabled}
          handleConfirm={() => onReply(buildConfirmReply(cardId))}
        />
      )}
    </View>
  )
}

/** The second tap on the last card must not answer the question that has just taken its place. */
const DEAF_MS = 400

function useDeafStart(): boolean {
  const [isDeaf, setDeaf] = useState(true)
  useEffect(() => {
    const timer = setTimeout(() => setDeaf(false), DEAF_MS)
    return () => clearTimeout(timer)
  }, [])
  return isDeaf
}

const styles = StyleSheet.create({
  container: {
    width: '100%',
    maxHeight: '100%',
    padding: Spacing.lg,
    borderRadius: Radius.card,
    backgroundColor: Colors.background.primary,
    ...Shadows.card,
  },
  header: { minHeight: 44, flexDirection: 'row', alignItems: 'center', gap: Spacing.sm },
  title: { flex: 1, fontWeight: '600' },
})
