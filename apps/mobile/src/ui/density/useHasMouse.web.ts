import { useSyncExternalStore } from 'react'

const mouse = window.matchMedia('(pointer: fine)')

/** A tablet may get a mouse, and a laptop lose its keyboard. */
export function useHasMouse(): boolean {
  return useSyncExternalStore(watch, () => mouse.matches)
}

function watch(onChange: () => void): () => void {
  mouse.addEventListener('change', onChange)
  return () => mouse.removeEventListener('change', onChange)
}
