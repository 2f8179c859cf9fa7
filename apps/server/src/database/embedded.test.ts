/*
 * Tries the embedded database where it differs from a PostgreSQL server: one thread and one
 * connection for everybody, no background processes, and files that this process must bring to the
 * disk itself. Each test opens its own database in a new temporary folder. The later ones imitate
 * a power cut and a full disk by replacing functions on Node's fs module, which the database code
 * calls through the same object.
 */
import { spawnSync } from 'node:child_process'
import fs from 'node:fs'
import { cp, mkdtemp, rm, statfs } from 'node:fs/promises'
import { syncBuiltinESMExports } from 'node:module'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { openEmbedded } from './embedded'

let folder: string

beforeEach(async () => {
  folder = await mkdtemp(join(tmpdir(), 'corvane-'))
})

afterEach(async () => {
  // Also after a test that failed halfway, whose replaced functions would otherwise reach the next
  // one.
  vi.restoreAllMocks()
  await rm(folder, { recursive: true })
})

it('a long row of statements leaves other requests their turn', async () => {
  const database = await openEmbedded(folder)
  let answered = 0
  const statements = async () => {
    while (answered < 50) {
      await database.query('select 1')
      answered += 1
    }
  }
  const all = statements()
  // Resolves once the event loop comes round. If the statements followed each other through
  // promises alone, all 50 would be answered before this; with the pause in query only a few are.
  await setImmediate()
  const answeredBefore = answered
  await all
  await database.close()
  expect(answeredBefore).toBeLessThan(5)
})

it('a long transaction of one shop lets others read, and their mistakes leave it whole', async () => {
  const database = await openEmbedded(folder)
  await database.execute('create table sale (shop text)')
  const count = (shop: string) =>
    database.reads(shop).query('select count(*) as sales from sale where shop = $1', [shop])
  const later: Promise<unknown>[] = []
  // Writes one row before the work and one after, so a reader that counts 1 has seen half a
  // transaction.
  const sell = (shop: string, work = async () => {}) =>
    database.transaction(async (sql) => {
      await sql.query('insert into sale values ($1)', [shop])
      await work()
      await sql.query('insert into sale values ($1)', [shop])
    }, shop)

  // Whoever asks while the first shop writes doesn't wait for the second one either.
  let hasAsked = () => {}
  const asked = new Promise<void>((resolve) => {
    hasAsked = resolve
  })
  const first = sell('first', async () => {
    expect(await count('second')).toEqual([{ sales: 0 }])
    // The second shop's transaction can't end until the first shop's count has been answered,
    // further down. If that count had to wait for the second shop, neither would finish and the
    // test would time out.
    later.push(sell('second', () => asked))
    later.push(
      expect(database.reads('second').query('select 1 / 0')).rejects.toThrow('zero'),
      expect(database.reads('third').query("insert into sale values ('third')")).resolves.toEqual(
        [],
      ),
    )
    // Awaited inside the first transaction: if this read had to wait for its end, the test would
    // hang.
    await database.reads().query('select 1')
    later.push(
      count('first').then((sales) => {
        hasAsked()
        // The first shop's own question is answered after its transaction, with both rows.
        expect(sales).toEqual([{ sales: 2 }])
      }),
    )
  })
  await first
  await Promise.all(later)
  expect(await Promise.all(['first', 'second', 'third'].map(count))).toEqual(
    [2, 2, 1].map((sales) => [{ sales }]),
  )
  await database.close()
})

it('a table is measured again as soon as it has outgrown its figures', async () => {
  const database = await openEmbedded(folder)
  await database.execute('create table sale (shop text)')
  for (const [shop, count] of [
    ['small', 10],
    ['new', 5_000],
  ] as const) {
    // A transaction and not a plain query, because only transactions tell the housekeeping that
    // something was written. It measures a moment later, hence the repeated look at the plan.
    await database.transaction((sql) =>
      sql.query('insert into sale select $1 from generate_series(1, $2)', [shop, count]),
    )
    await vi.waitFor(async () => {
      const [plan] = await database.query<{ readonly 'QUERY PLAN': string }>(
        `explain select from sale where shop = '${shop}'`,
      )
      const expected = Number(/rows=(\d+)/.exec(plan?.['QUERY PLAN'] ?? '')?.[1])
      // Allows a difference below 0.05: for 5,000 rows PostgreSQL must expect between about 4,750
      // and 5,250.
      expect(expected / count).toBeCloseTo(1, 1)
    }, 10_000)
  }
  await database.close()
})

