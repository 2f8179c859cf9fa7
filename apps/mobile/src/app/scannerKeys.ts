import { handOnStrayCode } from '../services/scannerMailbox'

/** Scanners take up to 20 ms for a key, fast fingers 60. Two digits and Enter may be pressed nearly at once. */
const IN_NUMBERS = { longestKeyMs: 40, shortestCode: 3 }
/** A code that is typed there by hand means goods, too. */
const BESIDE_FIELDS = { longestKeyMs: 2000, shortestCode: 1 }
/** A scanner may falter, but not for so long. A number has the first keys then, and gets the rest: it refuses only whole codes. */
const PAUSE_MS = 300
/** A busy page hears of the next key only later. */
const LATENESS_MS = 40

/**
 * A scanner types a code and presses Enter, wherever the focus is. It means goods: no number is to take the code in, and
 * the button that was used last isn't to be pressed. So what may be a code is held back until fingers would be slower.
 */
export function takeScannedCodes(): void {
  let held = ''
  /** Where in it the last pause was. */
  let pausedAt = 0
  let field: HTMLInputElement | undefined
  let lastKeyAt = 0
  let nextKeyBy = 0
  let timer: ReturnType<typeof setTimeout> | undefined

  const letGo = () => {
    const typed = held
    held = ''
    pausedAt = 0
    if (field && typed !== '') write(field, typed)
  }
  const take = (event: KeyboardEvent) => {
    const { key, target, timeStamp } = event
    const typedIn = isNumberField(target) ? target : undefined
    // A capital letter follows, or the field takes codes itself.
    if (key === 'Shift' || (isField(target) && !typedIn)) return
    if (typedIn !== field || timeStamp > nextKeyBy) letGo()
    field = typedIn
    const pause = timeStamp - lastKeyAt
    // A key that writes nothing, such as Enter, ends the number: what is scanned right behind it is no part of that.
    lastKeyAt = isCharacter(event) ? timeStamp : 0
    if (field && held === '' && pause <= PAUSE_MS) return
    if (pause > PAUSE_MS) pausedAt = held.length
    else if (!field && pause <= IN_NUMBERS.longestKeyMs) {
      // No hand is so fast: what was typed before the pause is no part of this code.
      held = held.slice(pausedAt)
      pausedAt = 0
    }
    const { longestKeyMs, shortestCode } = field ? IN_NUMBERS : BESIDE_FIELDS
    if (key === 'Enter' && held.length >= shortestCode) {
      const code = held
      held = ''
      event.preventDefault()
      event.stopPropagation()
      // A number that was typed before counts now.
      field?.blur()
      handOnStrayCode(code)
    } else if (isCharacter(event) && (key !== ' ' || held !== '')) {
      event.preventDefault()
      if (key === ' ') event.stopPropagation()
      nextKeyBy = (field && held !== '' ? nextKeyBy : timeStamp) + longestKeyMs
      held += key
      clearTimeout(timer)
      timer = setTimeout(letGo, nextKeyBy - timeStamp + LATENESS_MS)
    } else letGo()
  }
  // Before any field or button hears of it.
  window.addEventListener('keydown', take, true)
  for (const leaving of ['pointerdown', 'focusout']) {
    window.addEventListener(leaving, () => field && letGo(), true)
  }
}

/** As if it were typed now. */
function write(field: HTMLInputElement, text: string): void {
  field.setRangeText(text, field.selectionStart ?? 0, field.selectionEnd ?? 0, 'end')
  field.dispatchEvent(new Event('input', { bubbles: true }))
}

/** A key that is held down is no scanner's, and one that writes Chinese has its own way into the field. */
function isCharacter({ key, repeat, keyCode, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  return key.length === 1 && !repeat && keyCode !== 229 && !ctrlKey && !metaKey && !altKey
}

function isNumberField(target: EventTarget | null): target is HTMLInputElement {
  return target instanceof HTMLInputElement && target.matches(NUMBER_FIELD)
}

/** What takes only a few digits, such as the code of a text message, is no number of the shop's. */
const NUMBER_FIELD =
  'input:is([inputmode=numeric], [inputmode=decimal]):read-write:not([maxlength])'

function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && target.matches('input, textarea, select')
}
