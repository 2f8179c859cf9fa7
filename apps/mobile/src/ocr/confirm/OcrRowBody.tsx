/*
 * Renders the opened part of a slip row: the fields to correct, the warnings about them, and the
 * choice of which stock product the row stands for. Small edits go straight to the session through
 * dispatch, while picking a product and marking as new are callbacks that the parent carries out.
 * A suspected return is settled first and takes the place of the binding section until then. The
 * binding section asks a question while the selection is pending and describes the decision once
 * there is one. Warning renders nothing without a text, so the messages can be passed to it
 * unchecked.
 */
import {
  formatIdentifierCodeForDisplay,
  getOcrBlockingIssueMessage,
} from '@corvane/shared/recognition'
import { HIDDEN_AMOUNT } from '@corvane/shared/records'
import type { Dispatch } from 'react'
import { StyleSheet, View } from 'react-native'
import { usePermission } from '../../services/rights/rights'
import { AppText } from '../../ui/AppText'
import { ActionButton } from '../../ui/business/ActionButton'
import { AppIcon } from '../../ui/icons/AppIcon'
import { Colors, Radius, Spacing } from '../../ui/tokens'
import type { OcrMatchReason } from './matching'
import { OcrRowFields } from './OcrRowFields'
import {
  bindPreviewProduct,
  formatOcrPrice,
  needsPostCartSkuAllocation,
  OCR_POST_CART_SKU_ALLOCATION_HINT,
  resolveOcrReferenceScreenPrice,
} from './rowTexts'
import {
  getDoubtsMessage,
  getSuspectedReturnMessage,
  getUnreadQuantityMessage,
  type OcrConfirmAction,
  type OcrConfirmRow,
} from './session'

export interface OcrRowBodyProps {
  readonly row: OcrConfirmRow
  readonly dispatch: Dispatch<OcrConfirmAction>
  /**
   * Only asks for a product to be chosen; the row stays as it is until the parent binds the
   * choice.
   */
  readonly onPickProduct: () => void
  /**
   * A callback and not a dispatch, since the parent runs this as a task that may fail and reports
   * the failure itself.
   */
  readonly onMarkAsNew: () => void
  readonly onCollapse: () => void
}

/**
 * Shared by two reasons below: a reference price that differs and one that is absent put the same
 * question to the user.
 */
const PRICE_DIFFERS =
  '价格不同：本单识别价与库存参考价不一致；确认补单后将按本单单价更新库存进货参考。'
/**
 * Partial on purpose of its type: a reason without an entry yields undefined, and Binding then
 * shows NOT_FOUND. A reason added to the matching therefore compiles without a text here.
 */
const QUESTIONS: Readonly<Partial<Record<OcrMatchReason, string>>> = {
  hnp_match_not_unique:
    '多条库存商品货号、名称与上次进价均与本单一致，请确认绑定其一；或换绑其它商品。',
  price_diff: PRICE_DIFFERS,
  no_last_purchase_price: PRICE_DIFFERS,
  lost_digit: '款号可能少读了一位数字：请对照单据，若是同款请确认补单，否则标为新品。',
  name_diff: '相似商品：若并非同款，请换绑其它商品或标为新品。',
}

/** What was read of a product, what is doubtful about it, and which one it is. */
export function OcrRowBody(body: OcrRowBodyProps) {
  const { row, dispatch, onCollapse } = body
  const { id: rowId } = row
  // While this message stands on a row that isn't skipped, Binding is not rendered. The user can
  // then neither confirm a match nor change the product before saying whether the goods are a
  // normal purchase or a return.
  const suspectedReturn = getSuspectedReturnMessage(row)
  // Skipping ends the question about the return, even if the message remains. Binding comes back,
  // says that the row won't be added, and still lets the user pick a product or mark the row as
  // new.
  const isSkipped = row.selection.type === 'skipped'
  return (
    <View style={styles.body}>
      <OcrRowFields row={row} dispatch={dispatch} />
      {needsPostCartSkuAllocation(row) && <Warning>{OCR_POST_CART_SKU_ALLOCATION_HINT}</Warning>}
      <Warning>{row.issues.find(({ code }) => code === 'SAME_SKU_MIXED_PRICE')?.message}</Warning>
      <Warning>{getOcrBlockingIssueMessage(row) ?? getUnreadQuantityMessage(row)}</Warning>
      <Warning>{getDoubtsMessage(row)}</Warning>
      {suspectedReturn !== undefined && !isSkipped ? (
        <>
          <Warning>{suspectedReturn}</Warning>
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
        </>
      ) : (
        <Binding {...body} />
      )}
      <View style={styles.foot}>
        <ActionButton
          variant="ghost"
          size="small"
          onPress={() => dispatch({ type: 'ROWS_REMOVED', rowIds: [rowId] })}
        >
          删除此条
        </ActionButton>
        <ActionButton variant="ghost" size="small" onPress={onCollapse}>
          收起此条
        </ActionButton>
      </View>
    </View>
  )
}

