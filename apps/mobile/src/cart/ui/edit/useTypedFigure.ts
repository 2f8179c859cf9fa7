import { useRef } from 'react'
import { useInlineEdit } from './useInlineEdit'

/**
 * A figure that counts as it is typed, so that what follows from it is in sight at once. While the text is no such
 * figure, the one that stood there before is in force.
 */
export function useTypedFigure<Figure>({
  editorKey,
  figure,
  text,
  read,
  onChange,
}: {
  readonly editorKey: string
  readonly figure: Figure
  /** How the figure is written. */
  readonly text: string
  readonly read: (typed: string) => Figure | undefined
  readonly onChange: (figure: Figure, typed: string) => void
}) {
  const before = useRef(figure)
  const [edit, draft] = useInlineEdit(editorKey, (typed) => read(typed) !== undefined)
  return {
    value: draft?.text ?? text,
    onChangeText(typed: string) {
      if (!edit.getDraft()) before.current = figure
      edit.type(typed)
      const next = read(typed)
      if (next !== undefined) onChange(next, typed)
      else if (!Object.is(figure, before.current)) onChange(before.current, typed)
    },
    onBlur: edit.finalize,
  }
}