it('what was answered is there after a power cut', async () => {
  const [used, disk] = [join(folder, 'used'), join(folder, 'disk')]
  // Before the database opens, as a sync is given only a file's number and this map must know the
  // path for it.
  const paths = spyOnOpenedFiles()
  const database = await openEmbedded(used)
  await database.execute('create table sale (number integer)')
  // Only PostgreSQL's files are copied; the lock on the folder lies outside them, so the copy can
  // be opened while the first database still runs.
  await cp(join(used, 'database'), join(disk, 'database'), { recursive: true })

  // From here on the disk gets only what the system is told to write.
  const { fsyncSync } = fs
  // Each sync copies that file, as it is at this moment, to the imitated disk. The new row can get
  // there in no other way.
  vi.spyOn(fs, 'fsyncSync').mockImplementation((file) => {
    fsyncSync(file)
    const path = paths.get(file) ?? ''
    fs.cpSync(path, path.replace(used, disk))
  })
  await database.transaction((sql) => sql.query('insert into sale values ($1)', [1]))
  // Before the copy is opened, so that its own syncs aren't mixed in. The first database is still
  // open, as it would be in a power cut: closing it could write what the commit had not.
  vi.restoreAllMocks()

  const reopened = await openEmbedded(disk)
  expect(await reopened.query('select number from sale')).toEqual([{ number: 1 }])
  await reopened.close()
  await database.close()
})

function spyOnOpenedFiles(): ReadonlyMap<number, string> {
  const paths = new Map<number, string>()
  const { openSync } = fs
  vi.spyOn(fs, 'openSync').mockImplementation((path, ...how) => {
    const file = openSync(path, ...how)
    paths.set(file, String(path))
    return file
  })
  return paths
}

it('a full disk ends the server, which would hang otherwise, and harms nothing', async () => {
  // Runs in a process of its own, because the failure ends the process. Syncing starts to fail
  // only after the first row is stored.
  const program = `
    import fs from 'node:fs'
    import { openEmbedded } from ${JSON.stringify(import.meta.resolve('./embedded.ts'))}
    const database = await openEmbedded(${JSON.stringify(folder)})
    await database.execute('create table sale (number integer); insert into sale values (1)')
    fs.fsyncSync = () => { throw Object.assign(new Error(), { code: 'ENOSPC' }) }
    await database.execute('insert into sale values (2)')`
  const options = ['--import', 'tsx', '--input-type=module', '--eval', program]
  const { status, stderr } = spawnSync(process.execPath, options, { timeout: 100_000 })
  expect(String(stderr)).toMatch(/^The database has failed.+No space left/)
  // A process that hung would be killed at the timeout and have no exit status, so 1 shows that it
  // ended itself.
  expect(status).toBe(1)

  const database = await openEmbedded(folder)
  // The second row may be there or not, as its statement was never answered; only the first was
  // promised.
  expect(await database.query('select number from sale')).toContainEqual({ number: 1 })
  await database.close()
})

it('a disk that is full at the start is called so, and not its files damaged', async () => {
  // Creates complete files first, so that the failure below comes from opening a database and not
  // from creating one.
  await (await openEmbedded(folder)).close()
  const disk = await statfs(folder)
  vi.spyOn(fs.promises, 'statfs').mockResolvedValue({ ...disk, bavail: 0 })
  // The code under test imports statfs by name, and such imports see a replaced function only
  // after this call. It is repeated after the restore, so that they get the real one back.
  syncBuiltinESMExports()
  vi.spyOn(fs, 'writeSync').mockImplementation(() => {
    throw Object.assign(new Error(), { code: 'ENOSPC' })
  })
  await expect(openEmbedded(folder)).rejects.toThrow('is full')
  vi.restoreAllMocks()
  syncBuiltinESMExports()
  // Opens again, so the failed start has released its lock and left the files whole.
  await (await openEmbedded(folder)).close()
})
