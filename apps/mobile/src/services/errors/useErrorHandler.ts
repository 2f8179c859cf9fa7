/*
 * Gives components the operations of the error handler through a hook. Most of them turn the
 * caught value into an Error first, while presentError hands it on untouched.
 */
import { ErrorHandler, type PresentOptions } from './errorHandler'

/**
 * Built once for the module, so the hook returns the same object at each drawing and its functions
 * can stand in dependency lists.
 */
const errorOperations = {
  handleError: (error: unknown, context?: string) => ErrorHandler.handle(toError(error), context),
  handleErrorWithTitle: (error: unknown, title: string, context?: string) =>
    ErrorHandler.handleWithTitle(toError(error), title, context),
  handleErrorSilent: (error: unknown, context?: string) =>
    ErrorHandler.handleSilent(toError(error), context),
  /** For values of unknown make, whose fields may throw when they are read. */
  safeHandle: (error: unknown, context?: string) => {
    try {
      ErrorHandler.handle(toError(error), context)
    } catch {
      ErrorHandler.handle(new Error('Unknown error occurred'), context)
    }
  },
  presentError: (value: unknown, options?: PresentOptions) => ErrorHandler.present(value, options),
}

export function useErrorHandler() {
  return errorOperations
}

function toError(value: unknown): Error {
  // An Error passes through as it is and so keeps fields such as code, status and userMessage,
  // which decide whether and how the user is told.
  if (value instanceof Error) return value
  if (typeof value === 'string') return new Error(value)
  const hasMessage = typeof value === 'object' && value !== null && 'message' in value
  return new Error(
    hasMessage && typeof value.message === 'string' ? value.message : 'Unknown error',
  )
}
