import { spawn } from 'node:child_process'
import { createServer } from 'node:net'
import { setTimeout as wait } from 'node:timers/promises'
import { createHttp } from '../apps/server/src/http/createHttp'
import { listen } from '../apps/server/src/server'
import { readSettings } from '../apps/server/src/settings'
import { reportFailure } from '../apps/server/src/startFailure'
import { showProgram } from './runProgram'

try {
  // The pages would work on the data of whatever server has the port.
  const probe = createHttp()
  await listen(probe, readSettings(process.env))
  await probe.close()
} catch (error) {
  reportFailure(error)
  process.exit()
}

const server = spawn(process.execPath, ['--watch', '--import', 'tsx', 'apps/server/src/main.ts'], {
  // Trying things out must not touch the data of a shop that runs on this machine.
  env: { ...process.env, CORVANE_DATA: process.env.CORVANE_DATA || '.cache/dev-data' },
  stdio: ['ignore', 'inherit', 'inherit'],
})
process.on('exit', () => server.kill())
const port = await findFreePort(8081)
void sayWhenReady(`http://localhost:${port}`)
await showProgram('expo', ['start', '--port', String(port)], {
  cwd: 'apps/mobile',
  env: { EXPO_NO_TELEMETRY: '1' },
})
process.exit()

async function findFreePort(wanted: number): Promise<number> {
  const probe = createServer()
  const isFree = await new Promise<boolean>((done) => {
    probe.on('error', () => done(false)).listen(wanted, () => done(true))
  })
  probe.close()
  return isFree ? wanted : findFreePort(wanted + 1)
}

/** Both programs print addresses of their own; the one to open comes last, when both answer there. */
async function sayWhenReady(address: string): Promise<void> {
  const isReady = async () => (await fetch(`${address}/health`)).ok
  while (!(await isReady().catch(() => false))) await wait(500)
  console.log(`\nCorvane is at ${address} and reloads as you edit  (Ctrl+C stops it)`)
}
