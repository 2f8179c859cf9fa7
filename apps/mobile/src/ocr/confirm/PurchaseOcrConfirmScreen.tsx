/*
 * Takes over a slip that was handed to the screen, shows its rows as cards and adds them to the
 * purchase on confirmation. The session hook owns the rows; cards, dialog and agent change them
 * through its dispatch and its tasks. From the rows are derived the counts in the head, the
 * problem that holds back the confirmation, and the order of the cards. Footer and agent share one
 * confirm function, so both end in the same messages and the same way back.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAddProductAction } from '../../cart/ui/entry/useAddProductAction'
import { showAlert } from '../../platform/alert'
import { attempt } from '../../services/errors/attempt'
import { showToast } from '../../services/toastStore'
import { AppText } from '../../ui/AppText'
import { EmptyState } from '../../ui/business/EmptyState'
import { DetailCard } from '../../ui/detail/DetailCard'
import { KeyboardSafeFormScreen } from '../../ui/layout/KeyboardSafeFormScreen'
import { useMainNavigation } from '../../ui/navigation/useMainNavigation'
import { Colors, Spacing } from '../../ui/tokens'
import { type PurchaseOcrToConfirm, usePurchaseOcrToConfirmStore } from './handoff'
import { OcrConfirmScreenAgentHost } from './OcrConfirmScreenAgentHost'
import { OcrRowCard } from './OcrRowCard'
import { PickProductDialog } from './PickProductDialog'
import { buildOcrConfirmSuccessMessage, getInitialExistingSearchKeyword } from './rowTexts'
import { SlipFooter } from './SlipFooter'
import { CATEGORY_ORDER, type OcrConfirmState, resolveOcrRowCategory } from './session'
import { useOcrConfirm } from './useOcrConfirm'

/** Asks of a photographed slip what is not certain, before its goods go on the purchase. */
export function PurchaseOcrConfirmScreen() {
  // Read once and kept in state, so the screen goes on with this slip whatever happens to the
  // store afterwards. The acknowledgement follows in an effect, after the first render has taken
  // hold.
  const [slip] = useState(() => usePurchaseOcrToConfirmStore.getState().peek())
  useEffect(() => usePurchaseOcrToConfirmStore.getState().ack(), [])
  return slip ? (
    <SlipRows slip={slip} />
  ) : (
    <EmptyState icon="Camera" title="没有待核对的进货单" description="请回到进货页重新拍照" />
  )
}

function SlipRows({ slip }: { readonly slip: PurchaseOcrToConfirm }) {
  const navigation = useMainNavigation()
  const { canAddProduct } = useAddProductAction()
  const confirmation = useOcrConfirm(slip)
  const { rows, dispatch, isConfirming, search } = confirmation
  // Holds the id and not the row, because rows are replaced when they change. The target is looked
  // up anew on each render, and if its row is removed the dialog goes away with it.
  const [pickingFor, setPickingFor] = useState<string>()
  const counts = countCategories(rows)
  const order = useOrderOnceMatched(rows)
  const problem = describeProblem(counts, canAddProduct)
  const target = rows.find(({ id }) => id === pickingFor)

  const confirm = () =>
    attempt('处理失败', async () => {
      const outcome = await confirmation.confirm()
      // An outcome without "added" is a list of reasons. Nothing was added then, so they are shown
      // one per line and the screen stays open.
      if (!('added' in outcome)) {
        return void showAlert({ title: '没有添加', message: outcome.join('\n') })
      }
      const { failed, skipped, toAllocate } = outcome
      const message = buildOcrConfirmSuccessMessage(outcome)
      // With failures the screen stays open as well, so the user can still see the rows; only an
      // outcome without any leads back.
      if (failed > 0) return void showAlert({ title: '完成', message })
      // Only what asks for more than a glance holds the user up.
      if (skipped + toAllocate > 0) void showAlert({ title: '成功', message })
      else showToast(message)
      // The success alert isn't awaited, so the screen is left at once, whether an alert or a
      // toast was shown.
      navigation.goBack()
    })
  // Cards and agent both receive this order, so a row's position means the same to the user and to
  // the agent.
  const shown = sortBy(rows, order)
  // Covers the time of the confirmation itself too, when there may be no problem but a second
  // start must not be offered.
  const isConfirmDisabled = problem !== undefined || isConfirming
  return (
    <View style={styles.page}>
      <KeyboardSafeFormScreen
        reportVoiceFabDock
        contentContainerStyle={styles.content}
        footer={
          <SlipFooter
            rows={rows}
            problem={problem}
            isConfirming={isConfirming}
            onCancel={() => navigation.goBack()}
            onConfirm={confirm}
          />
        }
      >
        <View style={styles.head}>
          <AppText role="body" numberOfLines={1} style={styles.supplier}>
            {slip.supplier.name || '供应商'}
          </AppText>
          <Count label="匹配" count={counts.matched} color={Colors.primary.main} />
          <Count label="新品" count={counts.new_product} color={Colors.success.main} />
          <Count label="待确认" count={counts.attention} color={Colors.warning.main} />
        </View>
        {slip.warnings.length > 0 && (
          <DetailCard title={slip.leftOut > 0 ? `请留意，${slip.leftOut} 行未带入` : '请留意'}>
            {slip.warnings.map((warning) => (
              <AppText key={warning} role="meta" style={styles.warning}>
                {warning}
              </AppText>
            ))}
          </DetailCard>
        )}
        {shown.map((row) => (
          <OcrRowCard
            key={row.id}
            row={row}
            dispatch={dispatch}
            onPickProduct={() => setPickingFor(row.id)}
            onMarkAsNew={() => attempt('处理失败', () => confirmation.markAsNew(row))}
          />
        ))}
        {target && (
          <PickProductDialog
            initialKeyword={getInitialExistingSearchKeyword(target)}
            search={search}
            onDismiss={() => setPickingFor(undefined)}
            onPick={(product) => {
              // The dialog closes before the binding starts. The target of this render remains in
              // the closure, so clearing the id doesn't lose the row, and a failure is reported
              // over the screen instead of the dialog.
              setPickingFor(undefined)
              void attempt('处理失败', () => confirmation.bind(target, product))
            }}
          />
        )}
      </KeyboardSafeFormScreen>
      <OcrConfirmScreenAgentHost
        supplierId={slip.supplier.id}
        rows={shown}
        dispatch={dispatch}
        searchProducts={search}
        bind={confirmation.bind}
        confirmDisabled={isConfirmDisabled}
        onConfirm={confirm}
        onCancel={() => navigation.goBack()}
      />
    </View>
  )
}

