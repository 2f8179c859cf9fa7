/*
 * Joins the purchase return's shared form, its cart lines and the app's services into one object
 * for the entry screen. Data reaches the form by two paths: a supplier chosen on the selection
 * screen, and handoffs queued by other parts of the app. Submission goes out through
 * submitPurchaseReturn, wrapped by useEntrySubmission, whose result is spread into the returned
 * object.
 */
import { usePartnerQuoteSync } from '../../../cart/quotes/usePartnerQuoteSync'
import type { InlineEditController } from '../../../cart/ui/edit/inlineEdits'
import { useCartTotals } from '../../../cart/ui/edit/useTypedChanges'
import { useDatabase } from '../../../database/DatabaseProvider'
import { formatDocumentPrefillError } from '../../../handoff/prefillError'
import { usePurchaseReturnHandoffStore } from '../../../handoff/stores'
import { useDocumentHandoffConsumer } from '../../../handoff/useDocumentHandoffConsumer'
import { usePurchaseReturnActions } from '../../../screenData/actions/useReturnActions'
import { usePermissionCheck } from '../../../services/rights/rights'
import { useAppSession } from '../../../services/session/useAppSession'
import { useSpecAxisLabels } from '../../../services/settings/specAxisLabels'
import { useSelectionResultConsumer } from '../../detail/settle/useSelectionResultConsumer'
import { noteInputs } from '../frame/formFields'
import { useEntrySubmission } from '../frame/useEntrySubmission'
import { mayReplace } from '../prefill/mayReplace'
import { tellPrefillGaps } from '../prefill/tellPrefillGaps'
import { purchaseReturnForm } from './form'
import { applyPurchaseReturnHandoff, SupplierTakenError } from './handoff'
import { submitPurchaseReturn, type WrittenPurchaseReturn } from './submit'

/** The purchase return that is being entered, and what can be done with it. */
export function usePurchaseReturn(controller: InlineEditController) {
  const database = useDatabase()
  // Holds the whole session value, not just a user record; it is spread into the handoff's context
  // and passed as it is to the submission.
  const user = useAppSession()
  const { checkPermission } = usePermissionCheck()
  const specAxisLabels = useSpecAxisLabels()
  const { createPurchaseReturn } = usePurchaseReturnActions()
  const form = purchaseReturnForm.useForm()
  const { selectedSupplier } = form
  const returnStats = useCartTotals('purchaseReturn')
  // Without a supplier the partner is passed as an explicit null, so the hook still runs on every
  // render, as hooks must.
  usePartnerQuoteSync({ scene: 'purchaseReturn', partnerId: selectedSupplier?.id ?? null })
  useSelectionResultConsumer({
    route: 'PurchaseReturnCreate',
    handlers: {
      // A result that carries no supplier changes nothing, so the earlier choice stays in the
      // form.
      supplier: ({ supplier }) =>
        supplier && purchaseReturnForm.change({ selectedSupplier: supplier }),
    },
  })
  useDocumentHandoffConsumer({
    queueLength: usePurchaseReturnHandoffStore(({ queue }) => queue.length),
    target: 'purchaseReturn',
    consume: usePurchaseReturnHandoffStore.getState().consumeAll,
    // Replacement is judged against the purchase return alone, together with the mode that the
    // handoff asks for.
    mayApply: ({ mode }) => mayReplace(['purchaseReturn'], mode),
    async apply(handoff) {
      tellPrefillGaps(await applyPurchaseReturnHandoff(handoff, { ...user, database }))
    },
    // SupplierTakenError already carries text meant for the user; other errors go through the
    // general prefill wording.
    getErrorMessage: (error) =>
      error instanceof SupplierTakenError ? error.message : formatDocumentPrefillError(error),
  })
  const submission = useEntrySubmission<WrittenPurchaseReturn>({
    controller,
    label: 'purchaseReturn',
    failureTitle: '采购退货失败',
    // The commit argument comes from useEntrySubmission and is handed on untouched. Permissions
    // and spec labels are those of the render that made this closure.
    submit: (commit) =>
      submitPurchaseReturn(
        {
          database,
          user,
          createPurchaseReturn,
          specAxisLabels,
          canSeeStock: checkPermission('sensitive.inventory.view'),
        },
        commit,
      ),
  })
  return {
    ...submission,
    selectedSupplier,
    note: noteInputs(form, purchaseReturnForm.change, 'purchase-return-remark'),
    returnStats,
    canViewPurchasePrice: checkPermission('sensitive.price.purchase'),
  }
}
