import { resolveTypedPrice } from './drafts'
import type { InlineEdit } from './inlineEdits'
import { useFollowedDraft, useJoinedEdit } from './useInlineEdit'

export interface InlineMoneyEdit {
  /** For the field, which shows each key at once. */
  readonly source: InlineEdit
  /** What the price field shows, a moment later. */
  readonly draftText: string
  readonly setDraftText: (text: string) => void
  readonly startEditing: () => void
  readonly finalizeEditing: () => void
  readonly isEditing: boolean
  readonly hasPendingDraft: boolean
  readonly committedValue: number | undefined
}

/** A price that is typed in place. An emptied field shows its price again, a text that is no price is refused. */
export function useInlineMoneyEdit({
  editorKey,
  committedValue,
  onCommit,
  notifyCommitEvenIfUnchanged = false,
}: {
  readonly editorKey: string
  readonly committedValue: number | undefined
  readonly onCommit: (value: number) => void
  /** For a price that stands where the partner's or the catalogue's did: typed, it stays. */
  readonly notifyCommitEvenIfUnchanged?: boolean | undefined
}): InlineMoneyEdit {
  const edit = useJoinedEdit(editorKey, (text) => {
    const price = resolveTypedPrice(text)
    const isNew = notifyCommitEvenIfUnchanged || price !== committedValue
    if (typeof price === 'number' && isNew) onCommit(price)
    return price !== undefined
  })
  const draft = useFollowedDraft(edit)
  const committedText = committedValue === undefined ? '' : String(committedValue)
  return {
    source: edit,
    draftText: draft?.text ?? committedText,
    setDraftText: edit.type,
    startEditing: () => edit.begin(committedText),
    finalizeEditing: edit.finalize,
    isEditing: draft !== undefined,
    hasPendingDraft: draft?.isTyped === true,
    committedValue,
  }
}
