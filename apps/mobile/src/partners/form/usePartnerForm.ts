/*
 * Runs a partner form from its first values to the stored record. A reducer holds values and
 * errors; save reads the values, checks them, writes through the partner actions and then reports
 * to the caller. A partner that exists already leads to a field error in an edit and to an offer
 * to take that partner in a creation. The starting values are kept to find unsaved changes and to
 * limit an edit to what was changed.
 */
import type { PartnerType } from '@corvane/shared/ledger'
import { useReducer, useState } from 'react'
import { useSubmitGuard } from '../../screenData/form/useSubmitGuard'
import { ErrorHandler } from '../../services/errors/errorHandler'
import { usePermission } from '../../services/rights/rights'
import { presentCancellableAlertChoice } from '../../ui/alerts/presentCancellableAlertChoice'
import { useUnsavedChanges } from '../../ui/navigation/useUnsavedChanges'
import { PartnerExistsError, UNIQUE_FIELDS, type WrittenPartner } from '../services/partnerWrites'
import { usePartnerActions } from '../services/usePartnerActions'
import {
  checkPartnerFields,
  initialPartnerFormState,
  listChanges,
  type PartnerInitialValues,
  type PartnerTextField,
  partnerFormReducer,
  readPartnerFields,
  resolveOpeningBalanceForSubmit,
} from './formState'

export interface PartnerFormTarget {
  readonly partnerType: PartnerType
  /** The partner that is edited; a new one without it. */
  readonly existing?: { readonly id: string } | undefined
  readonly initialValues: PartnerInitialValues
  readonly onSaved: (partner: WrittenPartner) => void
  /** There was one already, and the user wants that one. */
  readonly onExistingChosen: (partner: WrittenPartner) => void
  readonly existingChoice: string
}

export function usePartnerForm({
  partnerType,
  existing,
  initialValues,
  onSaved,
  onExistingChosen,
  existingChoice,
}: PartnerFormTarget) {
  // Computed once and kept: if initialValues change on a later render, neither the fields nor the
  // basis of comparison move.
  const [start] = useState(() => initialPartnerFormState(initialValues))
  const [state, dispatch] = useReducer(partnerFormReducer, start)
  const { createPartner, updatePartner } = usePartnerActions(partnerType)
  // Who may not read the number must not overwrite it either.
  const canViewPhone = usePermission('sensitive.supplier.phone')
  // Applies to known suppliers only: for a new one the user types the number, and a customer's
  // number stays visible.
  const hidesPhone = partnerType === 'supplier' && existing !== undefined && !canViewPhone
  const { values } = state
  const { guard, pending: isSubmitting } = useSubmitGuard(`Save ${partnerType}`)
  // Compares the raw form, so a half-typed tag or opening amount also counts as unsaved.
  const allowLeaving = useUnsavedChanges(JSON.stringify(values) !== JSON.stringify(start.values))

  const fail = (error: unknown) => {
    // While editing, the user cannot switch to the other partner; the clash is shown at the field
    // that has to be unique.
    if (error instanceof PartnerExistsError && existing) {
      dispatch({ type: 'SetError', field: UNIQUE_FIELDS[partnerType], message: error.message })
    } else if (error instanceof PartnerExistsError) {
      void offerExisting(error)
    } else {
      ErrorHandler.handleWithTitle(error, '保存失败', `Save ${partnerType}`)
    }
  }
  const offerExisting = async ({ message, partner }: PartnerExistsError) => {
    const chosen = await presentCancellableAlertChoice({
      title: partnerType === 'customer' ? '客户已存在' : '供应商已存在',
      message,
      actions: [{ text: existingChoice, value: partner }],
    })
    // Dismissed: the form stays open with what was typed.
    if (!chosen) return
    allowLeaving()
    onExistingChosen(chosen)
  }

  const save = async () => {
    const fields = readPartnerFields(values)
    // Both sides are normalised. A stored '138 0000 1004' that is retyped as '13800001004' is
    // therefore no change.
    const changes = listChanges(readPartnerFields(start.values), fields)
    const faults = checkPartnerFields(partnerType, existing ? changes : fields)
    // Old errors go first, or a fault that is no longer found would stay on the screen.
    dispatch({ type: 'ClearErrors' })
    for (const fault of faults) dispatch({ type: 'SetError', ...fault })
    if (faults.length > 0) return
    const openingBalance = resolveOpeningBalanceForSubmit({
      debt: values.openingDebt,
      prepayment: values.openingPrepayment,
      partnerType,
      // The message is kept under openingDebt, the one key from which the form marks both amounts.
      onError: (message) => dispatch({ type: 'SetError', field: 'openingDebt', message }),
    })
    // Only undefined stops here; a balance of 0 is valid and goes on. When editing, both amounts
    // are empty and the result is not passed to the update.
    if (openingBalance === undefined) return
    try {
      const saved = existing
        ? await updatePartner(existing.id, changes)
        : await createPartner({ ...fields, openingBalance })
      // Has to come before onSaved, which navigates away while the values still differ from the
      // starting ones.
      allowLeaving()
      onSaved(saved)
    } catch (error) {
      fail(error)
    }
  }

  return {
    ...state,
    isSubmitting,
    dispatch,
    setField: (field: PartnerTextField, value: string) =>
      dispatch({ type: 'SetField', field, value }),
    // The guard keeps a second press from saving twice. It must not stay locked after a normal
    // end, because save also returns normally when a check fails and the user has to try again.
    save: () => void guard.runExclusiveResult(save, { keepLockedOnSuccess: false }),
    hidesPhone,
  }
}
