/**
 * Keeps a view to one choice of a picture at a time. Some devices close their camera without ever answering, so a
 * choice that has been quiet for a while gives way to the next tap.
 */

/** While the camera is open nobody can tap the view: what comes this soon is a double tap. */
const GRACE_MS = 1500

export interface ImagePickTicket {
  readonly id: number
  /** An earlier choice was never answered. */
  readonly supersededStale: boolean
}

export type ImagePickSession = ReturnType<typeof createImagePickSession>

export function createImagePickSession(now: () => number = Date.now) {
  let lastId = 0
  let pending: { readonly id: number; readonly aliveAt: number } | undefined
  const isCurrent = (id: number) => pending?.id === id
  return {
    isCurrent,
    /** Nothing while another choice is under way. */
    begin(): ImagePickTicket | undefined {
      if (pending && now() - pending.aliveAt < GRACE_MS) return undefined
      const supersededStale = pending !== undefined
      lastId += 1
      pending = { id: lastId, aliveAt: now() }
      return { id: lastId, supersededStale }
    },
    touch(id: number): void {
      if (isCurrent(id)) pending = { id, aliveAt: now() }
    },
    end(id: number): void {
      if (isCurrent(id)) pending = undefined
    },
  }
}
