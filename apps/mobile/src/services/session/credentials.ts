/** The signed-in session as this device keeps it: every request takes its token and its shop from here. */

import { authUserDtoSchema, parseStoredJson } from '@corvane/shared/records'
import { z } from 'zod'
import { createCallOrder } from '../../platform/callOrder'
import { deviceSecrets } from '../../platform/deviceSecrets'

const sessionUserSchema = authUserDtoSchema.extend({
  token: z.string().min(1),
  /** `pending_password` until the first password is set. */
  status: z.string().optional(),
})

export type SessionUser = Readonly<z.infer<typeof sessionUserSchema>>

/** Token and user are one text, so that no crash can leave one user's token beside another user. */
const NAME = 'session'

/** A change of the user reads before it writes: a sign-out in between would be undone. */
const inCallOrder = createCallOrder()
/** Goes on when a browser clears the site's data under the running application. Its sales have to get out. */
let running: SessionUser | undefined

export const secureStorage = {
  async getToken(): Promise<string | undefined> {
    return (await secureStorage.getUser())?.token
  },

  getUser: (): Promise<SessionUser | undefined> => inCallOrder(readOrKeep),

  /** At the start of the application. Before that the session may still be another tab's to end. */
  restoreUser: (): Promise<SessionUser | undefined> =>
    inCallOrder(async () => {
      running = await read()
      return running
    }),

  /** False where the device has no protected place: nothing was kept. */
  setAuthCredentials: (token: string, user: Omit<SessionUser, 'token'>): Promise<boolean> =>
    inCallOrder(() => write({ ...user, token })),

  /** Replaces the user of the stored session. Fails when that session has ended meanwhile. */
  setUser: (user: SessionUser): Promise<void> =>
    inCallOrder(async () => {
      const stored = await readOrKeep()
      if (stored?.token !== user.token) throw new Error('The session of this user has ended')
      if (!(await write(user))) throw new Error('The user could not be stored')
    }),

  clearAll: (): Promise<void> =>
    inCallOrder(() => {
      running = undefined
      return deviceSecrets.remove(NAME)
    }),
}

async function readOrKeep(): Promise<SessionUser | undefined> {
  const stored = await read()
  if (stored || !running) return stored
  await write(running)
  return running
}

async function read(): Promise<SessionUser | undefined> {
  return sessionUserSchema.safeParse(parseStoredJson(await deviceSecrets.get(NAME))).data
}

async function write(user: SessionUser): Promise<boolean> {
  const isStored = await deviceSecrets.set(NAME, JSON.stringify(user))
  if (isStored) running = user
  return isStored
}
