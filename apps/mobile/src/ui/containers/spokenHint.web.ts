/** A browser takes the text from an element of the page, which may be hidden. */
export function spokenHint(text: string) {
  const hint = document.createElement('span')
  hint.id = `hint-${encodeURIComponent(text)}`
  hint.textContent = text
  hint.hidden = true
  document.body.append(hint)
  return { 'aria-describedby': hint.id }
}
