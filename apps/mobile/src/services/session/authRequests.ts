/** The sign-in requests in flight, so that the end of a session can cancel them. */

const active = new Set<AbortController>()

export function createAuthAbortController(): AbortController {
  const controller = new AbortController()
  active.add(controller)
  controller.signal.addEventListener('abort', () => active.delete(controller), { once: true })
  return controller
}

export function releaseAuthAbortController(controller: AbortController | undefined): void {
  if (controller) active.delete(controller)
}

export function abortActiveAuthRequests(reason = 'auth_session_invalidated'): void {
  for (const controller of [...active]) controller.abort(reason)
}
