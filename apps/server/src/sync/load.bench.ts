import { setTimeout } from 'node:timers/promises'
import type { Measurement } from '../../../../tools/bench'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import { createDevice, openBusinesses, startBenchServer } from './benchDevices'

const DEVICES = 50
const DURATION = 60_000

/**
 * All devices of a business sell and synchronise without a pause. A PostgreSQL server, where there is one for
 * tests, is shared by two servers of ours.
 */
export async function measure(): Promise<readonly Measurement[]> {
  const place = await makeTemporaryPlace()
  const [seller] = await openBusinesses(place, ['13800000001'])
  if (!seller) throw new Error('One business was wanted')
  const servers = await Promise.all(
    (place.databaseUrl ? [place, place] : [place]).map(startBenchServer),
  )
  const urls = servers.map(({ url }) => url)
  const devices = Array.from({ length: DEVICES }, (_, number) =>
    createDevice(urls[number % urls.length] ?? '', seller),
  )

  const end = Date.now() + DURATION
  const healthChecks: number[] = []
  await Promise.all([
    ...devices.map(async (device) => {
      while (Date.now() < end) await device.sync()
    }),
    ...urls.map(async (url) => {
      while (Date.now() < end) healthChecks.push(await askForHealth(url))
    }),
  ])
  // What was sold last reaches the others with their next pull.
  for (const device of devices) await device.pull()
  for (const server of servers) await server.stop()
  await place.remove()

  const sold = devices.flatMap((device) => device.sold)
  const lost = devices.flatMap(({ held }) => sold.filter((id) => !held.has(id)))
  const seconds = devices.flatMap((device) => device.seconds)
  const details = `${sold.length} rows written, ${seconds.length} times synchronised`
  return [
    { what: `rows lost on ${DEVICES} devices in a minute`, value: lost.length, wanted: 0, details },
    { what: 'seconds for the slowest synchronisation', value: Math.max(...seconds), wanted: 5 },
    {
      what: 'seconds until the server says that it is there',
      value: Math.max(...healthChecks),
      // Then devices take themselves for offline.
      wanted: 1.5,
    },
  ]
}

async function askForHealth(url: string): Promise<number> {
  await setTimeout(500)
  const start = performance.now()
  const { ok } = await fetch(`${url}/health`)
  return ok ? (performance.now() - start) / 1000 : Number.POSITIVE_INFINITY
}
