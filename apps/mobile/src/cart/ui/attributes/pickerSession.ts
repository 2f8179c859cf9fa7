/** Hands the choice of colours or sizes to a screen of its own, and its answer back. One choice at a time. */

import type { AttributeItem, AttributeType } from '../stores/attributeStore'

export interface AttributePickerOptions {
  readonly type: AttributeType
  readonly scope?: string | undefined
  /** What the line has. The shop's lists may lack some of it: made up before a restart, or deleted since. */
  readonly selected: readonly AttributeItem[]
  /** They stay chosen. */
  readonly lockedIds: readonly string[]
}

export interface AttributePickerSession extends AttributePickerOptions {
  readonly id: string
}

/** All that is chosen now; null: the screen was closed without an answer. */
export type AttributePickerAnswer = readonly AttributeItem[] | null

interface PickerNavigation {
  readonly navigate: (route: 'AttributePicker', params: { readonly sessionId: string }) => void
}

let session: AttributePickerSession | undefined
let answerPending: ((answer: AttributePickerAnswer) => void) | undefined

export function pickAttributes(
  navigation: PickerNavigation,
  options: AttributePickerOptions,
): Promise<AttributePickerAnswer> {
  resolveAttributePicker(null)
  const id = String(Date.now())
  session = { ...options, id }
  return new Promise((resolve) => {
    answerPending = resolve
    navigation.navigate('AttributePicker', { sessionId: id })
  })
}

/** The picker screen must call it however it is closed, or the caller waits for ever. */
export function resolveAttributePicker(answer: AttributePickerAnswer): void {
  const resolve = answerPending
  answerPending = undefined
  resolve?.(answer)
}

export function getAttributePickerSession(): AttributePickerSession | undefined {
  return session
}
