import { useLayoutEffect, useState, useSyncExternalStore } from 'react'
import { useInlineEditContext } from './InlineEditContext'
import { type InlineDraft, InlineEdit } from './inlineEdits'

/**
 * A field that joins the screen's edits. `commit` answers whether the text counts. Before the field goes, or turns to
 * another line, it commits to its old one.
 */
export function useInlineEdit(
  editorKey: string,
  commit: (text: string) => boolean,
): readonly [edit: InlineEdit, draft: InlineDraft | undefined] {
  const { register } = useInlineEditContext()
  const [edit] = useState(() => new InlineEdit())
  const draft = useSyncExternalStore(edit.subscribe, edit.getDraft)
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
    edit.commit = commit
  })
  return [edit, draft]
}
