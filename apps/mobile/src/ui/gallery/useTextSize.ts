import { useEffect } from 'react'

/** Enlarges all texts as the system's text size does. Browsers do so only as phones, also as pretended ones. */
export function useTextSize(scale: number): void {
  useEffect(() => {
    const { style } = document.documentElement
    style.setProperty('text-size-adjust', `${scale * 100}%`)
    return () => void style.removeProperty('text-size-adjust')
  }, [scale])
}