/**
 * Tied to the keys of CATEGORY_ORDER, so counting and sorting know the same categories.
 */
type Counts = Readonly<Record<keyof typeof CATEGORY_ORDER, number>>

function countCategories(rows: OcrConfirmState): Counts {
  // Starting from zeros lets the checks below compare numbers without asking whether a category
  // occurs.
  const counts = { attention: 0, skipped: 0, new_product: 0, matched: 0, loading: 0 }
  for (const row of rows) counts[resolveOcrRowCategory(row)]++
  return counts
}

/** What keeps the rows from the purchase; undefined when nothing does. */
function describeProblem(counts: Counts, canAddProduct: boolean): string | undefined {
  // The first match wins, so the order matters. With 2 rows loading and 3 in attention the user
  // reads that matching is under way, as the 3 may still change.
  if (counts.loading > 0) return '正在匹配商品…'
  if (counts.attention > 0) return `${counts.attention} 条待确认`
  if (counts.new_product > 0 && !canAddProduct) return '现在不能新建商品，请从库存选同款'
  // Skipped rows don't count as goods to add: a slip with all its rows skipped, or with none left,
  // has nothing to confirm.
  return counts.matched + counts.new_product === 0 ? '没有可加入的商品' : undefined
}

/** What needs the user comes first; afterwards no card moves from under the finger. */
function useOrderOnceMatched(rows: OcrConfirmState): readonly string[] | undefined {
  const [order, setOrder] = useState<readonly string[]>()
  const isMatched = rows.every((row) => resolveOcrRowCategory(row) !== 'loading')
  // Until no row is loading this returns undefined and the rows keep the order of the session.
  // Once an order is stored it is returned unchanged, even if rows load again later.
  if (order || !isMatched) return order
  const rank = (row: (typeof rows)[number]) => CATEGORY_ORDER[resolveOcrRowCategory(row)]
  // Sorts a copy, since sort works in place and the rows belong to the session. The sort is
  // stable, so rows of equal rank keep their order on the slip.
  const ids = [...rows].sort((a, b) => rank(a) - rank(b)).map(({ id }) => id)
  // Setting state while rendering makes React render again at once. The check for a stored order
  // above keeps this from repeating.
  setOrder(ids)
  return ids
}

function sortBy(rows: OcrConfirmState, order: readonly string[] | undefined): OcrConfirmState {
  // An id whose row has been removed yields an empty array, which flatMap drops: the order a, b, c
  // without row b gives a, c.
  return order ? order.flatMap((id) => rows.find((row) => row.id === id) ?? []) : rows
}

interface CountProps {
  readonly label: string
  readonly count: number
  readonly color: string
}

function Count({ label, count, color }: CountProps) {
  return <AppText role="label" style={{ color }}>{`${label} ${count}`}</AppText>
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { paddingTop: Spacing.md, paddingBottom: Spacing.lg },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: Spacing.md,
    marginHorizontal: Spacing.lg,
    marginBottom: Spacing.md,
  },
  supplier: { flex: 1, fontWeight: '600' },
  warning: { color: Colors.text.secondary, marginBottom: Spacing.xs },
})
