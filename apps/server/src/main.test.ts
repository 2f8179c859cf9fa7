import { type ChildProcess, spawn } from 'node:child_process'
import { once } from 'node:events'
import { existsSync } from 'node:fs'
import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { fileURLToPath } from 'node:url'
import { afterAll, beforeAll, expect, it } from 'vitest'
import { openEmbedded } from './database/embedded'

const main = fileURLToPath(new URL('./main.ts', import.meta.url))

const started: ChildProcess[] = []

let dataFolder: string

beforeAll(async () => {
  dataFolder = await mkdtemp(join(tmpdir(), 'corvane-'))
  const database = await openEmbedded(dataFolder)
  await database.execute('create table sale (number integer); insert into sale values (1)')
  await database.close()
})

afterAll(async () => {
  for (const server of started) server.kill('SIGKILL')
  await rm(dataFolder, { recursive: true })
})

it('keeps its data through a crash, and one data folder for one process', async () => {
  const first = run({})
  const url = await readUrl(first)
  expect((await fetch(`${url}/health`)).status).toBe(200)
  expect(await refusal({})).toMatch(/^Another server already uses the data in .+\n$/)

  first.kill('SIGKILL')
  await once(first, 'exit')
  const second = run({})
  await readUrl(second)
  // A terminal's signal arrives twice when npm passes it on.
  second.kill('SIGINT')
  second.kill('SIGINT')
  expect(await once(second, 'exit')).toEqual([0, null])

  const database = await openEmbedded(dataFolder)
  expect(await database.query('select number from sale')).toEqual([{ number: 1 }])
  await database.close()
})

it('says in one sentence why it does not start', async () => {
  const otherProgram = createServer().listen(0, '127.0.0.1')
  await once(otherProgram, 'listening')
  const address = otherProgram.address()
  const port = typeof address === 'object' ? address?.port : undefined
  const taken = await refusal({ CORVANE_PORT: String(port) })
  expect(taken).toMatch(/^Port \d+ is taken by another program.+\n$/)
  otherProgram.close()

  const untouched = join(dataFolder, 'new')
  const misspelt = { CORVANE_DATA: untouched, CORVANE_ASSISTANT_MODEL: 'foo' }
  expect(await refusal(misspelt)).toMatch(/^CORVANE_ASSISTANT_MODEL is "foo".+\n$/)
  expect(existsSync(untouched)).toBe(false)
  const databaseUrl = 'postgres://shop:secret@127.0.0.1:1/shop'
  for (const DATABASE_URL of ['', databaseUrl]) {
    const unwritable = await refusal({ CORVANE_DATA: main, DATABASE_URL })
    expect(unwritable).toMatch(/^The data folder .+ can't be written.+\n$/)
  }
  const unreachable = await refusal({ DATABASE_URL: databaseUrl })
  expect(unreachable).toMatch(/^The database that DATABASE_URL names can't be used.+\n$/)
  expect(unreachable).not.toContain('secret')
})

function run(settings: NodeJS.ProcessEnv): ChildProcess {
  const server = spawn(process.execPath, ['--import', 'tsx', main], {
    env: {
      ...process.env,
      DATABASE_URL: '',
      CORVANE_HOST: '',
      CORVANE_PORT: '0',
      CORVANE_DATA: dataFolder,
      ...settings,
    },
  })
  started.push(server)
  return server
}

async function readUrl({ stdout }: ChildProcess): Promise<string> {
  for await (const chunk of stdout ?? []) {
    const url = /http:\S+/.exec(String(chunk))?.[0]
    if (url) return url
  }
  throw new Error('The server ended without an address')
}

async function refusal(settings: NodeJS.ProcessEnv): Promise<string> {
  const refused = run(settings)
  const [message, [exitCode]] = await Promise.all([
    refused.stderr ? text(refused.stderr) : '',
    once(refused, 'exit'),
  ])
  expect(exitCode).toBe(1)
  return message
}
