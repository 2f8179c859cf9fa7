/** A browser takes the text from an element of the page, which may be hidden. */
export function spokenHint(text: string) {
  const id = `hint-${encodeURIComponent(text)}`
  if (!document.getElementById(id)) document.body.append(createHint(id, text))
  return { 'aria-describedby': id }
}

function createHint(id: string, text: string): HTMLElement {
  const hint = document.createElement('span')
  hint.id = id
  hint.textContent = text
  hint.hidden = true
  return hint
}
