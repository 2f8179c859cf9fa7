/**
 * Each piece of work begins when the one before has ended. A failure belongs to its own caller; the next one runs all
 * the same.
 */
export function createCallOrder(): <Answer>(work: () => Promise<Answer>) => Promise<Answer> {
  let last: Promise<unknown> = Promise.resolve()
  return (work) => {
    const answer = last.then(work, work)
    last = answer
    return answer
  }
}
