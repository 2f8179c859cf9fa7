import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { expect, it } from 'vitest'
import { openEmbedded } from './embedded'

it('a long row of statements leaves other requests their turn', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'corvane-'))
  const database = await openEmbedded(folder)
  let answered = 0
  const statements = async () => {
    while (answered < 50) {
      await database.query('select 1')
      answered += 1
    }
  }
  const all = statements()
  await setImmediate()
  const answeredBefore = answered
  await all
  await database.close()
  await rm(folder, { recursive: true })
  expect(answeredBefore).toBeLessThan(5)
})
