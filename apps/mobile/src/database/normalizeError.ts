/** JavaScript throws anything; whoever reports a failure wants an error. */
export function normalizeError(thrown: unknown): Error {
  return thrown instanceof Error ? thrown : new Error(String(thrown))
}
