import type { ListHandle } from '../listHandle'

/** Room between a field and the keyboard. */
export const KEYBOARD_AWARE_BOTTOM_GAP = 24

export interface MeasurableView {
  measureInWindow(answer: (x: number, y: number, width: number, height: number) => void): void
}

interface ScrollEvent {
  readonly nativeEvent: { readonly contentOffset: { readonly y: number } }
}

type ScrollingList = Pick<ListHandle, 'getAbsoluteLastScrollOffset' | 'scrollToOffset'>

/** Scrolls one list so that the field being typed into stays above the keyboard. */
export class KeyboardAvoidanceCoordinator {
  readonly scopeId: string
  #isEnabled = false
  #list: ScrollingList | undefined
  #scrollOffset = 0
  #keyboardTop: number | undefined
  #activeInput: { readonly view: MeasurableView; readonly name: string } | undefined
  #latestQuestion = 0

  constructor(options: { readonly scopeId: string }) {
    this.scopeId = options.scopeId
  }

  readonly handleScroll = (event: ScrollEvent): void => {
    this.#scrollOffset = event.nativeEvent.contentOffset.y
  }

  setEnabled(isEnabled: boolean): void {
    this.#isEnabled = isEnabled
    this.#keepInputVisible()
  }

  setList(list: ScrollingList | null): void {
    this.#list = list ?? undefined
    this.#scrollOffset = list?.getAbsoluteLastScrollOffset() ?? 0
    this.#keepInputVisible()
  }

  setKeyboardTop(top: number | undefined): void {
    this.#keyboardTop = top
    this.#keepInputVisible()
  }

  /** Also when the keyboard is up already: going from field to field raises no keyboard event. */
  setActiveInput(view: MeasurableView | null, label: string): void {
    this.#activeInput = view ? { view, name: inputName(label) } : undefined
    this.#keepInputVisible()
  }

  /**
   * The blur of a field may come after the focus of the next one, which must stay. A label of the scope
   * itself clears whichever field is active.
   */
  clearActiveInput(label: string): void {
    const name = inputName(label)
    if (name !== this.#activeInput?.name && name !== this.scopeId) return
    this.#activeInput = undefined
    this.#keepInputVisible()
  }

  #keepInputVisible(): void {
    // What has changed since makes the answer to an earlier question worthless.
    this.#latestQuestion += 1
    const question = this.#latestQuestion
    const list = this.#list
    const keyboardTop = this.#keyboardTop
    if (!this.#isEnabled || !list || keyboardTop === undefined) return
    this.#activeInput?.view.measureInWindow((_x, y, _width, height) => {
      if (question !== this.#latestQuestion) return
      const hidden = hiddenHeight({ inputBottom: y + height, keyboardTop })
      if (hidden > 0) {
        list.scrollToOffset({ offset: this.#scrollOffset + hidden, animated: true })
      }
    })
  }
}

/** How far a field must rise to stand clear of the keyboard. */
export function hiddenHeight(edges: {
  readonly inputBottom: number
  readonly keyboardTop: number
}): number {
  return Math.max(0, edges.inputBottom + KEYBOARD_AWARE_BOTTOM_GAP - edges.keyboardTop)
}

/** Labels end in what happened to the field: "qty-7:focus", "qty-7:blur". */
function inputName(label: string): string {
  const end = label.lastIndexOf(':')
  return end < 0 ? label : label.slice(0, end)
}
