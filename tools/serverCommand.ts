import { lookup } from 'node:dns/promises'
import { readSettings, type Settings } from '../apps/server/src/settings'
import { reportFailure, StartFailure } from '../apps/server/src/startFailure'

interface Command {
  readonly path: (settings: Settings) => string | Promise<string>
  /** Said when it is done. */
  readonly describe: (phone: string, data: { readonly code?: string }) => string
}

/** Has the server that runs with these settings do something for the phone that was typed, and says what came of it. */
export async function askServer({ path, describe }: Command): Promise<void> {
  const [phone = ''] = process.argv.slice(2)
  try {
    const settings = readSettings(process.env)
    const { success, message, data } = await post(settings, await path(settings), { phone })
    console.log(success ? describe(phone, data) : message)
    if (!success) process.exitCode = 1
  } catch (error) {
    reportFailure(error)
  }
}

async function post({ host, port }: Settings, path: string, body: object) {
  const headers = { 'content-type': 'application/json' }
  try {
    const url = `http://${await findAddress(host)}:${port}${path}`
    const answer = await fetch(url, { method: 'POST', headers, body: JSON.stringify(body) })
    return await answer.json()
  } catch (error) {
    const message = `No server answers at ${host}, port ${port}; CORVANE_HOST and CORVANE_PORT name another.`
    throw new StartFailure('address_unusable', message, error)
  }
}

/** By its number: the server trusts no name, which anybody could give to it. */
async function findAddress(host: string): Promise<string> {
  const { address, family } = await lookup(host)
  if (address === '0.0.0.0') return '127.0.0.1'
  return family === 6 ? `[${address === '::' ? '::1' : address}]` : address
}
