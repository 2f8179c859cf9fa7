/** Which customer a spoken sale is for. */

import type { SalesOption } from './salesLine'

type MaybeText = string | null | undefined

export interface SalesCustomerMatch {
  readonly id: string
  readonly name: string
  readonly subtitle?: string | undefined
  readonly phone?: MaybeText
  readonly mobile?: MaybeText
}

/**
 * A selected id outranks the keyword; without either, the customer is absent even if matches were
 * passed.
 */
export interface SalesCustomerInput {
  readonly keyword?: MaybeText
  /** Chosen on an earlier card. */
  readonly selectedId?: MaybeText
  readonly selectedLabel?: MaybeText
  readonly matches?: readonly SalesCustomerMatch[] | undefined
}

export interface SalesCustomer {
  readonly id: string
  readonly label: string
  readonly phone?: string | undefined
}

export type SalesCustomerResolution =
  | { readonly status: 'absent' | 'not_found' }
  | { readonly status: 'multiple'; readonly options: readonly SalesOption[] }
  | { readonly status: 'resolved'; readonly customer: SalesCustomer }

/**
 * One match is taken without asking, several become options, and none is not_found.
 */
export function resolveCustomerEntity(
  input: SalesCustomerInput | undefined,
): SalesCustomerResolution {
  const { keyword, selectedId, selectedLabel, matches = [] } = input ?? {}
  if (selectedId) {
    // Another match's phone would send this customer's bill to a stranger.
    const phone = phoneOf(matches.find(({ id }) => id === selectedId))
    return {
      status: 'resolved',
      customer: { id: selectedId, label: selectedLabel || selectedId, phone },
    }
  }
  if (!keyword) return { status: 'absent' }
  const [match, ...others] = matches
  if (!match) return { status: 'not_found' }
  if (others.length > 0) {
    // Options carry no phone number, only what is needed to tell the customers apart.
    const options = matches.map(({ id, name, subtitle }) => ({ id, label: name, subtitle }))
    return { status: 'multiple', options }
  }
  return {
    status: 'resolved',
    customer: { id: match.id, label: match.name, phone: phoneOf(match) },
  }
}

function phoneOf(match: SalesCustomerMatch | undefined): string | undefined {
  // The || operator also passes over blank text, so a phone of spaces gives way to the mobile
  // number, and two blanks give undefined.
  return match?.phone?.trim() || match?.mobile?.trim() || undefined
}
