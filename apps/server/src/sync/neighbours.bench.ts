import { readFile } from 'node:fs/promises'
import { API_ENDPOINTS } from '@corvane/shared/records'
import { PUSH_LIMIT, type SyncRecord } from '@corvane/shared/sync'
import type { Measurement } from '../../../../tools/bench'
import { makeTemporaryPlace } from '../database/temporaryPlace'
import {
  type BenchServer,
  createDevice,
  openBusinesses,
  type Seller,
  startBenchServer,
} from './benchDevices'
import { makeCustomer } from './testRows'

const GUESSES = 150

/** How long a shop waits for its pulls while somebody else keeps the server busy. */
export async function measure(): Promise<readonly Measurement[]> {
  const place = await makeTemporaryPlace()
  const [shop, other] = await openBusinesses(place, ['13800000001', '13800000002'])
  if (!shop || !other) throw new Error('Two businesses were wanted')
  const server = await startBenchServer(place)
  const most = makeMostCustomers(other)
  const results = [
    {
      what: `seconds that a pull waits while ${GUESSES} passwords are guessed`,
      value: await findSlowestPull(server, shop, () => guessPasswords(server)),
      wanted: 1,
    },
    {
      what: 'seconds that a pull waits while another shop pushes as much as it may',
      value: await findSlowestPull(server, shop, () =>
        createDevice(server.url, other).push({ customers: most }),
      ),
      wanted: 1,
    },
    {
      what: 'megabytes that the server has taken for it',
      value: await readPeakMemory(server),
      wanted: 700,
    },
  ]
  await server.stop()
  await place.remove()
  return results
}

async function findSlowestPull(
  { url }: BenchServer,
  shop: Seller,
  keepBusy: () => Promise<unknown>,
): Promise<number> {
  let isBusy = true
  const busy = keepBusy().finally(() => {
    isBusy = false
  })
  let slowest = 0
  while (isBusy) {
    const start = performance.now()
    // A new device each time: the first pull is the one that is compressed.
    await createDevice(url, shop).pull()
    slowest = Math.max(slowest, (performance.now() - start) / 1000)
  }
  await busy
  return slowest
}

async function guessPasswords({ url }: BenchServer): Promise<void> {
  const headers = { 'content-type': 'application/json' }
  const guess = async (number: number) => {
    const body = JSON.stringify({ username: String(13_700_000_000 + number), password: 'guess' })
    await fetch(`${url}${API_ENDPOINTS.AUTH}/login`, { method: 'POST', headers, body })
  }
  await Promise.all(Array.from({ length: GUESSES }, (_, number) => guess(number)))
}

/** As many as fit into one push. */
function makeMostCustomers({ caller }: Seller): readonly SyncRecord[] {
  const makeOne = (number: number) =>
    makeCustomer(caller, { phone: String(13_700_000_000 + number) })
  const most = Math.floor(PUSH_LIMIT / (Buffer.byteLength(JSON.stringify(makeOne(0))) + 1)) - 1
  return Array.from({ length: most }, (_, number) => makeOne(number))
}

async function readPeakMemory({ processId }: BenchServer): Promise<number> {
  const status = await readFile(`/proc/${processId}/status`, 'utf8')
  return Number(/VmHWM:\s+(\d+)/.exec(status)?.[1]) / 1024
}