function Binding({ row, dispatch, onPickProduct, onMarkAsNew }: OcrRowBodyProps) {
  const { id: rowId, selection, suggestion } = row
  // A new product whose code is taken gets a letter behind its name.
  const canBecomeNew = selection.type !== 'new' || row.codeConflictHint !== undefined
  // Also decides the wording of the pick button: with a product it offers another one, without it
  // a first choice from stock.
  const product = bindPreviewProduct(row)
  const isOpen = selection.type === 'pending'
  // Nothing is decided and nothing is proposed, so there is no question to ask yet. A row with a
  // decision passes even without a suggestion.
  if (isOpen && !suggestion) return null
  // Confirming needs both a pending selection and a product to confirm, and it is disabled while
  // the row awaits its match. Picking another product stays possible meanwhile. For a pending
  // price_diff row with a product, the user sees PRICE_DIFFERS and the confirm button; without a
  // product, NOT_FOUND and no confirm button.
  return (
    <View style={styles.binding}>
      <AppText role="label" style={styles.title}>
        绑定商品
      </AppText>
      {product && (
        <BoundProduct code={product.productCode} price={resolveOcrReferenceScreenPrice(row)} />
      )}
      {isOpen ? (
        <Warning>
          {(product && suggestion?.reason && QUESTIONS[suggestion.reason]) ?? NOT_FOUND}
        </Warning>
      ) : (
        <AppText role="meta" style={selection.type === 'new' ? styles.fresh : styles.note}>
          {describeDecision(row)}
        </AppText>
      )}
      <View style={styles.buttons}>
        {isOpen && product && (
          <RowButton
            label="确认补单"
            disabled={row.awaitsMatch}
            onPress={() => dispatch({ type: 'MATCH_CONFIRMED', rowId, product })}
          />
        )}
        <RowButton label={product ? '换一款' : '从库存选同款'} onPress={onPickProduct} />
        {canBecomeNew && <RowButton label="标为新品" onPress={onMarkAsNew} />}
      </View>
    </View>
  )
}

/**
 * Declared below its user, which works because Binding reads it when rendering, after the module
 * has been evaluated.
 */
const NOT_FOUND = '没有自动找到同款，请从库存选同款，或标为新品。'

/**
 * Binding calls this only for rows that are no longer pending. Existing and skipped return early,
 * so what remains is taken as new, and the name discriminator picks between its two texts. A
 * pending row would wrongly be described as new.
 */
function describeDecision({ selection, nameDiscriminator }: OcrConfirmRow): string {
  if (selection.type === 'existing') return '已与库存商品绑定。可更换为其它商品，或标为新品。'
  if (selection.type === 'skipped') return '本条不会加入进货单。'
  return nameDiscriminator
    ? `您已将该行标为新品。识别信息中已含名称区分 ${nameDiscriminator}，用于降低与未来真实款号混淆的风险。若实际仍应绑定库存商品，请点「从库存选同款」。`
    : '系统判断本行暂无可绑定同款，将按新商品处理。若需改用库存已有商品，请点「从库存选同款」。'
}

interface BoundProductProps {
  readonly code: string
  readonly price: number | undefined
}

function BoundProduct({ code, price }: BoundProductProps) {
  const maySeePrices = usePermission('sensitive.price.purchase')
  // The permission covers the reference price only; the product code is shown to everyone.
  const shownPrice = maySeePrices ? formatOcrPrice(price) : HIDDEN_AMOUNT
  return (
    <View style={styles.product}>
      <AppText role="body" numberOfLines={2}>
        {`${formatIdentifierCodeForDisplay(code)} ${shownPrice}`}
      </AppText>
    </View>
  )
}

function Warning({ children }: { readonly children: string | undefined }) {
  // Lets callers pass the result of a lookup directly: an undefined message leaves no empty box
  // behind.
  if (!children) return null
  return (
    <View style={styles.warning}>
      <AppIcon name="AlertTriangle" size={16} color={Colors.warning.main} />
      <AppText role="meta" style={styles.warningText}>
        {children}
      </AppText>
    </View>
  )
}

interface RowButtonProps {
  readonly label: string
  readonly disabled?: boolean
  readonly onPress: () => void
}

function RowButton({ label, ...button }: RowButtonProps) {
  // The remaining props, disabled and onPress, go on to ActionButton as they are.
  return (
    <ActionButton variant="outline" size="small" style={styles.button} {...button}>
      {label}
    </ActionButton>
  )
}

const styles = StyleSheet.create({
  body: { gap: Spacing.md, marginTop: Spacing.md },
  binding: {
    gap: Spacing.sm,
    paddingTop: Spacing.md,
    borderTopWidth: StyleSheet.hairlineWidth,
    borderTopColor: Colors.border.light,
  },
  title: { color: Colors.text.secondary },
  product: {
    padding: Spacing.md,
    borderRadius: Radius.medium,
    backgroundColor: Colors.background.secondary,
  },
  note: { color: Colors.text.secondary },
  fresh: { color: Colors.success.main },
  warning: {
    flexDirection: 'row',
    gap: Spacing.sm,
    padding: Spacing.sm,
    borderRadius: Radius.medium,
    backgroundColor: Colors.warning.light,
  },
  warningText: { flex: 1, color: Colors.warning.main },
  buttons: { flexDirection: 'row', gap: Spacing.sm },
  button: { flexGrow: 1 },
  foot: { flexDirection: 'row', justifyContent: 'space-between' },
})
