/*
 * Makes a place where a test can open a database of its own, and hands out with it the function
 * that clears it away. The folder is made in either case; the server's database comes on top.
 */
import { randomUUID } from 'node:crypto'
import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { DatabasePlace } from './openDatabase'
import { openPostgres } from './postgres'

export interface TemporaryPlace extends DatabasePlace {
  remove(): Promise<void>
}

/**
 * An empty place for a test's database: a temporary folder, or with TEST_DATABASE_URL a new
 * database on that server.
 */
export async function makeTemporaryPlace(): Promise<TemporaryPlace> {
  const dataFolder = await mkdtemp(join(tmpdir(), 'corvane-'))
  const removeFolder = () => rm(dataFolder, { recursive: true, force: true })
  const serverUrl = process.env.TEST_DATABASE_URL
  if (!serverUrl) return { dataFolder, remove: removeFolder }

  const name = `corvane_test_${randomUUID().slice(0, 8)}`
  await runOn(serverUrl, `create database ${name}`)
  const databaseUrl = new URL(serverUrl)
  // Only the path names the database; user, host and options stay those of the server's address.
  databaseUrl.pathname = name
  return {
    dataFolder,
    databaseUrl: databaseUrl.href,
    remove: async () => {
      await removeFolder()
      // Goes through the server's own address, as Postgres drops no database that still has
      // connections. The test must have closed its database before.
      await runOn(serverUrl, `drop database ${name}`)
    },
  }
}

async function runOn(url: string, statement: string): Promise<void> {
  const server = await openPostgres(url)
  await server.execute(statement)
  await server.close()
}
