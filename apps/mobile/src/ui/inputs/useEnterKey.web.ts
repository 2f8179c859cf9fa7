/*
 * Decides what Enter does in a browser: without a mouse it just runs finish, with one it then
 * moves on to the next input down.
 */
import type { TextInputProps } from 'react-native'
import { useLayoutWide } from '../density/LayoutProvider'

type EnterKey = Pick<TextInputProps, 'onSubmitEditing' | 'submitBehavior'>

/** Beside a mouse there is a keyboard that stays: Enter leads to the field below, as in a table. */
export function useEnterKey(finish: (() => void) | undefined): EnterKey {
  if (!useLayoutWide().hasMouse) return { onSubmitEditing: finish }
  // 'submit' reports Enter without taking the focus away, so the last field can keep it and select
  // its text.
  return {
    submitBehavior: 'submit',
    onSubmitEditing({ target }: { readonly target: unknown }) {
      finish?.()
      if (!(target instanceof HTMLInputElement)) return
      const below = findFieldBelow(target)
      if (below) below.focus()
      else target.select()
    },
  }
}

/**
 * Same column means left edges less than 1 pixel apart. With a bottom at 40, tops at 90 and 44
 * yield the one at 44.
 */
function findFieldBelow(field: HTMLInputElement): HTMLInputElement | undefined {
  const { left, bottom } = field.getBoundingClientRect()
  const topOf = (other: HTMLInputElement) => other.getBoundingClientRect().top
  return [...document.querySelectorAll('input')]
    .filter((other) => Math.abs(other.getBoundingClientRect().left - left) < 1)
    .filter((other) => topOf(other) >= bottom)
    .sort((a, b) => topOf(a) - topOf(b))[0]
}
