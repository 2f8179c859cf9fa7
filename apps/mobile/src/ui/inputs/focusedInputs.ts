/** The inputs that have the focus, so that whoever takes over the screen can end their editing. */

const blurs = new Set<() => void>()

export function registerFocusedSmartVoiceInput(blur: () => void): () => void {
  blurs.add(blur)
  return () => blurs.delete(blur)
}

export function blurFocusedSmartVoiceInputs(): void {
  for (const blur of [...blurs]) blur()
}
