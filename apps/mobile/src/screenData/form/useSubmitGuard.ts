/*
 * Creates one submit guard per component and draws again when its lock changes; a later `label`
 * has no effect.
 */
import { useState } from 'react'
import { useStore } from 'zustand'
import { createSubmitGuard, type SubmitGuard } from './submitGuard'

/** `label` names the action in the log. */
export function useSubmitGuard(label: string): {
  readonly guard: SubmitGuard
  readonly pending: boolean
} {
  const [guard] = useState(() => createSubmitGuard(label))
  return { guard, pending: useStore(guard.locked) }
}
