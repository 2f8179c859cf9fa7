/** What the form of a customer or supplier holds while it is filled in. */

import {
  type PartnerType,
  resolveOpeningBalancePair,
  splitSignedOpeningBalance,
} from '@corvane/shared/ledger'
import { buildValidationIssue, canonicalPhoneNumber, issuesOfChange } from '@corvane/shared/records'
import { showAlert } from '../../platform/alert'
import {
  normalizeCustomerTagName,
  parseCustomerTagNames,
} from '../../queries/partners/customerTags'
import { validatePartner } from '../services/partnerRules'
import type { PartnerFields } from '../services/partnerWrites'

export interface PartnerInitialValues extends PartnerFields {
  /** As typed, in yuan. Only a new partner has them. */
  readonly openingDebt: string
  /**
   * The other side of the same balance; at most one of the two may be filled in when the form is
   * saved.
   */
  readonly openingPrepayment: string
}

/**
 * Adds the tag text that is still being typed. It is part of the form but not a stored field;
 * readPartnerFields merges it into the tags.
 */
export interface PartnerFormValues extends PartnerInitialValues {
  readonly newTagInput: string
}

/**
 * Tags are left out because they are a list and change through ToggleTag and AddNewTag.
 */
export type PartnerTextField = Exclude<keyof PartnerFormValues, 'tags'>
/**
 * A field without a fault has no key here, so an empty object means no errors.
 */
export type PartnerFormErrors = Readonly<Partial<Record<keyof PartnerFormValues, string>>>

export interface PartnerFormState {
  readonly values: PartnerFormValues
  readonly errors: PartnerFormErrors
}

export type PartnerFormAction =
  | { readonly type: 'SetField'; readonly field: PartnerTextField; readonly value: string }
  | { readonly type: 'ToggleTag'; readonly tag: string }
  | { readonly type: 'AddNewTag' }
  | { readonly type: 'SetError'; readonly field: keyof PartnerFormValues; readonly message: string }
  | { readonly type: 'ClearErrors' }

export function initialPartnerFormState(values: PartnerInitialValues): PartnerFormState {
  return { values: { ...values, newTagInput: '' }, errors: {} }
}

/**
 * Pure: it builds new objects and leaves the old state alone, so the form can keep its starting
 * state for comparison.
 */
export function partnerFormReducer(
  state: PartnerFormState,
  action: PartnerFormAction,
): PartnerFormState {
  const { values, errors } = state
  switch (action.type) {
    case 'SetField': {
      // Takes the key out instead of setting it to undefined, and leaves the errors of other
      // fields. After an edit of phone, { phone, name } becomes { name }.
      const { [action.field]: _, ...otherErrors } = errors
      return { ...state, values: { ...values, [action.field]: action.value }, errors: otherErrors }
    }
    case 'ToggleTag':
      return { ...state, values: { ...values, tags: toggleTag(values.tags, action.tag) } }
    case 'AddNewTag':
      return addNewTag(state)
    case 'SetError':
      return { ...state, errors: { ...errors, [action.field]: action.message } }
    case 'ClearErrors':
      return { ...state, errors: {} }
  }
}

/**
 * A database record as the form reads it: any field may be missing or null, and tags are one text
 * that still has to be parsed, not a list.
 */
type StoredPartner = { readonly [Field in keyof PartnerFields]?: string | null | undefined }

export interface PartnerStart {
  readonly initialPhone?: string | undefined
  readonly initialName?: string | undefined
  readonly initialAddress?: string | undefined
  readonly initialRemark?: string | undefined
  readonly initialTags?: readonly string[] | undefined
  /**
   * Signed: above 0 the customer owes the shop, below 0 the customer has paid in advance. The
   * supplier's payable below is split by sign in the same way.
   */
  readonly initialOpeningReceivable?: number | undefined
  readonly initialOpeningPayable?: number | undefined
}

/** Of the partner that is edited, or else of what the screen was opened with. */
export function buildPartnerInitialValues({
  partnerType,
  existing,
  start = {},
}: {
  readonly partnerType: PartnerType
  readonly existing?: StoredPartner | undefined
  readonly start?: PartnerStart | undefined
}): PartnerInitialValues {
  const isCustomer = partnerType === 'customer'
  // An existing partner wins over start, which is then ignored. Its opening amounts stay empty, as
  // they are entered only on creation.
  if (existing) {
    return {
      phone: existing.phone ?? '',
      name: existing.name ?? '',
      address: existing.address ?? '',
      remark: existing.remark ?? '',
      tags: isCustomer ? parseCustomerTagNames(existing.tags) : [],
      openingDebt: '',
      openingPrepayment: '',
    }
  }
  // Only the amount that fits the partner type is read; the other one is ignored even if it was
  // passed.
  const opening = isCustomer ? start.initialOpeningReceivable : start.initialOpeningPayable
  const { debt, prepayment } = splitSignedOpeningBalance(opening)
  return {
    phone: start.initialPhone ?? '',
    name: start.initialName ?? '',
    address: start.initialAddress ?? '',
    remark: start.initialRemark ?? '',
    tags: isCustomer ? (start.initialTags ?? []) : [],
    openingDebt: debt,
    openingPrepayment: prepayment,
  }
}

