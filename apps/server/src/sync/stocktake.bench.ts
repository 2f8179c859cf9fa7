/*
 * Measures how long fifty devices of one business wait while another device pushes a stocktake of
 * 10,000 SKUs to the same bench server. Each of the fifty pushes one sale beforehand, outside the
 * measurement. Then the large push runs beside loops that ask again and again until a shared flag
 * tells them that it has settled, and the slowest answers become the two measurements.
 */
import { setTimeout } from 'node:timers/promises'
import type { Measurement } from '../../../../tools/bench'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import { createDevice, makeSaleOf, openBusinesses, startBenchServer } from './benchDevices'
import { makeLargeCheck } from './testRows'

const DEVICES = 50
const SKUS = 10_000

/** How long the others wait while one device sends the stocktake of a large shop. */
export async function measure(): Promise<readonly Measurement[]> {
  const place = await makeTemporaryPlace()
  const [seller] = await openBusinesses(place, ['13800000001'])
  if (!seller) throw new Error('One business was wanted')
  const server = await startBenchServer(place)
  const devices = Array.from({ length: DEVICES }, () => createDevice(server.url, seller))
  await Promise.all(devices.map((device) => device.push(makeSaleOf(seller))))

  let isBusy = true
  const start = performance.now()
  const stocktake = createDevice(server.url, seller)
    .push(makeLargeCheck(seller.caller, SKUS))
    .finally(() => {
      isBusy = false
    })
  // Repeats a request until the stocktake has settled and keeps the longest wait: answers after
  // 0.3, 1.4 and 0.6 s yield 1.4. A request that is under way when the flag falls is still awaited
  // and counted.
  const slowest = async (ask: () => Promise<unknown>) => {
    let seconds = 0
    while (isBusy) {
      seconds = Math.max(seconds, await secondsOf(ask))
      await setTimeout(200)
    }
    return seconds
  }
  const [health, ...pushes] = await Promise.all([
    slowest(() => fetch(`${server.url}/health`)),
    ...devices.map((device) => slowest(() => device.push(makeSaleOf(seller)))),
  ])
  await stocktake
  const details = `it took ${((performance.now() - start) / 1000).toFixed(1)} s`
  await server.stop()
  await place.remove()
  return [
    {
      what: `seconds that a sale waits while a stocktake of ${SKUS} SKUs is pushed`,
      value: Math.max(...pushes),
      wanted: 2,
      details,
    },
    {
      what: 'seconds until the server says that it is there',
      value: health,
      // Then devices take themselves for offline.
      wanted: 1.5,
    },
  ]
}

async function secondsOf(work: () => Promise<unknown>): Promise<number> {
  const start = performance.now()
  await work()
  return (performance.now() - start) / 1000
}
