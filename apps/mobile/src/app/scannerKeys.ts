import { keepOpenDrafts } from '../cart/ui/edit/inlineEdits'
import { handOnStrayCode } from '../cart/ui/edit/refusedText'
import { useCartStore } from '../cart/ui/stores/cartStore'

/** Whoever has paused begins anew: a digit typed by mistake is no part of the next code. */
const LONGEST_PAUSE_MS = 2000

/**
 * A scanner types a code and presses Enter. Where no field has the focus, that would press the button that was
 * used last: add a piece of other goods, or open the discount for the next code to be typed into.
 */
export function keepScannersOffButtons(): void {
  let code = ''
  let typedOn: EventTarget | null = null
  let typedAt = 0
  const take = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event
    if (target !== typedOn || timeStamp - typedAt > LONGEST_PAUSE_MS) code = ''
    typedOn = target
    typedAt = timeStamp
    if (isField(target) || event.ctrlKey || event.metaKey || event.altKey) return
    const endsCode = key === 'Enter' && code !== ''
    if (endsCode || (key === ' ' && code !== '')) {
      event.preventDefault()
      event.stopPropagation()
    }
    if (endsCode) handOnStrayCode(code)
    if (key.length === 1) code += key.trim()
    else if (key !== 'Shift') code = ''
  }
  // Before any button hears of it.
  window.addEventListener('keydown', take, true)
}

/** For each key of a code. Scanners take up to 20, fast fingers 60. */
const SLOWEST_SCANNER_MS = 40
/** Between a number that somebody types and a code that is scanned behind it there is more. */
const LONGEST_GAP_MS = 100
/** Two digits and Enter may be pressed nearly at once. */
const SHORTEST_CODE = 3

/** Where a scanner types into a number, that stays what it was, and the code means goods all the same. */
export function keepScannersOutOfNumbers(): void {
  let code = ''
  let typedOn: EventTarget | null = null
  let typedAt = 0
  let begunAt = 0
  let putBack = () => {}
  const take = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event
    if (target !== typedOn || timeStamp - typedAt > LONGEST_GAP_MS) code = ''
    typedOn = target
    typedAt = timeStamp
    if (!isNumberField(target)) return
    if (key.length === 1) {
      if (code === '') {
        begunAt = timeStamp
        putBack = keepNumber(target)
      }
      code += key
      return
    }
    const isScanned =
      code.length >= SHORTEST_CODE && timeStamp - begunAt <= code.length * SLOWEST_SCANNER_MS
    if (key !== 'Enter' || !isScanned) return
    event.preventDefault()
    event.stopPropagation()
    putBack()
    handOnStrayCode(code)
    code = ''
  }
  window.addEventListener('keydown', take, true)
}

/**
 * The answer makes everything as it was, and leaves the field: what somebody has typed there counts now. The same text
 * again wouldn't be enough: as long as nobody has typed an amount, what is paid follows the total.
 */
function keepNumber(field: HTMLInputElement): () => void {
  const { value } = field
  const { forms } = useCartStore.getState()
  const restoreDrafts = keepOpenDrafts()
  return () => {
    field.setRangeText(value, 0, field.value.length)
    // React doesn't see it otherwise.
    field.dispatchEvent(new Event('input', { bubbles: true }))
    useCartStore.setState({ forms })
    restoreDrafts()
    field.blur()
  }
}

function isNumberField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && ['numeric', 'decimal'].includes(target.inputMode)
}

function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && target.matches('input, textarea, select')
}