/** The fields as they are stored; a tag that was typed and not added yet counts. */
export function readPartnerFields(values: PartnerFormValues): PartnerFields {
  const { name, phone, address, remark, tags, newTagInput } = values
  // Normalised before the comparison, so ' VIP ' is not added next to 'VIP'. The form values
  // themselves are not changed.
  const typed = normalizeCustomerTagName(newTagInput)
  return {
    name: name.trim(),
    phone: canonicalPhoneNumber(phone),
    address: address.trim(),
    remark: remark.trim(),
    tags: typed === '' || tags.includes(typed) ? tags : [...tags, typed],
  }
}

/**
 * The order in which faults are listed; tags are not among the fields that can show one.
 */
const CHECKED_FIELDS = ['name', 'phone', 'address', 'remark'] as const

interface FieldFault {
  readonly field: (typeof CHECKED_FIELDS)[number]
  readonly message: string
}

/** Of a known partner only what was changed: who came in without a phone may get a new remark. */
export function checkPartnerFields(
  partnerType: PartnerType,
  changes: Partial<PartnerFields>,
): readonly FieldFault[] {
  const issues = issuesOfChange(validatePartner(partnerType, changes), changes)
  // An absent or empty phone passes the pattern, since whether it is required is up to
  // validatePartner. What is filled in needs 3 to 19 digits or hyphens, starting with a digit,
  // after an optional plus.
  if (!PHONE.test(changes.phone ?? '')) {
    issues.push(buildValidationIssue('请输入正确的电话号码', ['phone']))
  }
  // Keeps the first issue of a field, so an issue from validatePartner comes before the one about
  // the pattern. An issue on a path outside the list is not returned.
  return CHECKED_FIELDS.flatMap((field) => {
    const issue = issues.find(({ path }) => path[0] === field)
    return issue ? { field, message: issue.message } : []
  })
}

/**
 * Compares plain values, so both sides should come from readPartnerFields; otherwise a mere space
 * would count. Unchanged fields get no key at all. Tags are compared in order: ['A', 'B'] against
 * ['B', 'A'] is a change.
 */
export function listChanges(before: PartnerFields, after: PartnerFields): Partial<PartnerFields> {
  const { name, phone, address, remark, tags } = after
  return {
    ...(name !== before.name && { name }),
    ...(phone !== before.phone && { phone }),
    ...(address !== before.address && { address }),
    ...(remark !== before.remark && { remark }),
    ...(tags.join('\n') !== before.tags.join('\n') && { tags }),
  }
}

/** Above 0 a debt; undefined when the two fields contradict each other, which the user has been told. */
export function resolveOpeningBalanceForSubmit({
  debt,
  prepayment,
  partnerType,
  onError,
}: {
  readonly debt: string
  readonly prepayment: string
  readonly partnerType: PartnerType
  readonly onError: (message: string) => void
}): number | undefined {
  const opening = resolveOpeningBalancePair({ debt, prepayment, partnerType })
  // Includes 0 for two empty fields, so callers must compare the result with undefined and not
  // test whether it is truthy.
  if (opening.ok) return opening.signedAmount
  onError(opening.error)
  // Not awaited: the caller gets its undefined at once, while the alert is still open.
  void showAlert({
    title: '请检查期初账款',
    message: opening.error,
    buttons: [{ text: '我知道了' }],
  })
  return undefined
}

/** Mobile and fixed numbers, with their area code, of any country. */
const PHONE = /^(\+?\d[\d-]{2,18})?$/

/**
 * A tag added again goes to the end, so taking off 'A' from ['A', 'B'] and putting it back gives
 * ['B', 'A'].
 */
function toggleTag(tags: readonly string[], tag: string): readonly string[] {
  return tags.includes(tag) ? tags.filter((other) => other !== tag) : [...tags, tag]
}

function addNewTag(state: PartnerFormState): PartnerFormState {
  const { values } = state
  const tag = normalizeCustomerTagName(values.newTagInput)
  // Nothing to add: the same state object is returned, which lets React skip the update.
  if (tag === '') return state
  // A duplicate leaves the list alone, but the input is emptied either way.
  const tags = values.tags.includes(tag) ? values.tags : [...values.tags, tag]
  return { ...state, values: { ...values, tags, newTagInput: '' } }
}
