import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Measurement } from '../../../../../tools/bench'
import { startPhone } from '../../../../../tools/phone/phone'

/** The first compiles the code, which a phone gets compiled. */
const STARTS = 11

/** What a phone has to do before anybody can sign in. One that is bought for a shop takes several times as long. */
export async function measure(): Promise<readonly Measurement[]> {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-bench-'))
  const times: number[] = []
  for (let start = 0; start < STARTS; start += 1) {
    const phone = await startPhone({ folder, server: 'http://localhost' })
    await phone.see(/密码登录/)
    times.push(phone.startTime())
    phone.kill()
  }
  await rm(folder, { recursive: true })
  const median = times.sort((a, b) => a - b)[Math.floor(STARTS / 2)] ?? Number.NaN
  return [{ what: 'ms from the start to the sign-in page', value: median, wanted: 150 }]
}
