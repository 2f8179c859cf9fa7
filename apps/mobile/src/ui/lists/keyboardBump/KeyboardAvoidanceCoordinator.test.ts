/*
 * Checks where the coordinator scrolls a list for the field being typed into, and that it stays
 * still once the reason to scroll is gone. The simulated list keeps its own offset and holds back
 * every measurement until settle is called, so a test can change something between the question
 * and its answer.
 */
import { expect, it } from 'vitest'
import { KeyboardAvoidanceCoordinator, type MeasurableView } from './KeyboardAvoidanceCoordinator'

const KEYBOARD_TOP = 500
const FIELD_HEIGHT = 40

/** A list whose fields stand at fixed places of its content and are measured when the test says so. */
function openCart() {
  const coordinator = new KeyboardAvoidanceCoordinator({ scopeId: 'cart-sales' })
  let scrolled = 0
  let answers: (() => void)[] = []
  coordinator.setList({
    getAbsoluteLastScrollOffset: () => scrolled,
    scrollToOffset: ({ offset }) => {
      scrolled = offset
      // Reported back as a real list would, since the coordinator adds the hidden height to the
      // last offset it heard of.
      coordinator.handleScroll({ nativeEvent: { contentOffset: { y: offset } } })
    },
  })
  coordinator.setEnabled(true)
  return {
    coordinator,
    fieldAt: (top: number): MeasurableView => ({
      measureInWindow: (answer) => answers.push(() => answer(0, top - scrolled, 60, FIELD_HEIGHT)),
    }),
    settle: () => {
      for (const answer of answers) answer()
      answers = []
      return scrolled
    },
  }
}

it('every field typed into ends above the keyboard, also one reached while it is up', () => {
  const { coordinator, fieldAt, settle } = openCart()
  coordinator.setActiveInput(fieldAt(600), 'qty-7:focus')
  // Without a keyboard the field isn't even measured.
  expect(settle()).toBe(0)
  coordinator.setKeyboardTop(KEYBOARD_TOP)
  // The field ends at 640; with the gap of 24 that is 664, so 164 are hidden.
  expect(settle()).toBe(600 + FIELD_HEIGHT + 24 - KEYBOARD_TOP)
  coordinator.setActiveInput(fieldAt(700), 'price-7:press')
  coordinator.clearActiveInput('qty-7:blur')
  // The late blur names qty-7 and leaves price-7 active. At offset 164 that field stands at 536,
  // another 100 are hidden, and the list ends at 264.
  expect(settle()).toBe(700 + FIELD_HEIGHT + 24 - KEYBOARD_TOP)
  coordinator.setActiveInput(fieldAt(400), 'qty-3:focus')
  // At offset 264 this field stands at 136, well clear of the keyboard, and the list isn't moved
  // back.
  expect(settle()).toBe(700 + FIELD_HEIGHT + 24 - KEYBOARD_TOP)
})

it.each<[string, (coordinator: KeyboardAvoidanceCoordinator) => void]>([
  ['the keyboard is gone', (coordinator) => coordinator.setKeyboardTop(undefined)],
  ['the field is left', (coordinator) => coordinator.clearActiveInput('qty-7:blur')],
  ['the list goes away', (coordinator) => coordinator.clearActiveInput('cart-sales:unmount')],
  ['another screen is in front', (coordinator) => coordinator.setEnabled(false)],
])('nothing moves once %s, even if the field was being measured', (_, change) => {
  const { coordinator, fieldAt, settle } = openCart()
  coordinator.setActiveInput(fieldAt(600), 'qty-7:focus')
  coordinator.setKeyboardTop(KEYBOARD_TOP)
  change(coordinator)
  expect(settle()).toBe(0)
})
