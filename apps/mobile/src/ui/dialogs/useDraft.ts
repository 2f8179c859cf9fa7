import { useState } from 'react'

/** What the user makes of a value. A new value from outside replaces it. */
export function useDraft<Value, Draft>(
  value: Value,
  toDraft: (value: Value) => Draft,
): readonly [Draft, (draft: Draft) => void] {
  const [seen, setSeen] = useState(value)
  const [draft, setDraft] = useState(() => toDraft(value))
  if (Object.is(seen, value)) return [draft, setDraft]
  const renewed = toDraft(value)
  setSeen(() => value)
  setDraft(() => renewed)
  return [renewed, setDraft]
}
