import { formatScreenQty } from '@corvane/shared/catalog'
import { useState } from 'react'
import { useKeyboardAvoidanceTarget } from '../../../ui/lists/keyboardBump/useKeyboardAvoidance'
import { resolveTypedQuantity } from './drafts'
import { useInlineEdit } from './useInlineEdit'

/** A quantity that is typed or stepped in place, in the unit in which it is shown. */
export function useQuantityStepperEdit({
  editorKey,
  inputId,
  committedQuantity,
  minQuantity,
  emptyQuantity,
  hidesZero = false,
  onCommit,
  onInteractionStart,
}: {
  readonly editorKey: string
  readonly inputId: string
  /** 7 pieces at 6 a pack are no number that anybody typed: it is never committed back. */
  readonly committedQuantity: number
  readonly minQuantity: number
  /** What an emptied field stands for. */
  readonly emptyQuantity: number
  /** Where most fields hold nothing, those that hold something stand out. */
  readonly hidesZero?: boolean | undefined
  readonly onCommit: (quantity: number) => void
  readonly onInteractionStart?: (() => void) | undefined
}) {
  const typedQuantity = (text: string) => resolveTypedQuantity(text, minQuantity, emptyQuantity)
  const [edit, draft] = useInlineEdit(editorKey, (text) => {
    const quantity = typedQuantity(text)
    if (quantity !== undefined && quantity !== committedQuantity) onCommit(quantity)
    return quantity !== undefined
  })
  const [isFocused, setFocused] = useState(false)
  const [stepRevision, setStepRevision] = useState(0)
  const keyboard = useKeyboardAvoidanceTarget(inputId)
  const committedText =
    hidesZero && committedQuantity === 0 ? '' : formatScreenQty(committedQuantity)
  const typed = draft?.isTyped ? typedQuantity(draft.text) : undefined
  return {
    quantityText: draft?.text ?? committedText,
    isFocused,
    effectiveQuantity: typed ?? committedQuantity,
    stepRevision,
    /** The field starts anew, with the committed quantity. */
    bumpStepRevision: () => {
      setFocused(false)
      setStepRevision((revision) => revision + 1)
    },
    keyboardTargetRef: keyboard.targetRef,
    onChangeText: edit.type,
    onPressBeforeFocus: keyboard.registerPress,
    onFocus: () => {
      onInteractionStart?.()
      edit.begin(committedText)
      setFocused(true)
      keyboard.registerFocus()
    },
    onBlur: () => {
      edit.finalize()
      setFocused(false)
      keyboard.registerBlur()
    },
    onSubmitEditing: edit.finalize,
    /** 5 typed and a tap on plus make 6. */
    onPrepareStep: () => {
      onInteractionStart?.()
      edit.finalize()
    },
  }
}
