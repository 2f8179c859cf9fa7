/** For tests: what clerks, owners, networks, batteries and clocks do. */

import { SYSTEM_ROLE_PERMISSIONS } from '@corvane/shared/records'
import type { TestDatabase } from '../../../../../server/src/sync/testDatabase'
import { backUp } from '../testBackup'
import type { Network, TestDevice } from '../testDevices'
import { CATALOGUE_WORKS } from './catalogueWork'
import { type Chance, pickShared, type Shares } from './chance'
import { attempt, type Work } from './clerk'
import { DOCUMENT_WORKS, sell, settle, voidDocument } from './documentWork'
import { LOST, type Till } from './till'
import { atServer, moveServer } from './world'

export interface Shift {
  readonly server: TestDatabase
  readonly tills: readonly Till[]
  readonly chance: Chance
  readonly shopIds: readonly string[]
  /** Each puts the server back to when it was made. */
  readonly backups: (() => Promise<void>)[]
  /** What has happened, for whoever looks into a seed that fails. */
  readonly diary: string[]
}

interface Deed {
  readonly what: string
  readonly happen: () => unknown
}

const HOUR = 3_600_000

/** One thing that happens at one of the tills. Notes it in the diary first. */
export async function act(shift: Shift): Promise<void> {
  const { server, tills, chance, shopIds, diary } = shift
  const till = chance.pick(tills)
  const other = chance.pick(tills.filter((one) => one !== till))
  if (!till || !other) return

  const clerkDoes = (work: Work) => async (device: TestDevice) => {
    const { userId: operatedBy, tenantId, shopId } = device.caller
    const identity = { tenantId, shopId, operatedBy, permissions: till.knownRights() }
    await attempt(work, { database: device.database, chance, identity, shopIds })
  }
  const document = pickShared(chance, DOCUMENT_WORKS)
  const thing = pickShared(chance, CATALOGUE_WORKS)
  const steps = chance.below(400)
  const permissions = chance.below(2) ? ['*'] : SYSTEM_ROLE_PERMISSIONS.salesperson
  const sellMeanwhile = () => clerkDoes(sell)(till.device())
  /** What is half here must not be half voided or paid. */
  const workWithPart = async () => {
    await till.synchronize(breakingOff(1 + (steps % 4)))
    for (const work of [voidDocument, settle, voidDocument]) await till.perform(clerkDoes(work))
  }
  const deeds: Shares<Deed> = [
    [190, { what: document.name, happen: () => till.perform(clerkDoes(document)) }],
    [60, { what: thing.name, happen: () => till.perform(clerkDoes(thing)) }],
    [40, { what: 'synchronises', happen: () => till.synchronize() }],
    [
      30,
      {
        what: `is interrupted by ${tills.indexOf(other)}`,
        happen: () => till.synchronize(interrupted(other, sellMeanwhile)),
      },
    ],
    [10, { what: 'loses answers', happen: () => till.synchronize(losingAnswers) }],
    [20, { what: 'works with half a download', happen: workWithPart }],
    [10, { what: 'dies synchronising', happen: () => till.synchronize(undefined, 60 + steps) }],
    [10, { what: 'dies selling', happen: () => till.perform(clerkDoes(sell), steps % 80) }],
    [8, { what: 'has a wrong clock', happen: () => till.setClock(((steps % 49) - 24) * HOUR) }],
    [4, { what: `may do ${permissions[0]}`, happen: () => till.setRights(permissions) }],
    [8, { what: 'sees the server backed up', happen: () => keepBackup(shift) }],
    [8, { what: 'sees the last backup put back', happen: () => putBackupBack(shift) }],
    [1, { what: 'sees the server restart', happen: () => server.restart() }],
  ]
  const { what, happen } = pickShared(chance, deeds)
  diary.push(`${tills.indexOf(till)} ${what}`)
  await happen()
}

export async function keepBackup({ server, tills: [till], backups }: Shift): Promise<void> {
  if (till) backups.push(await backUp(server, till.device()))
}

/** The last one, if there is any, on another machine. */
export async function putBackupBack({ backups }: Shift): Promise<void> {
  moveServer()
  await atServer(async () => backups.at(-1)?.())
}

/** While the device is at it, its clerk goes on selling, and another device is faster. */
function interrupted(other: Till, sellMeanwhile: () => Promise<void>): Network {
  let isFirst = true
  return async (deliver, url) => {
    await sellMeanwhile()
    if (url.endsWith('push') && isFirst) await other.synchronize()
    if (url.endsWith('push')) isFirst = false
    return deliver()
  }
}

/** The server does what it was asked to; the device never learns of it. */
const losingAnswers: Network = async (deliver, url) => {
  const answer = await deliver()
  if (url.endsWith('push')) throw new Error(LOST)
  return answer
}

/** After so many requests none arrives. */
function breakingOff(requests: number): Network {
  let left = requests
  return (deliver) => {
    left--
    if (left < 0) throw new Error(LOST)
    return deliver()
  }
}
