/*
 * Lets the parts of a screen reach the controller that finalises its fields. The screen makes the
 * controller and hands it to the provider; what lies below reads it from the context, or gets
 * NO_EDITS where there is no provider.
 */
import { createContext, type ReactNode, useContext, useState } from 'react'
import { createInlineEditController, type InlineEditController } from './inlineEdits'

type InlineEdits = Pick<InlineEditController, 'register' | 'runWithFinalizedEdits'>

/** A view that stands alone has nothing to finalise. */
const NO_EDITS: InlineEdits = {
  register: () => () => {},
  runWithFinalizedEdits: (action) => action,
}

const InlineEditContext = createContext(NO_EDITS)

/** One for each screen that edits a cart. */
export function useInlineEditController(): InlineEditController {
  // The function is passed, not called, so React keeps one controller, with its registered
  // editors, for the life of the component.
  return useState(createInlineEditController)[0]
}

export function InlineEditProvider({
  controller,
  children,
}: {
  readonly controller: InlineEditController
  readonly children: ReactNode
}) {
  return <InlineEditContext value={controller}>{children}</InlineEditContext>
}

export function useInlineEditContext(): InlineEdits {
  return useContext(InlineEditContext)
}
