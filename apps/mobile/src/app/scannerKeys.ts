import { tellUnreadCode } from '../cart/ui/edit/refusedText'

/**
 * A scanner types a code and presses Enter. Where no field has the focus, that would press the button that was
 * used last: add a piece of other goods, or open the discount for the next code to be typed into.
 */
export function keepScannersOffButtons(): void {
  let code = ''
  let typedOn: EventTarget | null = null
  const take = (event: KeyboardEvent) => {
    const { key, target } = event
    if (target !== typedOn) code = ''
    typedOn = target
    if (isField(target) || event.ctrlKey || event.metaKey || event.altKey) return
    const endsCode = key === 'Enter' && code !== ''
    if (endsCode || (key === ' ' && code !== '')) {
      event.preventDefault()
      event.stopPropagation()
    }
    if (endsCode) tellUnreadCode(code)
    if (key.length === 1) code += key.trim()
    else if (key !== 'Shift') code = ''
  }
  // Before any button hears of it.
  window.addEventListener('keydown', take, true)
}

function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && target.matches('input, textarea, select')
}
