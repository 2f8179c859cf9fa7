import { startTransition, useContext, useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { useInlineEditContext } from './InlineEditContext'
import { type InlineDraft, InlineEdit } from './inlineEdits'
import { CartLineContext, forgetTypedChanges } from './useTypedChanges'

/** A field that joins the screen's edits, and what it holds. */
export function useInlineEdit(
  editorKey: string,
  commit: (text: string) => boolean,
): readonly [edit: InlineEdit, draft: InlineDraft | undefined] {
  const edit = useJoinedEdit(editorKey, commit)
  return [edit, useInlineDraft(edit)]
}

export function useInlineDraft(edit: InlineEdit): InlineDraft | undefined {
  return useSyncExternalStore(edit.subscribe, edit.getDraft)
}

/** The same for views that follow what is typed: they wait until the field itself shows the key. */
export function useFollowedDraft(edit: InlineEdit): InlineDraft | undefined {
  const [followed, setFollowed] = useState(edit.getDraft)
  useLayoutEffect(() => {
    const follow = () => {
      const draft = edit.getDraft()
      if (draft?.isTyped) startTransition(() => setFollowed(draft))
      else setFollowed(draft)
    }
    // A covered screen has heard nothing meanwhile.
    follow()
    return edit.subscribe(follow)
  }, [edit])
  return followed
}

/**
 * `commit` answers whether the text counts. Before the field goes, or turns to another line, it commits to its old one.
 */
export function useJoinedEdit(editorKey: string, commit: (text: string) => boolean): InlineEdit {
  const { register } = useInlineEditContext()
  const line = useContext(CartLineContext)
  const [edit] = useState(() => new InlineEdit())
  // biome-ignore lint/correctness/useExhaustiveDependencies: another key is another line.
  useLayoutEffect(() => {
    const leave = register(edit)
    return () => {
      edit.finalize()
      leave()
    }
  }, [register, edit, editorKey])
  // Effects are undone before any is done: the one above still finds the old line's.
  useLayoutEffect(() => {
    edit.commit = (text) => {
      if (line) forgetTypedChanges(line)
      return commit(text)
    }
  })
  return edit
}
