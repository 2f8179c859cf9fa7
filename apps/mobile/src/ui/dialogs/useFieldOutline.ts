import { useState } from 'react'
import type { SmartVoiceInputProps } from '../inputs/SmartVoiceInput'
import { Colors } from '../tokens'

export interface FieldOutline {
  readonly outlineColor?: string | undefined
  readonly activeOutlineColor?: string | undefined
  readonly hasError?: boolean
}

/** The outline tells where the user writes and what can't stay as it is. */
export function useFieldOutline(
  { onFocus, onBlur }: Pick<SmartVoiceInputProps, 'onFocus' | 'onBlur'>,
  {
    outlineColor = Colors.border.light,
    activeOutlineColor = Colors.primary.main,
    hasError = false,
  }: FieldOutline = {},
) {
  const [isFocused, setFocused] = useState(false)
  const calmColor = isFocused ? activeOutlineColor : outlineColor
  const focusProps: Required<Pick<SmartVoiceInputProps, 'onFocus' | 'onBlur'>> = {
    onFocus: (event) => {
      setFocused(true)
      onFocus?.(event)
    },
    onBlur: (event) => {
      setFocused(false)
      onBlur?.(event)
    },
  }
  return {
    isFocused,
    focusProps,
    borderColor: { borderColor: hasError ? Colors.error.main : calmColor },
  }
}
