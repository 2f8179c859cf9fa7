/**
 * Fields that are typed into on a screen. What was typed counts when its field is left, and at the latest before
 * an action that reads the cart: an order is written with the quantity that stands in front of the clerk.
 */

import { createListeners } from '../../../platform/listeners'
import { tellRefusedText } from './refusedText'

export interface InlineEditor {
  readonly finalize: () => void
  /** So lately that whoever left the field by pressing a button can't have seen it yet. */
  readonly wasJustRefused: () => boolean
}

export interface InlineEditController {
  /** The answer takes the editor out again. */
  readonly register: (editor: InlineEditor) => () => void
  readonly finalizeAllEditors: () => void
  /** The same action, which finds all edits committed. */
  readonly runWithFinalizedEdits: <Args extends readonly unknown[], Answer>(
    action: (...args: Args) => Answer,
  ) => (...args: Args) => Answer
  /** The same, for what writes a document: not while a field holds another figure than the clerk has typed. */
  readonly runUnlessRefused: (action: () => void) => () => void
}

/** What a field holds while it is edited. */
export interface InlineDraft {
  readonly text: string
  /** Looking into a field changes nothing. */
  readonly isTyped: boolean
}

/** Of all screens. */
const openEditors = new Set<InlineEditor>()

/** Before the application may end: on a phone nobody leaves the field that was typed into last. */
export function finalizeOpenEditors(): void {
  for (const editor of [...openEditors]) editor.finalize()
}

export function createInlineEditController(): InlineEditController {
  const editors = new Set<InlineEditor>()
  const finalizeAllEditors = () => {
    for (const editor of [...editors]) editor.finalize()
  }
  return {
    finalizeAllEditors,
    register(editor) {
      editors.add(editor)
      openEditors.add(editor)
      return () => {
        editors.delete(editor)
        openEditors.delete(editor)
      }
    },
    runWithFinalizedEdits:
      (action) =>
      (...args) => {
        finalizeAllEditors()
        return action(...args)
      },
    runUnlessRefused: (action) => () => {
      finalizeAllEditors()
      if (![...editors].some((editor) => editor.wasJustRefused())) action()
    },
  }
}

const UNSEEN_MS = 1000

/** One field. It reads its newest text itself: a field may be left before its last key has been drawn. */
export class InlineEdit implements InlineEditor {
  readonly #listeners = createListeners()
  #draft: InlineDraft | undefined
  #refusedAt = Number.NEGATIVE_INFINITY
  /** Gets what was typed, once for each edit. False when it can't count. */
  commit: (text: string) => boolean = () => true

  readonly getDraft = (): InlineDraft | undefined => this.#draft

  readonly subscribe = this.#listeners.subscribe

  readonly begin = (text: string): void => {
    if (!this.#draft) this.#change({ text, isTyped: false })
  }

  readonly type = (text: string): void => this.#change({ text, isTyped: true })

  readonly finalize = (): void => {
    const draft = this.#draft
    if (!draft) return
    this.#change(undefined)
    if (!draft.isTyped || this.commit(draft.text)) return
    this.#refusedAt = Date.now()
    tellRefusedText(draft.text)
  }

  readonly wasJustRefused = (): boolean => Date.now() - this.#refusedAt < UNSEEN_MS

  #change(draft: InlineDraft | undefined): void {
    this.#draft = draft
    this.#listeners.tell()
  }
}
