import { handOnStrayCode } from '../cart/ui/edit/refusedText'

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

function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && target.matches('input, textarea, select')
}
