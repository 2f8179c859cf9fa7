export function wait(ms: number): Promise<void> {
  return new Promise((done) => setTimeout(done, ms))
}

/** Native calls may never answer: after this time they have failed, whatever they still do. */
export async function within<Result>(
  ms: number,
  message: string,
  operation: Promise<Result>,
): Promise<Result> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const limit = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error(message)), ms)
  })
  try {
    return await Promise.race([operation, limit])
  } finally {
    clearTimeout(timer)
  }
}

/** A promise that is settled from outside. */
export function createSignal(): {
  readonly promise: Promise<void>
  readonly resolve: () => void
  readonly reject: (error: Error) => void
} {
  let resolve = () => {}
  let reject: (error: Error) => void = () => {}
  const promise = new Promise<void>((settle, fail) => {
    resolve = settle
    reject = fail
  })
  return { promise, resolve, reject }
}
