import { spawn } from 'node:child_process'
import { showProgram } from './runProgram'

const server = spawn(process.execPath, ['--watch', '--import', 'tsx', 'apps/server/src/main.ts'], {
  // Trying things out must not touch the data of a shop that runs on this machine.
  env: { CORVANE_DATA: '.cache/dev-data', ...process.env },
  stdio: ['ignore', 'inherit', 'inherit'],
})
await showProgram('expo', ['start'], { cwd: 'apps/mobile', env: { EXPO_NO_TELEMETRY: '1' } })
server.kill()
