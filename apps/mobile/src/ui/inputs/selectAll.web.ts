export const selectsItself = false

/**
 * To be called when the field gets the focus. Its first key may come before the timer, on a page that is busy: a
 * selection after that key would take it in, and the next one would replace it. 69 would become 9.
 */
export function selectAll({ target }: { readonly target: unknown }): void {
  if (!(target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement)) return
  const select = () => {
    clearTimeout(timer)
    target.removeEventListener('keydown', select)
    if (document.activeElement === target) target.select()
  }
  // Not at once: the browser still puts the caret where the mouse is.
  const timer = setTimeout(select)
  target.addEventListener('keydown', select)
}
